import type { Announcement } from '@/src/shell/announcements/announcements';

/** Returns an announcement with the given fields. */
export const anAnnouncement = (fields: Partial<Announcement> = {}): Announcement => ({
  id: 'news',
  revision: 1,
  title: 'Có gì mới',
  body: 'TanDry đọc hoá đơn nhanh hơn.',
  severity: 'info',
  starts_at: '2026-01-01T00:00:00Z',
  ends_at: null,
  blocking: false,
  dismissible: true,
  notify: false,
  cta_label: null,
  cta_route: null,
  cta_url: null,
  ...fields,
});
