import { ScreenErrorFallback } from '@/src/shell/ScreenErrorFallback';

export { RootLayout as default } from '@/src/shell/RootLayout';
export const unstable_settings = { anchor: '(tabs)', screenErrorBoundary: ScreenErrorFallback };
