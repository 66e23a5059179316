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
  hiddenBalance: HiddenBalance;
  /** True while an action of the screen is running, such as saving the profile. */
  busy: boolean;
  onOpenLanguage: () => void;
  setStatus: (status: string | null) => void;
}

/** The user's settings. Some are only available with an account. */
export function ProfileSettings({ hiddenBalance, busy, onOpenLanguage, setStatus }: ProfileSettingsProps) {
  const { t } = useTranslation('profile');
  const texts = useProfileTexts();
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
    <SettingsGroup label={texts.settings}>
      <FieldRow
        icon="palette-outline"
        title={texts.appearance}
        meta={profileThemeMeta(language, themeMode)}
        onPress={() => router.navigate(routes.appearance)}
      />
      <FieldRow
        icon="translate"
        title={texts.language}
        meta={language === 'vi' ? texts.vietnamese : 'English'}
        onPress={onOpenLanguage}
      />
      {session ? <AiConsentRow owner={session.user.id} setStatus={setStatus} /> : null}
      {session ? (
        <FieldRow
          icon="shield-account-outline"
          title={texts.privacyStats}
          meta={analyticsConsent.enabled ? texts.sharingOn : texts.sharingOff}
          onPress={analyticsConsent.openChoice}
        />
      ) : null}
      <SwitchRow
        icon="eye-off-outline"
        title={texts.hideBalance}
        meta={texts.hideBalanceMeta}
        accessibilityLabel={t('Ẩn số dư')}
        value={hiddenBalance.isHidden}
        disabled={hiddenBalance.isSaving || busy}
        onValueChange={hiddenBalance.changeVisibility}
      />
      {session ? (
        <SwitchRow
          icon="lock-outline"
          title={texts.lock}
          meta={texts.lockMeta}
          accessibilityLabel={t('Khóa ứng dụng')}
          value={deviceLock.enabled}
          disabled={deviceLock.busy}
          onValueChange={changeDeviceLock}
        />
      ) : null}
    </SettingsGroup>
  );
}
