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
import type { Ending } from './useCardAction';

/** What the cards of the cash flow are made of. */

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
      style={[styles.button, disabled && styles.resting]}
    >
      <TandryText style={[styles.buttonLabel, disabled && styles.restingLabel]}>{label}</TandryText>
    </AccessiblePressable>
  );
}

/** Its name where copies of schedules are compared. */
export const ConflictButton = SettlementButton;

const roles = {
  title: { accessibilityRole: 'header' },
  body: {},
  note: {},
  news: { accessibilityLiveRegion: 'polite' },
  error: { accessibilityRole: 'alert', accessibilityLiveRegion: 'polite' },
} as const;

export function CardLine({ kind = 'body', children }: { kind?: keyof typeof roles; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText {...roles[kind]} style={styles[kind]}>
      {children}
    </TandryText>
  );
}

/** How the last step ended. */
export function EndingLine({ ending, t }: { ending: Ending | null; t: (key: string) => string }) {
  return ending ? <CardLine kind={ending.failed ? 'error' : 'news'}>{t(ending.text)}</CardLine> : null;
}

/** Things that belong together, one below the other; with a frame around them if they are one of several. */
export function Block({ framed = false, children }: { framed?: boolean; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.block, framed && styles.framed]}>{children}</View>;
}

/** Buttons side by side, as far as their labels leave room. */
export function Buttons({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={styles.buttons}>{children}</View>;
}

/** An input with its name above it. */
export function TypedField({ label, ...input }: TandryTextInputProps & { label: string }) {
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
    <TypedField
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

const pageSize = 20;

type Pages = Omit<ReturnType<typeof usePages>, 'shown'>;

/** A long list, twenty at a time. */
export function usePages<Item>(items: readonly Item[]) {
  const [turned, turn] = useState(0);
  const count = Math.max(1, Math.ceil(items.length / pageSize));
  // The list may have become shorter since.
  const page = Math.min(turned, count - 1);
  const first = page * pageSize;
  return { shown: items.slice(first, first + pageSize), first, page, count, turn };
}

interface PagerProps {
  pages: Pages;
  previous: string;
  next: string;
  disabled?: boolean;
  onTurn?: () => void;
}

export function Pager({ pages, previous, next, disabled = false, onTurn }: PagerProps) {
  const { page, count } = pages;
  if (count === 1) return null;
  const turn = (to: number) => {
    pages.turn(to);
    onTurn?.();
  };
  return (
    <Buttons>
      <SettlementButton label={previous} onPress={() => turn(page - 1)} disabled={disabled || page === 0} />
      <SettlementButton
        label={next}
        onPress={() => turn(page + 1)}
        disabled={disabled || page === count - 1}
      />
    </Buttons>
  );
}

/** The transactions behind a figure, to look at one by one. */
export function SourceTransactions({ ids }: { ids: readonly string[] }) {
  const { t } = useTranslation('cashflow');
  const router = useRouter();
  const { shown, ...pages } = usePages(ids);
  return (
    <>
      <Buttons>
        {shown.map((id, index) => (
          <SettlementButton
            key={id}
            label={t('ledgerRecord', { count: pages.first + index + 1 })}
            onPress={() => router.push(routes.transaction(id))}
          />
        ))}
      </Buttons>
      <Pager pages={pages} previous={t('settlementPrevious')} next={t('settlementNext')} />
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
    resting: { backgroundColor: colors.disabledSurface },
    buttonLabel: { ...figmaType.button, color: colors.primary, textAlign: 'center' },
    restingLabel: { color: colors.disabledText },

    title: { ...figmaType.titleSection, color: colors.text },
    body: { ...figmaType.bodyStrong, color: colors.text },
    note: { ...figmaType.bodySmall, color: colors.muted },
    news: { ...figmaType.bodyStrong, color: colors.text },
    error: { ...figmaType.bodyStrong, color: colors.expense },

    block: { gap: 10 },
    framed: {
      padding: 12,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: paperShape.input,
    },
  });
