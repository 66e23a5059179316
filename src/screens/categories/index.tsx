export { CategoriesScreen as default } from '@/src/management/categories/CategoriesScreen';
