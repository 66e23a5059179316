import { useRouter } from 'expo-router';
import { FigmaButton } from '@/src/design/FigmaButton';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';

/** Shown if the user opens a page that doesn't exist. */
export function NotFoundScreen() {
  const router = useRouter();
  const { t } = useTranslation('rooms');
  return (
    <GateScreen art="error" title={t('unknown')}>
      <FigmaButton variant="outline" label={t('home')} onPress={() => router.dismissTo(routes.home)} />
    </GateScreen>
  );
}
