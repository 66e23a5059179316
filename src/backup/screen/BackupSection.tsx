import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { GroupLabel } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { activeWallets } from '@/src/ledger/activeWallets';
import { useAuth } from '@/src/session/useAuth';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useBudgets } from '@/src/sync/BudgetsProvider';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { BackupProgress } from './BackupProgress';
import { ResultMessage } from './ResultMessage';
import type { BackupState } from './useCreateBackup';

interface BackupSectionProps {
  backupState: BackupState;
  disabled: boolean;
}

const unencryptedExportButtons = [
  { kind: 'json', label: 'exportJson' },
  { kind: 'csv', label: 'exportCsv' },
] as const;

/** Shows what a backup will contain, and the buttons to create one. */
export function BackupSection({ backupState, disabled }: BackupSectionProps) {
  const { styles } = useMobileStyles(makeStyles);
  const backupTexts = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  const { loading, error } = useGuestFinance();
  const isCreatingBackup = backupState.busy !== null;
  // Prevents an empty backup while the data is loading or can't be read.
  const isDataUnavailable = localMode && (loading || error !== null);
  // While the password sheet is open, it shows the result.
  const visibleResult = backupState.sheetOpen ? null : backupState.result;
  return (
    <View style={styles.section}>
      <GroupLabel muted>{backupTexts.createLabel}</GroupLabel>
      <ReceiptSheet style={styles.sheet}>
        <RecordCounts />
        <ReceiptDivider />
        <TandryText style={styles.note}>{backupTexts.encryptedNote}</TandryText>
        {isCreatingBackup ? <BackupProgress /> : null}
        <FigmaButton
          fullWidth
          label={isCreatingBackup ? backupTexts.creating : backupTexts.create}
          busy={isCreatingBackup}
          disabled={disabled || isDataUnavailable}
          onPress={backupState.openSheet}
        />
        {localMode ? null : (
          <View style={styles.exports}>
            {unencryptedExportButtons.map(({ kind, label }) => (
              <FigmaButton
                key={kind}
                variant="text"
                size="medium"
                label={backupTexts[label]}
                disabled={disabled || isCreatingBackup}
                onPress={() => backupState.createBackup(kind)}
                style={styles.export}
              />
            ))}
          </View>
        )}
      </ReceiptSheet>
      <ResultMessage result={localMode && error ? { ok: false, text: error } : visibleResult} />
    </View>
  );
}

function RecordCounts() {
  const { styles } = useMobileStyles(makeStyles);
  const backupTexts = backupCopy(useAppTheme().language);
  const accountsProvider = useAccounts();
  const transactionsProvider = useTransactions();
  const budgetsProvider = useBudgets();
  const recordCounts = [
    [backupTexts.wallets, accountsProvider.loaded && activeWallets(accountsProvider.accounts).length],
    [backupTexts.entries, transactionsProvider.loaded && transactionsProvider.transactions.length],
    [backupTexts.pockets, budgetsProvider.loaded && budgetsProvider.budgets.length],
  ] as const;
  return (
    <View style={styles.counts}>
      {recordCounts.map(([label, count]) => (
        <View key={label} style={styles.countColumn}>
          <TandryText style={styles.count}>{count === false ? '—' : count}</TandryText>
          <TandryText style={styles.note}>{label}</TandryText>
        </View>
      ))}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    section: { gap: 10 },
    sheet: { gap: 16, padding: 20 },
    counts: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16 },
    // With large fonts, the columns wrap to a second row.
    countColumn: { flexGrow: 1, alignItems: 'center' },
    count: { ...figmaType.titleSection, color: colors.text },
    note: { ...figmaType.bodySmall, color: colors.muted },
    exports: { flexDirection: 'row', gap: 8 },
    export: { flex: 1, paddingHorizontal: 4 },
  });
