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
import { AiReadingRow } from './AiConsentRow';
import { SettingsGroup } from './SettingsGroup';
import type { HiddenBalance } from './useHiddenBalance';
import { useHubCopy } from './useProfileTexts';

interface ProfileSettingsProps {
  hiding: HiddenBalance;
  /** The profile is being saved, hidden balances included. */
  busy: boolean;
  onLanguage: () => void;
  setStatus: (status: string | null) => void;
}

/** The person's choices. What only an account can have shows only there. */
export function ProfileSettings({ hiding, busy, onLanguage, setStatus }: ProfileSettingsProps) {
  const { t } = useTranslation('profile');
  const copy = useHubCopy();
  const router = useRouter();
  const { session } = useAuth();
  const { language, themeMode } = useAppTheme();
  const statistics = useAnalyticsConsent();
  const lock = useDeviceLock();

  const changeLock = async (on: boolean) => {
    setStatus(null);
    if (!(await lock.setEnabled(on))) {
      setStatus('Chưa thể đổi khóa. Hãy thiết lập mã khóa thiết bị rồi thử lại.');
    }
  };

  return (
    <SettingsGroup label={copy.settings}>
      <FieldRow
        icon="palette-outline"
        title={copy.appearance}
        meta={profileThemeMeta(language, themeMode)}
        onPress={() => router.navigate(routes.appearance)}
      />
      <FieldRow
        icon="translate"
        title={copy.language}
        meta={language === 'vi' ? copy.vietnamese : 'English'}
        onPress={onLanguage}
      />
      {session ? <AiReadingRow owner={session.user.id} setStatus={setStatus} /> : null}
      {session ? (
        <FieldRow
          icon="shield-account-outline"
          title={copy.privacyStats}
          meta={statistics.enabled ? copy.sharingOn : copy.sharingOff}
          onPress={statistics.openChoice}
        />
      ) : null}
      <SwitchRow
        icon="eye-off-outline"
        title={copy.hideBalance}
        meta={copy.hideBalanceMeta}
        accessibilityLabel={t('Ẩn số dư')}
        value={hiding.hidden}
        disabled={hiding.saving || busy}
        onValueChange={hiding.changeVisibility}
      />
      {session ? (
        <SwitchRow
          icon="lock-outline"
          title={copy.lock}
          meta={copy.lockMeta}
          accessibilityLabel={t('Khóa ứng dụng')}
          value={lock.enabled}
          disabled={lock.busy}
          onValueChange={changeLock}
        />
      ) : null}
    </SettingsGroup>
  );
}
