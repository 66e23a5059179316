import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { SafeAreaView, useSafeAreaInsets } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { IconButton } from '@/src/design/IconButton';
import { backgroundOf, keptStyle } from '@/src/design/keptStyle';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { FlatField } from '@/src/design/TandryTextInput';
import { figmaRadii, figmaType, paperControl, paperSpace } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/**
 * The kit of the screens on which a transaction is made or changed. Other kits have a `PaperCard` and a `NoticeCard` of
 * their own: import by path.
 */

interface ChildBarProps {
  title: string;
  /** Goes back one step unless given. */
  onBack?: () => void;
  backDisabled?: boolean;
  action?: ReactNode;
  /** For a screen that is a task of its own: a cross and a larger title. */
  closeIcon?: boolean;
}

export function ChildBar({ title, onBack, backDisabled = false, action, closeIcon = false }: ChildBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const router = useRouter();
  return (
    <View style={styles.bar}>
      <IconButton
        icon={closeIcon ? 'close' : 'arrow-left'}
        label={t('Quay lại')}
        variant="surface"
        disabled={backDisabled}
        onPress={onBack ?? router.back}
      />
      <TandryText
        accessibilityRole="header"
        numberOfLines={1}
        style={[styles.barTitle, closeIcon && styles.largeTitle]}
      >
        {title}
      </TandryText>
      {action}
    </View>
  );
}

interface FigmaScreenProps {
  children: ReactNode;
  /** Stays at the bottom edge, below what scrolls: no field is ever typed in behind it. */
  footer?: ReactNode;
  /** Between two children. */
  gap?: number;
  onRefresh?: () => Promise<unknown>;
}

export function FigmaScreen({ children, footer, gap = 20, onRefresh }: FigmaScreenProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.screen}>
      <TandryScrollView
        onRefresh={onRefresh}
        contentContainerStyle={[styles.column, gapped(gap), paddedBelow(24)]}
      >
        {children}
      </TandryScrollView>
      {footer ? <ScreenFooter>{footer}</ScreenFooter> : null}
    </SafeAreaView>
  );
}

/** Lies on the bottom edge of a screen. */
export function ScreenFooter({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  const { bottom } = useSafeAreaInsets();
  return <View style={[styles.footer, paddedBelow(Math.max(16, bottom))]}>{children}</View>;
}

export function PaperCard({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.card, style]}>{children}</View>;
}

interface IconTileProps {
  icon: IconName;
  /** What the icon lies on. */
  color?: string;
  ink?: string;
}

/** Stands in front of a row. */
export function IconTile({ icon, color, ink }: IconTileProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View style={[styles.tile, backgroundOf(color)]}>
      <AppIcon name={icon} size={18} color={ink ?? colors.text} />
    </View>
  );
}

interface FormRowProps {
  icon: IconName;
  label: string;
  value?: string;
  onPress?: () => void;
  trailing?: ReactNode;
  tone?: 'warning';
  /** In place of the value: an input, drawn flat. */
  children?: ReactNode;
  /** No divider follows. */
  last?: boolean;
}

export function FormRow({
  icon,
  label,
  value,
  onPress,
  trailing,
  tone,
  children,
  last = false,
}: FormRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const content = (
    <>
      <IconTile icon={icon} color={tone === 'warning' ? colors.warningSurface : undefined} />
      <View style={styles.words}>
        <TandryText style={styles.small}>{label}</TandryText>
        {children ? (
          <FlatField>{children}</FlatField>
        ) : (
          <TandryText numberOfLines={1} style={styles.value}>
            {value}
          </TandryText>
        )}
      </View>
      {trailing ?? (onPress ? <AppIcon name="chevron-right" size={18} color={colors.text} /> : null)}
    </>
  );
  return (
    <>
      {onPress ? (
        <AccessiblePressable
          onPress={onPress}
          accessibilityLabel={`${label}: ${value ?? ''}`}
          style={styles.row}
        >
          {content}
        </AccessiblePressable>
      ) : (
        <View style={styles.row}>{content}</View>
      )}
      {last ? null : <ReceiptDivider />}
    </>
  );
}

