import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { LoadingScreen } from '@/src/design/LoadingScreen';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './GateScreen';

export type RecoveryAction = 'verify' | 'signout';
export type RecoveryMessage =
  'verifyFailed' | 'recoverySignOutFailed' | 'remoteUnconfirmed' | 'cleanupFailed';

interface OwnerRecoveryScreenProps {
  status: 'checking' | 'retired' | 'error' | 'deleted';
  message: RecoveryMessage | null;
  action: RecoveryAction | null;
  onVerify: () => void;
  onSignOut: () => void;
}

const descriptions = {
  retired: 'recoveryDescription',
  error: 'recoveryStorageFailed',
  deleted: 'deletedSignOut',
};

export function OwnerRecoveryScreen(props: OwnerRecoveryScreenProps) {
  const { status, message, action, onVerify, onSignOut } = props;
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('accountDeletion');
  if (status === 'checking') return <LoadingScreen label={t('checkingAccount')} />;

  const deleted = status === 'deleted';
  const verifying = action === 'verify';
  const signingOut = action === 'signout';
  return (
    <GateScreen
      art="security"
      title={t(deleted ? 'deletedTitle' : 'recoveryTitle')}
      body={t(descriptions[status])}
    >
      <TandryText accessibilityLiveRegion="polite" style={styles.message}>
        {message ? t(message) : ''}
      </TandryText>
      {deleted ? null : (
        <FigmaButton
          fullWidth
          label={t(verifying ? 'checkingAccount' : 'verifyAccount')}
          busy={verifying}
          disabled={signingOut}
          onPress={onVerify}
        />
      )}
      <FigmaButton
        fullWidth
        variant={deleted ? 'primary' : 'outline'}
        label={t(signingOut ? 'signingOut' : 'finishSignOut')}
        busy={signingOut}
        disabled={verifying}
        onPress={onSignOut}
      />
    </GateScreen>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    message: { ...figmaType.bodySmall, color: colors.expense, textAlign: 'center' },
  });
