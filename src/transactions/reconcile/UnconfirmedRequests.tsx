import { StyleSheet, View } from 'react-native';
import { PrimaryAction } from '@/src/design/actionButtons';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { SectionTitle, Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatCalendarDate, formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { decodeReconciliationRequest } from '@/src/ledger/reconciliation';
import { useAccounts } from '@/src/sync/AccountsProvider';
import type { UnconfirmedReconciliation } from './reconciliationJournal';

interface UnconfirmedRequestsProps {
  savedRequests: UnconfirmedReconciliation[];
  disabled: boolean;
  onRetry: (savedRequest: UnconfirmedReconciliation) => void;
}

export function UnconfirmedRequests({ savedRequests, disabled, onRetry }: UnconfirmedRequestsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('reconciliation');
  return (
    <Surface peach style={styles.card}>
      <SectionTitle title={t('pendingTitle')} />
      <TandryText style={styles.hint}>{t('pendingBody')}</TandryText>
      {savedRequests.map((savedRequest) => (
        <UnconfirmedRequest
          key={savedRequest.id}
          savedRequest={savedRequest}
          disabled={disabled}
          onRetry={onRetry}
        />
      ))}
    </Surface>
  );
}

interface UnconfirmedRequestProps extends Omit<UnconfirmedRequestsProps, 'savedRequests'> {
  savedRequest: UnconfirmedReconciliation;
}

function UnconfirmedRequest({ savedRequest, disabled, onRetry }: UnconfirmedRequestProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('reconciliation');
  const { accounts } = useAccounts();
  const request = decodeReconciliationRequest(savedRequest.payload);
  if (!request)
    return <TandryText style={[styles.request, styles.damaged]}>{t('damagedRequest')}</TandryText>;

  const { accountId, statementDate, statementBalance, selectedTransactionIds, reason } = request;
  const wallet = accounts.find(({ id }) => id === accountId);
  const date = formatCalendarDate(statementDate, language);
  return (
    <View style={styles.request}>
      <TandryText style={styles.title}>{`${wallet?.name ?? t('savedWallet')} · ${date}`}</TandryText>
      <TandryText style={styles.hint}>
        {t('savedSummary', {
          amount: formatMoney(statementBalance, language, wallet?.currencyCode ?? 'VND'),
          count: selectedTransactionIds.length,
        })}
      </TandryText>
      {reason ? <TandryText style={styles.hint}>{t('savedReason', { reason })}</TandryText> : null}
      <PrimaryAction
        label={t('retryRequest', { date })}
        disabled={disabled}
        onPress={() => onRetry(savedRequest)}
      />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    // The heading already has space above it.
    card: { paddingTop: 0 },
    hint: { ...figmaType.bodySmall, color: colors.muted },
    request: { marginTop: 16 },
    damaged: { ...figmaType.bodySmall, color: colors.danger },
    title: { ...figmaType.bodyStrong, color: colors.text },
  });
