import { useRouter } from 'expo-router';
import { Fragment } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { categoryTile } from '@/src/design/categoryTile';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { SectionHeader } from '@/src/design/SectionHeader';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { TransactionRow } from '@/src/design/TransactionRow';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { HomeRecentRow } from './recentRows';

interface HomeRecentProps {
  /** The latest transactions, newest first. */
  rows: HomeRecentRow[];
  onAdd: () => void;
  onOpen: (id: string) => void;
}

export function HomeRecent({ rows, onAdd, onOpen }: HomeRecentProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('overview');
  const router = useRouter();
  if (rows.length === 0) {
    return (
      <View style={styles.section}>
        <SectionHeader overline={t('homeRecentOverline')} title={t('homeRecentTitle')} />
        <ReceiptSheet style={styles.empty}>
          <View style={styles.emptyTile}>
            <AppIcon name="note-text-outline" size={20} color={colors.text} />
          </View>
          <TandryText style={styles.emptyTitle}>{t('homeEmptyTitle')}</TandryText>
          <TandryText style={styles.emptyBody}>{t('homeEmptyBody')}</TandryText>
          <FigmaButton
            label={t('homeManualAdd')}
            variant="outline"
            size="medium"
            onPress={onAdd}
            style={styles.emptyAction}
          />
        </ReceiptSheet>
      </View>
    );
  }
  return (
    <View style={styles.section}>
      <SectionHeader
        overline={t('homeRecentOverline')}
        title={t('homeRecentTitle')}
        action="link"
        actionLabel={t('viewAll')}
        onAction={() => router.push(routes.transactions)}
      />
      <ReceiptSheet style={styles.sheet}>
        {rows.map((row, index) => {
          const { id, title, group, kind, icon, categoryName, meta, amount } = row;
          const iconAndColor = categoryTile(icon, categoryName || title, kind === 'income', colors);
          return (
            <Fragment key={id}>
              {index > 0 && group !== rows[index - 1]?.group ? <ReceiptDivider /> : null}
              {group !== rows[index - 1]?.group ? <Overline>{group}</Overline> : null}
              <TransactionRow
                tile={<AppIcon name={iconAndColor.name} size={18} color={colors.text} />}
                tileColor={iconAndColor.color}
                title={title}
                meta={meta}
                amount={amount}
                amountColor={kind === 'expense' || kind === 'income' ? colors[kind] : colors.primary}
                onPress={() => onOpen(id)}
              />
            </Fragment>
          );
        })}
      </ReceiptSheet>
    </View>
  );
}

const skeletonWidths = [
  { title: 150, meta: 96 },
  { title: 120, meta: 80 },
  { title: 170, meta: 70 },
];

export function HomeRecentSkeleton() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('overview');
  return (
    <View style={styles.section}>
      <SectionHeader overline={t('homeRecentOverline')} title={t('homeRecentTitle')} />
      <ReceiptSheet style={styles.sheet}>
        <Skeleton width={120} height={10} />
        {skeletonWidths.map(({ title, meta }) => (
          <View key={title} style={styles.skeletonRow}>
            <Skeleton width={32} height={32} radius={figmaRadii.tile} />
            <View style={styles.skeletonTexts}>
              <Skeleton width={title} height={8} />
              <Skeleton width={meta} height={6} />
            </View>
            <Skeleton width={48} height={8} />
          </View>
        ))}
      </ReceiptSheet>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    section: { gap: 12 },
    sheet: { padding: 16, paddingBottom: 20 },
    empty: { alignItems: 'center', paddingVertical: 24, paddingHorizontal: 20 },
    emptyTile: {
      width: 40,
      height: 40,
      borderRadius: figmaRadii.tile,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.pocketCoral,
    },
    emptyTitle: { ...figmaType.titleSection, color: colors.text, textAlign: 'center' },
    emptyBody: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    emptyAction: { marginTop: 8 },
    skeletonRow: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
    skeletonTexts: { flex: 1, gap: 8 },
  });
