import { randomUUID } from 'node:crypto';
import { Answer, Refusal, type Routes } from './routing';

const sitePage = () =>
  new Answer(
    200,
    { 'content-type': 'text/plain; charset=utf-8' },
    'This is the stand-in: TanDry’s web site has its terms and its privacy policy here.',
  );

/** What TanDry tells every phone, and what phones tell TanDry. */
export const noticeRoutes: Routes = {
  'GET /v1/announcements': ({ settings }) => ({
    items: settings.announcements,
    maintenance: settings.maintenance,
  }),
  'GET /v1/releases/policy': ({ settings, query }) => ({
    channel: query.get('channel'),
    ...settings.releasePolicy,
  }),
  'POST /v1/telemetry': ({ tables, person, body }) => {
    tables.put('telemetry', { id: randomUUID(), userId: person.id, event: body });
    return {};
  },

  // The web site's part.
  'GET /terms': sitePage,
  'GET /privacy': sitePage,
  'GET /release.json': ({ settings }) => {
    if (!settings.release) throw new Refusal(404, 'No release');
    return settings.release;
  },
  'GET /downloads/:file': ({ settings, params }) => {
    const file = settings.downloads[params.file!];
    if (!file) throw new Refusal(404, 'No such file');
    return new Answer(200, { 'content-type': 'application/octet-stream' }, Buffer.from(file));
  },
};
