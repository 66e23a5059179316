export { NewCategoryScreen as default } from '@/src/management/categories/NewCategoryScreen';
