/*
 * Shows a translated notice with a button that leads to the home page.
 */
import { useRouter } from 'expo-router';
import { FigmaButton } from '@/src/design/FigmaButton';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';

/** What a path shows until its room is furnished. */
export function EmptyRoom() {
  const router = useRouter();
  const { t } = useTranslation('emptyRoom');
  // `replace` takes this page out of the history, so going back from the home page doesn't return
  // here.
  return (
    <GateScreen art="home" title={t('title')} body={t('body')}>
      <FigmaButton variant="outline" label={t('home')} onPress={() => router.replace(routes.home)} />
    </GateScreen>
  );
}
