export { EditCategoryScreen as default } from '@/src/management/categories/EditCategoryScreen';
