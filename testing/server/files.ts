/*
 * Stores uploaded files as rows of the `files` table and serves them again. A file's id is its
 * bucket and path, and the path starts with the id of its owner. Most routes get the id through
 * `getOwnFileId`, which checks this ownership. Signed links are the exception: their token names
 * the file, so they work without a user.
 */
import { HttpReply, RequestError, type Route, type Routes, type ServerCall } from './routing';
import { readToken, signToken } from './signedTokens';

/** Returns the id of a file. Throws if the file belongs to another user. */
const getOwnFileId = ({ user, params }: ServerCall, path = params.rest!) => {
  if (params.bucket !== 'tandry-media') throw new RequestError(404, 'Bucket not found');
  // The slash matters: without it, user "u1" could reach the files of user "u12".
  if (!path.startsWith(`${user.id}/`)) throw new RequestError(403, 'This file belongs to another user');
  return `${params.bucket}/${path}`;
};

const uploadFile: Route = (call) => {
  const { tables, headers, bodyBytes, user } = call;
  const id = getOwnFileId(call);
  const type = headers['content-type'] ?? 'application/octet-stream';
  if (type.startsWith('multipart/')) throw new RequestError(415, 'Send the file as the body, not as a form');
  // Replaces an existing file only if the client asks for it with the `x-upsert` header.
  if (tables.get('files', id) && headers['x-upsert'] !== 'true') {
    throw new RequestError(409, 'The resource already exists');
  }
  // Keeps the bytes as base64 text, which `getFile` decodes again.
  tables.put('files', { id, userId: user.id, type, content: bodyBytes.toString('base64') });
  return { Id: id, Key: id };
};

/**
 * Doesn't check who is asking, so callers must do that before they pass an id.
 */
const getFile = ({ tables }: ServerCall, id: string) => {
  const file = tables.get('files', id);
  if (!file) throw new RequestError(404, 'Object not found');
  return new HttpReply(200, { 'content-type': file.type }, Buffer.from(file.content, 'base64'));
};

const createSignedLink: Route = (call) => {
  const id = getOwnFileId(call);
  if (!call.tables.get('files', id)) throw new RequestError(404, 'Object not found');
  const lifetimeSeconds = Number((call.body as { expiresIn?: unknown }).expiresIn);
  const token = signToken(call.tables.secret, { for: 'file', id }, lifetimeSeconds);
  return { signedURL: `/object/sign/${id}?token=${token}` };
};

/** Simulates the file storage of Supabase. */
export const fileRoutes: Routes = {
  'POST /storage/v1/object/sign/:bucket/*': createSignedLink,
  'GET /storage/v1/object/sign/*': (call) => {
    const claims = readToken(call.tables.secret, 'file', call.query.get('token'));
    // Also fails if the token is valid but was signed for a different file.
    if (claims?.id !== call.params.rest) throw new RequestError(400, 'This link has expired');
    return getFile(call, call.params.rest!);
  },
  'POST /storage/v1/object/:bucket/*': uploadFile,
  'GET /storage/v1/object/:bucket/*': (call) => getFile(call, getOwnFileId(call)),
  'DELETE /storage/v1/object/:bucket': (call) => {
    const paths = (call.body as { prefixes: string[] }).prefixes;
    // Checks the ownership of all paths before the first removal, so a foreign path stops the
    // request while all files still exist.
    const existingPaths = paths.filter((path) => call.tables.get('files', getOwnFileId(call, path)));
    for (const path of existingPaths) call.tables.remove('files', getOwnFileId(call, path));
    return existingPaths.map((name) => ({ name }));
  },
};
