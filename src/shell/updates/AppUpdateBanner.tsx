import { StyleSheet } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { BannerCard } from '@/src/shell/gates/BannerCard';
import { type AppUpdate, useAppUpdate } from './AppUpdateProvider';
import { UpdateProgress } from './UpdateProgress';
import { showBanner } from './updateRules';

/** Tells the user that an update is available. The user can ignore it. */
export function AppUpdateBanner() {
  const update = useAppUpdate();
  const { colors } = useAppTheme();
  const { t } = useTranslation('updates');
  const { state, required } = update;
  if (!showBanner(state, required)) return null;

  const { title, text, action, onPress } = getBannerContent(update);
  const progress = state.kind === 'downloading' ? state.progress : null;
  return (
    <BannerCard
      accessibilityLiveRegion="polite"
      edgeColor={state.kind === 'failed' ? colors.expense : colors.link}
      title={t(title)}
      body={t(text, { progress })}
    >
      {progress === null ? null : <UpdateProgress percent={progress} />}
      {action && onPress ? (
        <FigmaButton size="medium" label={t(action)} onPress={onPress} style={styles.action} />
      ) : null}
    </BannerCard>
  );
}

interface BannerContent {
  title: string;
  text: string;
  action?: string;
  onPress?: () => void;
}

function getBannerContent(update: AppUpdate): BannerContent {
  const { state, isPlayChannel } = update;
  switch (state.kind) {
    case 'downloading':
      return { title: 'bannerDownloadingTitle', text: 'bannerDownloading' };
    case 'downloaded':
      return {
        title: 'bannerDownloadedTitle',
        text: 'bannerDownloaded',
        action: 'bannerRestart',
        onPress: isPlayChannel ? update.restart : update.install,
      };
    case 'needs-user-action':
      return state.action === 'install'
        ? {
            title: 'bannerInstallTitle',
            text: 'bannerInstall',
            action: 'bannerInstallAction',
            onPress: update.install,
          }
        : {
            title: 'bannerInstallTitle',
            text: 'bannerPermission',
            action: 'bannerPermissionAction',
            onPress: update.openSettings,
          };
    case 'failed':
      return {
        title: 'bannerFailedTitle',
        text: 'bannerFailed',
        action: 'bannerRetry',
        onPress: update.retry,
      };
    default:
      return {
        title: 'bannerAvailableTitle',
        text: isPlayChannel ? 'bannerAvailablePlay' : 'bannerAvailable',
        action: isPlayChannel ? 'gateUpdate' : 'bannerDownloadAction',
        onPress: update.download,
      };
  }
}

const styles = StyleSheet.create({ action: { alignSelf: 'flex-start', marginTop: 4 } });
