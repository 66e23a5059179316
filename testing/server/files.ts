import { Answer, type Call, Refusal, type Route, type Routes } from './routing';
import { readToken, signToken } from './signedTokens';

/** People keep their files under their own id. */
const ownFile = ({ person, params }: Call, path = params.rest!) => {
  if (params.bucket !== 'tandry-media') throw new Refusal(404, 'Bucket not found');
  if (!path.startsWith(`${person.id}/`)) throw new Refusal(403, 'This file belongs to somebody else');
  return `${params.bucket}/${path}`;
};

const upload: Route = (call) => {
  const { tables, headers, bytes, person } = call;
  const id = ownFile(call);
  const type = headers['content-type'] ?? 'application/octet-stream';
  if (type.startsWith('multipart/')) throw new Refusal(415, 'Send the bytes themselves, not a form');
  if (tables.get('files', id) && headers['x-upsert'] !== 'true') {
    throw new Refusal(409, 'The resource already exists');
  }
  tables.put('files', { id, userId: person.id, type, content: bytes.toString('base64') });
  return { Id: id, Key: id };
};

const content = ({ tables }: Call, id: string) => {
  const file = tables.get('files', id);
  if (!file) throw new Refusal(404, 'Object not found');
  return new Answer(200, { 'content-type': file.type }, Buffer.from(file.content, 'base64'));
};

const signLink: Route = (call) => {
  const id = ownFile(call);
  if (!call.tables.get('files', id)) throw new Refusal(404, 'Object not found');
  const seconds = Number((call.body as { expiresIn?: unknown }).expiresIn);
  const token = signToken(call.tables.secret, { for: 'file', id }, seconds);
  return { signedURL: `/object/sign/${id}?token=${token}` };
};

/** The hosted backend's private files, and links that open one of them for a while. */
export const fileRoutes: Routes = {
  'POST /storage/v1/object/sign/:bucket/*': signLink,
  'GET /storage/v1/object/sign/*': (call) => {
    const claims = readToken(call.tables.secret, 'file', call.query.get('token'));
    if (claims?.id !== call.params.rest) throw new Refusal(400, 'This link has expired');
    return content(call, call.params.rest!);
  },
  'POST /storage/v1/object/:bucket/*': upload,
  'GET /storage/v1/object/:bucket/*': (call) => content(call, ownFile(call)),
  'DELETE /storage/v1/object/:bucket': (call) => {
    const paths = (call.body as { prefixes: string[] }).prefixes;
    const there = paths.filter((path) => call.tables.get('files', ownFile(call, path)));
    for (const path of there) call.tables.remove('files', ownFile(call, path));
    return there.map((name) => ({ name }));
  },
};
