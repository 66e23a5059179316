import { StyleSheet } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { NewsCard } from '@/src/shell/gates/BannerCard';
import { type AppUpdate, useAppUpdate } from './AppUpdateProvider';
import { UpdateProgress } from './UpdateProgress';
import { showBanner } from './updateRules';

/** Tells of an update that may wait, and offers its next step. */
export function AppUpdateBanner() {
  const update = useAppUpdate();
  const { colors } = useAppTheme();
  const { t } = useTranslation('updates');
  const { state, required } = update;
  if (!showBanner(state, required)) return null;

  const { title, text, action, run } = contentOf(update);
  const progress = state.kind === 'downloading' ? state.progress : null;
  return (
    <NewsCard
      accessibilityLiveRegion="polite"
      edge={state.kind === 'failed' ? colors.expense : colors.link}
      title={t(title)}
      body={t(text, { progress })}
    >
      {progress === null ? null : <UpdateProgress percent={progress} />}
      {action && run ? (
        <FigmaButton size="medium" label={t(action)} onPress={run} style={styles.action} />
      ) : null}
    </NewsCard>
  );
}

interface BannerContent {
  title: string;
  text: string;
  action?: string;
  run?: () => void;
}

function contentOf(update: AppUpdate): BannerContent {
  const { state, isPlayChannel } = update;
  switch (state.kind) {
    case 'downloading':
      return { title: 'bannerDownloadingTitle', text: 'bannerDownloading' };
    case 'downloaded':
      return {
        title: 'bannerDownloadedTitle',
        text: 'bannerDownloaded',
        action: 'bannerRestart',
        run: isPlayChannel ? update.restart : update.install,
      };
    case 'needs-user-action':
      return state.action === 'install'
        ? {
            title: 'bannerInstallTitle',
            text: 'bannerInstall',
            action: 'bannerInstallAction',
            run: update.install,
          }
        : {
            title: 'bannerInstallTitle',
            text: 'bannerPermission',
            action: 'bannerPermissionAction',
            run: update.openSettings,
          };
    case 'failed':
      return { title: 'bannerFailedTitle', text: 'bannerFailed', action: 'bannerRetry', run: update.retry };
    default:
      return {
        title: 'bannerAvailableTitle',
        text: isPlayChannel ? 'bannerAvailablePlay' : 'bannerAvailable',
        action: isPlayChannel ? 'gateUpdate' : 'bannerDownloadAction',
        run: update.download,
      };
  }
}

const styles = StyleSheet.create({ action: { alignSelf: 'flex-start', marginTop: 4 } });