interface AmountPaperProps {
  overline: string;
  /** The amount, or the field for it, in the style `heroAmount`. */
  children: ReactNode;
  /** Below the dashed line. */
  footer?: ReactNode;
}

export function AmountPaper({ overline, children, footer }: AmountPaperProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <ReceiptSheet style={styles.amountPaper}>
      <Overline>{overline}</Overline>
      <FlatField>{children}</FlatField>
      <ReceiptDivider />
      {footer}
    </ReceiptSheet>
  );
}

export const heroAmount = {
  fontSize: 40,
  lineHeight: 48,
  fontWeight: '800',
  letterSpacing: -0.6,
} as const satisfies TextStyle;

interface NoticeCardProps {
  title: string;
  body?: string;
  action?: string;
  onAction?: () => void;
  icon?: IconName;
  tone?: 'warning' | 'danger';
}

export function NoticeCard({
  title,
  body,
  action,
  onAction,
  icon = 'format-list-bulleted',
  tone = 'warning',
}: NoticeCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View accessibilityRole="alert" style={styles.notice}>
      <IconTile icon={icon} color={colors[`${tone}Surface`]} ink={colors[tone]} />
      <View style={styles.words}>
        <TandryText style={styles.noticeTitle}>{title}</TandryText>
        {body ? <TandryText style={styles.small}>{body}</TandryText> : null}
      </View>
      {action && onAction ? (
        <AccessiblePressable onPress={onAction} hitSlop={8} style={styles.link}>
          <TandryText style={styles.linkLabel}>{action}</TandryText>
        </AccessiblePressable>
      ) : null}
    </View>
  );
}

export function HeadingPair({ overline, title }: { overline: string; title: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View>
      <Overline muted={false}>{overline}</Overline>
      <TandryText accessibilityRole="header" style={styles.sectionTitle}>
        {title}
      </TandryText>
    </View>
  );
}

export function ErrorLine({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.error}>
      {children}
    </TandryText>
  );
}

/** Tells quietly what will come of it. */
export function HintLine({ children }: { children: ReactNode }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.hint}>
      <AppIcon name="shimmer" size={16} color={colors.muted} />
      <TandryText style={[styles.small, styles.words]}>{children}</TandryText>
    </View>
  );
}

const gapped = keptStyle((gap: number) => ({ gap }));
const paddedBelow = keptStyle((paddingBottom: number) => ({ paddingBottom }));

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    bar: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
    barTitle: { ...figmaType.titleSection, flex: 1, color: colors.text },
    largeTitle: figmaType.display,

    screen: { flex: 1, backgroundColor: colors.canvas },
    column: { paddingHorizontal: paperSpace.screen, paddingTop: 16 },
    footer: {
      alignItems: 'center',
      paddingTop: 12,
      paddingHorizontal: paperSpace.screen,
      backgroundColor: colors.canvas,
    },

    card: {
      paddingVertical: 6,
      paddingHorizontal: 16,
      borderRadius: figmaRadii.card,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 60, paddingVertical: 8 },
    tile: {
      width: paperControl.iconSize,
      height: paperControl.iconSize,
      borderRadius: figmaRadii.tile,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.selectedSurface,
    },
    words: { flex: 1, minWidth: 1 },
    small: { ...figmaType.bodySmall, color: colors.muted },
    value: { color: colors.text, fontSize: 15, lineHeight: 22, fontWeight: '800' },

    amountPaper: { alignItems: 'center', gap: 16, padding: 20, paddingTop: 24 },

    notice: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      padding: 12,
      borderRadius: figmaRadii.receipt,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    noticeTitle: { ...figmaType.bodyStrong, color: colors.text },
    link: { alignItems: 'center', justifyContent: 'center' },
    linkLabel: { ...figmaType.button, color: colors.primary },

    sectionTitle: { ...figmaType.titleSection, color: colors.text },
    hint: { flexDirection: 'row', gap: 8, paddingHorizontal: 4 },
    error: { ...figmaType.bodySmall, color: colors.expense },
  });
