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

const descriptionKeysByStatus = {
  retired: 'recoveryDescription',
  error: 'recoveryStorageFailed',
  deleted: 'deletedSignOut',
};

export function OwnerRecoveryScreen(props: OwnerRecoveryScreenProps) {
  const { status, message, action, onVerify, onSignOut } = props;
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('accountDeletion');
  if (status === 'checking') return <LoadingScreen label={t('checkingAccount')} />;

  const isAccountDeleted = status === 'deleted';
  const isVerifying = action === 'verify';
  const isSigningOut = action === 'signout';
  return (
    <GateScreen
      art="security"
      title={t(isAccountDeleted ? 'deletedTitle' : 'recoveryTitle')}
      body={t(descriptionKeysByStatus[status])}
    >
      <TandryText accessibilityLiveRegion="polite" style={styles.message}>
        {message ? t(message) : ''}
      </TandryText>
      {isAccountDeleted ? null : (
        <FigmaButton
          fullWidth
          label={t(isVerifying ? 'checkingAccount' : 'verifyAccount')}
          busy={isVerifying}
          disabled={isSigningOut}
          onPress={onVerify}
        />
      )}
      <FigmaButton
        fullWidth
        variant={isAccountDeleted ? 'primary' : 'outline'}
        label={t(isSigningOut ? 'signingOut' : 'finishSignOut')}
        busy={isSigningOut}
        disabled={isVerifying}
        onPress={onSignOut}
      />
    </GateScreen>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    message: { ...figmaType.bodySmall, color: colors.expense, textAlign: 'center' },
  });
