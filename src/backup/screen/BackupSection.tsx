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

const unencryptedExports = [
  { kind: 'json', label: 'exportJson' },
  { kind: 'csv', label: 'exportCsv' },
] as const;

/** Shows what a backup will contain, and the buttons to create one. */
export function BackupSection({ backupState, disabled }: BackupSectionProps) {
  const { styles } = useMobileStyles(makeStyles);
  const texts = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  const { loading, error } = useGuestFinance();
  const isCreating = backupState.busy !== null;
  // Unreadable data looks empty, so the user could create an empty backup by mistake.
  const isDataUnreadable = localMode && (loading || error !== null);
  // While the sheet is open, it shows the result.
  const visibleResult = backupState.sheetOpen ? null : backupState.result;
  return (
    <View style={styles.section}>
      <GroupLabel muted>{texts.createLabel}</GroupLabel>
      <ReceiptSheet style={styles.sheet}>
        <RecordCounts />
        <ReceiptDivider />
        <TandryText style={styles.note}>{texts.encryptedNote}</TandryText>
        {isCreating ? <BackupProgress /> : null}
        <FigmaButton
          fullWidth
          label={isCreating ? texts.creating : texts.create}
          busy={isCreating}
          disabled={disabled || isDataUnreadable}
          onPress={backupState.openSheet}
        />
        {localMode ? null : (
          <View style={styles.exports}>
            {unencryptedExports.map(({ kind, label }) => (
              <FigmaButton
                key={kind}
                variant="text"
                size="medium"
                label={texts[label]}
                disabled={disabled || isCreating}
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
  const texts = backupCopy(useAppTheme().language);
  const accounts = useAccounts();
  const transactions = useTransactions();
  const budgets = useBudgets();
  const counts = [
    [texts.wallets, accounts.loaded && activeWallets(accounts.accounts).length],
    [texts.entries, transactions.loaded && transactions.transactions.length],
    [texts.pockets, budgets.loaded && budgets.budgets.length],
  ] as const;
  return (
    <View style={styles.counts}>
      {counts.map(([label, count]) => (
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
    // Columns have no fixed width, so that they wrap to a second row if the font is large.
    countColumn: { flexGrow: 1, alignItems: 'center' },
    count: { ...figmaType.titleSection, color: colors.text },
    note: { ...figmaType.bodySmall, color: colors.muted },
    exports: { flexDirection: 'row', gap: 8 },
    export: { flex: 1, paddingHorizontal: 4 },
  });
