import { createHmac, timingSafeEqual } from 'node:crypto';

type Claims = Record<string, unknown> & { for: string };

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const signature = (secret: string, text: string) => createHmac('sha256', secret).update(text).digest();
const head = encode({ alg: 'HS256', typ: 'JWT' });

/** A JSON web token. `for` says what it opens, so that none opens anything else. */
export function signToken(secret: string, claims: Claims, seconds: number): string {
  const now = Math.floor(Date.now() / 1000);
  const text = `${head}.${encode({ ...claims, iat: now, exp: now + seconds })}`;
  return `${text}.${signature(secret, text).toString('base64url')}`;
}

/** What the token says, or null when it was changed, has expired, or is for something else. */
export function readToken(secret: string, purpose: string, token: unknown): Record<string, unknown> | null {
  if (typeof token !== 'string') return null;
  const [start, body = '', seal = ''] = token.split('.');
  const expected = signature(secret, `${start}.${body}`);
  const given = Buffer.from(seal, 'base64url');
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString());
  return claims.for === purpose && claims.exp * 1000 > Date.now() ? claims : null;
}
