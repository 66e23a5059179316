import { useRouter } from 'expo-router';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { FieldLabel } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput, type TandryTextInputProps } from '@/src/design/TandryTextInput';
import { figmaType, paperControl, paperShape } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { ActionMessage } from './useCardAction';

interface ButtonProps {
  label: string;
  onPress: () => void;
  disabled?: boolean;
}

export function SettlementButton({ label, onPress, disabled = false }: ButtonProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={disabled}
      style={[styles.button, disabled && styles.disabledButton]}
    >
      <TandryText style={[styles.buttonLabel, disabled && styles.disabledLabel]}>{label}</TandryText>
    </AccessiblePressable>
  );
}

/** Another name for `SettlementButton`. */
export const ConflictButton = SettlementButton;

const accessibilityByKind = {
  title: { accessibilityRole: 'header' },
  body: {},
  note: {},
  status: { accessibilityLiveRegion: 'polite' },
  error: { accessibilityRole: 'alert', accessibilityLiveRegion: 'polite' },
} as const;

export function CardLine({
  kind = 'body',
  children,
}: {
  kind?: keyof typeof accessibilityByKind;
  children: ReactNode;
}) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText {...accessibilityByKind[kind]} style={styles[kind]}>
      {children}
    </TandryText>
  );
}

/** Shows the success or error message of the last action. */
export function ActionMessageLine({
  message,
  t,
}: {
  message: ActionMessage | null;
  t: (key: string) => string;
}) {
  return message ? (
    <CardLine kind={message.isError ? 'error' : 'status'}>{t(message.messageKey)}</CardLine>
  ) : null;
}

/** A vertical group of elements. `framed` adds a border. */
export function VerticalGroup({ framed = false, children }: { framed?: boolean; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.block, framed && styles.framed]}>{children}</View>;
}

/** A row of buttons that wraps if there isn't enough space. */
export function ButtonRow({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={styles.buttons}>{children}</View>;
}

/** A text input with a label above it. */
export function TextField({ label, ...input }: TandryTextInputProps & { label: string }) {
  return (
    <View>
      <FieldLabel>{label}</FieldLabel>
      <TandryTextInput accessibilityLabel={label} {...input} />
    </View>
  );
}

interface CurrencyFieldProps {
  value: string;
  onChange: (currency: string) => void;
  editable?: boolean;
}

export function CurrencyField({ value, onChange, editable }: CurrencyFieldProps) {
  const { t } = useTranslation('cashflow');
  return (
    <TextField
      label={t('currency')}
      value={value}
      onChangeText={(text) => onChange(text.trim().toUpperCase())}
      autoCapitalize="characters"
      autoCorrect={false}
      maxLength={3}
      editable={editable}
    />
  );
}

const itemsPerPage = 20;

type Pages = Omit<ReturnType<typeof usePagination>, 'visibleItems'>;

/** Splits a list into pages of 20 items. */
export function usePagination<Item>(items: readonly Item[]) {
  const [requestedPage, setPage] = useState(0);
  const count = Math.max(1, Math.ceil(items.length / itemsPerPage));
  // The list may be shorter now, so the requested page may not exist anymore.
  const page = Math.min(requestedPage, count - 1);
  const firstItemIndex = page * itemsPerPage;
  return {
    visibleItems: items.slice(firstItemIndex, firstItemIndex + itemsPerPage),
    firstItemIndex,
    page,
    count,
    setPage,
  };
}

interface PagerProps {
  pages: Pages;
  previousPageLabel: string;
  nextPageLabel: string;
  disabled?: boolean;
  onPageChange?: () => void;
}

export function Pager({
  pages,
  previousPageLabel,
  nextPageLabel,
  disabled = false,
  onPageChange,
}: PagerProps) {
  const { page, count } = pages;
  if (count === 1) return null;
  const changePage = (newPage: number) => {
    pages.setPage(newPage);
    onPageChange?.();
  };
  return (
    <ButtonRow>
      <SettlementButton
        label={previousPageLabel}
        onPress={() => changePage(page - 1)}
        disabled={disabled || page === 0}
      />
      <SettlementButton
        label={nextPageLabel}
        onPress={() => changePage(page + 1)}
        disabled={disabled || page === count - 1}
      />
    </ButtonRow>
  );
}

/** Shows a button for each transaction. Pressing it opens the transaction. */
export function TransactionButtons({ transactionIds }: { transactionIds: readonly string[] }) {
  const { t } = useTranslation('cashflow');
  const router = useRouter();
  const { visibleItems, ...pages } = usePagination(transactionIds);
  return (
    <>
      <ButtonRow>
        {visibleItems.map((id, index) => (
          <SettlementButton
            key={id}
            label={t('ledgerRecord', { count: pages.firstItemIndex + index + 1 })}
            onPress={() => router.push(routes.transaction(id))}
          />
        ))}
      </ButtonRow>
      <Pager pages={pages} previousPageLabel={t('settlementPrevious')} nextPageLabel={t('settlementNext')} />
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
    button: {
      flexGrow: 1,
      minHeight: paperControl.height,
      alignItems: 'center',
      justifyContent: 'center',
      paddingVertical: 8,
      paddingHorizontal: 16,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: paperShape.button,
      backgroundColor: colors.surface,
    },
    disabledButton: { backgroundColor: colors.disabledSurface },
    buttonLabel: { ...figmaType.button, color: colors.primary, textAlign: 'center' },
    disabledLabel: { color: colors.disabledText },

    title: { ...figmaType.titleSection, color: colors.text },
    body: { ...figmaType.bodyStrong, color: colors.text },
    note: { ...figmaType.bodySmall, color: colors.muted },
    status: { ...figmaType.bodyStrong, color: colors.text },
    error: { ...figmaType.bodyStrong, color: colors.expense },

    block: { gap: 10 },
    framed: {
      padding: 12,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: paperShape.input,
    },
  });
