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
import { BannerCard } from '../gates/BannerCard';
import { useAnnouncements } from './AnnouncementsProvider';
import { type Announcement, safeAnnouncementTarget } from './announcements';

export function AnnouncementCard({ item }: { item: Announcement }) {
  const { colors } = useAppTheme();
  const { t } = useTranslation('common');
  const router = useRouter();
  const { dismiss } = useAnnouncements();
  const { severity, title, dismissible } = item;
  const isCritical = severity === 'critical';
  const announcementLink = safeAnnouncementTarget(item);
  const openAnnouncementLink = () => {
    if (announcementLink?.kind === 'route') router.push(announcementLink.value as Href);
    else if (announcementLink) openWebPage(announcementLink.value).catch(() => {});
  };
  return (
    <BannerCard
      edgeColor={isCritical ? colors.expense : severity === 'warning' ? colors.primary : colors.link}
      chip={
        severity === 'info' ? null : (
          <Chip
            size="small"
            tone={isCritical ? 'warning' : 'neutral'}
            label={t(isCritical ? 'Quan trọng' : 'Lưu ý')}
          />
        )
      }
      title={title}
      body={item.body}
    >
      {announcementLink || dismissible ? (
        <View style={styles.actions}>
          {announcementLink ? (
            <FigmaButton
              size="medium"
              label={item.cta_label || t('Xem chi tiết')}
              onPress={openAnnouncementLink}
            />
          ) : null}
          {dismissible ? (
            <AccessiblePressable
              accessibilityLabel={t('Ẩn thông báo {{title}}', { title })}
              onPress={() => dismiss(item)}
              style={[styles.dismiss, !announcementLink && styles.dismissWithoutTarget]}
            >
              <TandryText style={[figmaType.button, { color: colors.primary }]}>{t('Ẩn')}</TandryText>
            </AccessiblePressable>
          ) : null}
        </View>
      ) : null}
    </BannerCard>
  );
}

/** Shows the first announcement on the home page. */
export function AnnouncementBanner() {
  const [first] = useAnnouncements().items;
  return first ? <AnnouncementCard item={first} /> : null;
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, marginBottom: -8 },
  dismiss: { justifyContent: 'center', paddingHorizontal: 12 },
  // Aligns the text of the button with the text above it.
  dismissWithoutTarget: { marginLeft: -12 },
});
