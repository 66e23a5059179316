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
  const appUpdate = useAppUpdate();
  const { colors } = useAppTheme();
  const { t } = useTranslation('updates');
  const { state, required } = appUpdate;
  if (!showBanner(state, required)) return null;

  const { title, text, action, onPress } = getBannerContent(appUpdate);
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

function getBannerContent(appUpdate: AppUpdate): BannerContent {
  const { state, isPlayChannel } = appUpdate;
  switch (state.kind) {
    case 'downloading':
      return { title: 'bannerDownloadingTitle', text: 'bannerDownloading' };
    case 'downloaded':
      return {
        title: 'bannerDownloadedTitle',
        text: 'bannerDownloaded',
        action: 'bannerRestart',
        onPress: isPlayChannel ? appUpdate.restart : appUpdate.install,
      };
    case 'needs-user-action':
      return state.action === 'install'
        ? {
            title: 'bannerInstallTitle',
            text: 'bannerInstall',
            action: 'bannerInstallAction',
            onPress: appUpdate.install,
          }
        : {
            title: 'bannerInstallTitle',
            text: 'bannerPermission',
            action: 'bannerPermissionAction',
            onPress: appUpdate.openSettings,
          };
    case 'failed':
      return {
        title: 'bannerFailedTitle',
        text: 'bannerFailed',
        action: 'bannerRetry',
        onPress: appUpdate.retry,
      };
    default:
      return {
        title: 'bannerAvailableTitle',
        text: isPlayChannel ? 'bannerAvailablePlay' : 'bannerAvailable',
        action: isPlayChannel ? 'gateUpdate' : 'bannerDownloadAction',
        onPress: appUpdate.download,
      };
  }
}

const styles = StyleSheet.create({ action: { alignSelf: 'flex-start', marginTop: 4 } });
