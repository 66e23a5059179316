import { StyleSheet, View } from 'react-native';
import { GroupLabel } from '@/src/design/settingsComponents';
import { useTranslation } from '@/src/i18n/translator';
import { AnnouncementCard } from './AnnouncementCard';
import { useAnnouncements } from './AnnouncementsProvider';
import { announcementKey } from './announcements';

/** Lists all announcements from TanDry on the notifications page. */
export function AnnouncementInbox() {
  const { t } = useTranslation('common');
  const { items } = useAnnouncements();
  if (items.length === 0) return null;
  return (
    <View style={styles.inbox}>
      <GroupLabel muted>{t('Thông báo từ TanDry')}</GroupLabel>
      {items.map((item) => (
        <AnnouncementCard key={announcementKey(item)} item={item} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ inbox: { gap: 12 } });
