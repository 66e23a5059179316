import { useRouter } from 'expo-router';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { SwitchRow } from '@/src/design/SwitchRow';
import { FieldRow } from '@/src/design/settingsComponents';
import { profileThemeMeta } from '@/src/i18n/profileTexts';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '@/src/session/useAuth';
import { useAnalyticsConsent } from '@/src/shell/gates/AnalyticsConsentProvider';
import { useDeviceLock } from '@/src/shell/gates/DeviceLockProvider';
import { AiConsentRow } from './AiConsentRow';
import { SettingsGroup } from './SettingsGroup';
import type { HiddenBalance } from './useHiddenBalance';
import { useProfileTexts } from './useProfileTexts';

interface ProfileSettingsProps {
  hiddenBalanceSetting: HiddenBalance;
  /** True while the profile screen is busy, for example while it saves the profile. */
  busy: boolean;
  onOpenLanguage: () => void;
  setStatus: (status: string | null) => void;
}

/** The list of settings on the profile screen. */
export function ProfileSettings({
  hiddenBalanceSetting,
  busy,
  onOpenLanguage,
  setStatus,
}: ProfileSettingsProps) {
  const { t } = useTranslation('profile');
  const profileTexts = useProfileTexts();
  const router = useRouter();
  const { session } = useAuth();
  const { language, themeMode } = useAppTheme();
  const analyticsConsent = useAnalyticsConsent();
  const deviceLock = useDeviceLock();

  const changeDeviceLock = async (isEnabled: boolean) => {
    setStatus(null);
    if (!(await deviceLock.setEnabled(isEnabled))) {
      setStatus('Chưa thể đổi khóa. Hãy thiết lập mã khóa thiết bị rồi thử lại.');
    }
  };

  return (
    <SettingsGroup label={profileTexts.settings}>
      <FieldRow
        icon="palette-outline"
        title={profileTexts.appearance}
        meta={profileThemeMeta(language, themeMode)}
        onPress={() => router.navigate(routes.appearance)}
      />
      <FieldRow
        icon="translate"
        title={profileTexts.language}
        meta={language === 'vi' ? profileTexts.vietnamese : 'English'}
        onPress={onOpenLanguage}
      />
      {session ? <AiConsentRow owner={session.user.id} setStatus={setStatus} /> : null}
      {session ? (
        <FieldRow
          icon="shield-account-outline"
          title={profileTexts.privacyStats}
          meta={analyticsConsent.enabled ? profileTexts.sharingOn : profileTexts.sharingOff}
          onPress={analyticsConsent.openChoice}
        />
      ) : null}
      <SwitchRow
        icon="eye-off-outline"
        title={profileTexts.hideBalance}
        meta={profileTexts.hideBalanceMeta}
        accessibilityLabel={t('Ẩn số dư')}
        value={hiddenBalanceSetting.isHidden}
        disabled={hiddenBalanceSetting.isSaving || busy}
        onValueChange={hiddenBalanceSetting.changeVisibility}
      />
      {session ? (
        <SwitchRow
          icon="lock-outline"
          title={profileTexts.lock}
          meta={profileTexts.lockMeta}
          accessibilityLabel={t('Khóa ứng dụng')}
          value={deviceLock.enabled}
          disabled={deviceLock.busy}
          onValueChange={changeDeviceLock}
        />
      ) : null}
    </SettingsGroup>
  );
}
