import { type ErrorBoundaryProps, usePathname, useRouter } from 'expo-router';
import { dockVisibleOn } from '@/src/design/dockSpacing';
import { FigmaButton } from '@/src/design/FigmaButton';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';

/** Shown in place of a page that can't be displayed because of an error. */
export function ScreenErrorFallback({ retry }: ErrorBoundaryProps) {
  const router = useRouter();
  const { t } = useTranslation('rooms');
  const hasDock = dockVisibleOn(usePathname());
  return (
    <GateScreen art="error" title={t('brokenTitle')} body={t('brokenBody')}>
      <FigmaButton variant="outline" label={t('openAgain')} onPress={retry} />
      {hasDock ? null : (
        <FigmaButton variant="text" label={t('home')} onPress={() => router.dismissTo(routes.home)} />
      )}
    </GateScreen>
  );
}
