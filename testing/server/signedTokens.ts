import { createHmac, timingSafeEqual } from 'node:crypto';

type Claims = Record<string, unknown> & { for: string };

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const createSignature = (secret: string, text: string) => createHmac('sha256', secret).update(text).digest();
const header = encode({ alg: 'HS256', typ: 'JWT' });

/** Creates a JSON Web Token. `for` is its purpose, so that it can't be used for anything else. */
export function signToken(secret: string, claims: Claims, seconds: number): string {
  const now = Math.floor(Date.now() / 1000);
  const text = `${header}.${encode({ ...claims, iat: now, exp: now + seconds })}`;
  return `${text}.${createSignature(secret, text).toString('base64url')}`;
}

/** Returns the claims of the token, or null if it is invalid, expired or has another purpose. */
export function readToken(secret: string, purpose: string, token: unknown): Record<string, unknown> | null {
  if (typeof token !== 'string') return null;
  const [headerPart, body = '', encodedSignature = ''] = token.split('.');
  const expected = createSignature(secret, `${headerPart}.${body}`);
  const given = Buffer.from(encodedSignature, 'base64url');
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString());
  return claims.for === purpose && claims.exp * 1000 > Date.now() ? claims : null;
}
