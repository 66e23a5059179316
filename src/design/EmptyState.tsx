/*
 * Shows a centered card with a picture, a title, a description and optionally a button. The
 * picture is chosen in steps: an explicit illustration wins, then the one that belongs to the
 * symbol, then a general picture.
 */
import { StyleSheet, View } from 'react-native';
import { PrimaryAction } from './actionButtons';
import { useMobileStyles } from './appearance';
import { PaperArt } from './PaperArt';
import type { MobileColors } from './palettes';
import type { PaperArtId } from './paperAssets';
import { Surface } from './Surface';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

interface EmptyStateProps {
  title: string;
  description: string;
  action?: string;
  /**
   * The button appears only if both `action` and `onAction` are given. Either one alone has no
   * effect.
   */
  onAction?: () => void;
  /** A symbol that selects the picture, for example "◌" for shopping. */
  symbol?: string;
  illustration?: PaperArtId;
}

/**
 * A symbol that isn't listed gives undefined, which leads to the picture "empty". This includes
 * the default symbol "✦", while "▤" and "✓" share one picture.
 */
const illustrationBySymbol: Partial<Record<string, PaperArtId>> = {
  '◌': 'shopping',
  '▤': 'bills',
  '✓': 'bills',
};

/** Tells the user that a list is empty. */
export function EmptyState({
  title,
  description,
  action,
  onAction,
  symbol = '✦',
  illustration,
}: EmptyStateProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <Surface style={styles.card}>
      <View aria-hidden style={styles.artContainer}>
        <PaperArt id={illustration ?? illustrationBySymbol[symbol] ?? 'empty'} style={styles.art} />
      </View>
      <TandryText style={styles.title}>{title}</TandryText>
      <TandryText style={styles.description}>{description}</TandryText>
      {action && onAction ? <PrimaryAction label={action} singleLine onPress={onAction} /> : null}
    </Surface>
  );
}

/**
 * The picture is 72 high in a container of 64, so it extends slightly beyond the container without
 * pushing the title down.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { alignItems: 'center', paddingVertical: 20, paddingHorizontal: 16 },
    artContainer: { height: 64, alignItems: 'center', justifyContent: 'center' },
    art: { width: 72, height: 72 },
    title: {
      marginTop: 16,
      color: colors.text,
      fontSize: 16,
      lineHeight: 24,
      fontWeight: '800',
      textAlign: 'center',
    },
    description: { ...figmaType.bodySmall, marginTop: 8, color: colors.muted, textAlign: 'center' },
  });
