import { randomUUID } from 'node:crypto';
import { HttpReply, RequestError, type Routes } from './routing';

const getWebsitePage = () =>
  new HttpReply(
    200,
    { 'content-type': 'text/plain; charset=utf-8' },
    'This is the fake server. On the real website, this page shows the terms or the privacy policy.',
  );

/** Routes for announcements, app releases, telemetry, and the pages of the website. */
export const announcementRoutes: Routes = {
  'GET /v1/announcements': ({ settings }) => ({
    items: settings.announcements,
    maintenance: settings.maintenance,
  }),
  'GET /v1/releases/policy': ({ settings, query }) => ({
    channel: query.get('channel'),
    ...settings.releasePolicy,
  }),
  'POST /v1/telemetry': ({ tables, user, body }) => {
    tables.put('telemetry', { id: randomUUID(), userId: user.id, event: body });
    return {};
  },

  'GET /terms': getWebsitePage,
  'GET /privacy': getWebsitePage,
  'GET /release.json': ({ settings }) => {
    if (!settings.release) throw new RequestError(404, 'Release not found');
    return settings.release;
  },
  'GET /downloads/:file': ({ settings, params }) => {
    const file = settings.downloads[params.file!];
    if (!file) throw new RequestError(404, 'File not found');
    return new HttpReply(200, { 'content-type': 'application/octet-stream' }, Buffer.from(file));
  },
};
