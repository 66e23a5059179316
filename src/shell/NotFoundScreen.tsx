import { useRouter } from 'expo-router';
import { FigmaButton } from '@/src/design/FigmaButton';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';

/** Shown for a mistyped address, and for a link to a page that this version of the app doesn't have yet. */
export function NotFoundScreen() {
  const router = useRouter();
  const { t } = useTranslation('rooms');
  return (
    <GateScreen art="error" title={t('unknown')}>
      <FigmaButton variant="outline" label={t('home')} onPress={() => router.dismissTo(routes.home)} />
    </GateScreen>
  );
}
