import type { StyleProp, TextStyle } from 'react-native';
import { StyleSheet } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { paperType } from '@/src/design/tokens';
import { translator, useTranslation } from '@/src/i18n/translator';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';
import { useAppUpdate } from './AppUpdateProvider';
import type { AppUpdateState } from './updateState';

const statusTextKeys: Record<AppUpdateState['kind'], string> = {
  none: 'statusCurrent',
  available: 'statusAvailable',
  required: 'statusRequired',
  downloading: 'statusDownloading',
  downloaded: 'statusDownloaded',
  'needs-user-action': 'statusAction',
  failed: 'statusFailed',
};

export const updateStatusKey = ({ kind }: AppUpdateState, required: boolean): string =>
  statusTextKeys[required && kind !== 'none' ? 'required' : kind];

export function installedVersionLabel(installed: InstalledAppInfo | null, language = 'vi'): string {
  const t = translator('installedVersion', language === 'en' ? 'en' : 'vi');
  return installed ? t('known', { version: installed.version }) : t('unknown');
}

/** Shows the installed version, and whether an update is available. */
export function InstalledVersion({ style }: { style?: StyleProp<TextStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('updates');
  const { installed, state, required } = useAppUpdate();
  const label = installedVersionLabel(installed, language);
  return (
    <TandryText selectable style={[styles.version, style]}>
      {installed ? `${label}\n${t(updateStatusKey(state, required))}` : label}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    version: { fontSize: paperType.caption, lineHeight: 18, color: colors.muted, textAlign: 'center' },
  });
