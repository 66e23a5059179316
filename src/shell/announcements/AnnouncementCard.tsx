import { type Href, useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { FigmaButton } from '@/src/design/FigmaButton';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { openWebPage } from '@/src/platform/webPages';
import { NewsCard } from '../gates/BannerCard';
import { useAnnouncements } from './AnnouncementsProvider';
import { type Announcement, safeAnnouncementTarget } from './announcements';

export function AnnouncementCard({ item }: { item: Announcement }) {
  const { colors } = useAppTheme();
  const { t } = useTranslation('common');
  const router = useRouter();
  const { dismiss } = useAnnouncements();
  const { severity, title, dismissible } = item;
  const critical = severity === 'critical';
  const target = safeAnnouncementTarget(item);
  const follow = () => {
    if (target?.kind === 'route') router.push(target.value as Href);
    else if (target) openWebPage(target.value).catch(() => {});
  };
  return (
    <NewsCard
      edge={critical ? colors.expense : severity === 'warning' ? colors.primary : colors.link}
      chip={
        severity === 'info' ? null : (
          <Chip
            size="small"
            tone={critical ? 'warning' : 'neutral'}
            label={t(critical ? 'Quan trọng' : 'Lưu ý')}
          />
        )
      }
      title={title}
      body={item.body}
    >
      {target || dismissible ? (
        <View style={styles.actions}>
          {target ? (
            <FigmaButton size="medium" label={item.cta_label || t('Xem chi tiết')} onPress={follow} />
          ) : null}
          {dismissible ? (
            <AccessiblePressable
              accessibilityLabel={t('Ẩn thông báo {{title}}', { title })}
              onPress={() => dismiss(item)}
              style={[styles.dismiss, !target && styles.alone]}
            >
              <TandryText style={[figmaType.button, { color: colors.primary }]}>{t('Ẩn')}</TandryText>
            </AccessiblePressable>
          ) : null}
        </View>
      ) : null}
    </NewsCard>
  );
}

/** On home there is room for one. */
export function AnnouncementBanner() {
  const [first] = useAnnouncements().items;
  return first ? <AnnouncementCard item={first} /> : null;
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, marginBottom: -8 },
  dismiss: { justifyContent: 'center', paddingHorizontal: 12 },
  // Its word begins where the text above does.
  alone: { marginLeft: -12 },
});
