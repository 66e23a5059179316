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
import { OutcomeLine } from './ResultMessage';
import type { BackupMaking } from './useCreateBackup';

interface BackupBlockProps {
  making: BackupMaking;
  disabled: boolean;
}

const plainExports = [
  { kind: 'json', label: 'exportJson' },
  { kind: 'csv', label: 'exportCsv' },
] as const;

/** What a backup will hold, and the ways to make one. */
export function BackupBlock({ making, disabled }: BackupBlockProps) {
  const { styles } = useMobileStyles(makeStyles);
  const copy = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  const { loading, error } = useGuestFinance();
  const isMaking = making.busy !== null;
  // A document that can't be read looks empty. Its backup would hold nothing, and be taken for a good one.
  const isUnread = localMode && (loading || error !== null);
  // The open sheet tells it itself.
  const made = making.sheetOpen ? null : making.result;
  return (
    <View style={styles.block}>
      <GroupLabel muted>{copy.createLabel}</GroupLabel>
      <ReceiptSheet style={styles.sheet}>
        <Figures />
        <ReceiptDivider />
        <TandryText style={styles.note}>{copy.encryptedNote}</TandryText>
        {isMaking ? <BackupProgress /> : null}
        <FigmaButton
          fullWidth
          label={isMaking ? copy.creating : copy.create}
          busy={isMaking}
          disabled={disabled || isUnread}
          onPress={making.openSheet}
        />
        {localMode ? null : (
          <View style={styles.exports}>
            {plainExports.map(({ kind, label }) => (
              <FigmaButton
                key={kind}
                variant="text"
                size="medium"
                label={copy[label]}
                disabled={disabled || isMaking}
                onPress={() => making.make(kind)}
                style={styles.export}
              />
            ))}
          </View>
        )}
      </ReceiptSheet>
      <OutcomeLine outcome={localMode && error ? { ok: false, text: error } : made} />
    </View>
  );
}

function Figures() {
  const { styles } = useMobileStyles(makeStyles);
  const copy = backupCopy(useAppTheme().language);
  const wallets = useAccounts();
  const entries = useTransactions();
  const pockets = useBudgets();
  const figures = [
    [copy.wallets, wallets.loaded && activeWallets(wallets.accounts).length],
    [copy.entries, entries.loaded && entries.transactions.length],
    [copy.pockets, pockets.loaded && pockets.budgets.length],
  ] as const;
  return (
    <View style={styles.figures}>
      {figures.map(([label, count]) => (
        <View key={label} style={styles.figure}>
          <TandryText style={styles.count}>{count === false ? '—' : count}</TandryText>
          <TandryText style={styles.note}>{label}</TandryText>
        </View>
      ))}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    block: { gap: 10 },
    sheet: { gap: 16, padding: 20 },
    figures: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16 },
    // As wide as its word at least: in large letters they take two rows.
    figure: { flexGrow: 1, alignItems: 'center' },
    count: { ...figmaType.titleSection, color: colors.text },
    note: { ...figmaType.bodySmall, color: colors.muted },
    exports: { flexDirection: 'row', gap: 8 },
    export: { flex: 1, paddingHorizontal: 4 },
  });
