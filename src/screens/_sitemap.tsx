// Without this file, the router would show a list of all pages at "/_sitemap".
export { NotFoundScreen as default } from '@/src/shell/NotFoundScreen';
