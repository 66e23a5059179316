import { createHmac, timingSafeEqual } from 'node:crypto';

type Claims = Record<string, unknown> & { for: string };

const encodeJson = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const createSignature = (secret: string, text: string) => createHmac('sha256', secret).update(text).digest();
const encodedHeader = encodeJson({ alg: 'HS256', typ: 'JWT' });

/** Creates a signed token (JWT). `claims.for` says what it can be used for. */
export function signToken(secret: string, claims: Claims, seconds: number): string {
  const nowSeconds = Math.floor(Date.now() / 1000);
  const signedText = `${encodedHeader}.${encodeJson({ ...claims, iat: nowSeconds, exp: nowSeconds + seconds })}`;
  return `${signedText}.${createSignature(secret, signedText).toString('base64url')}`;
}

/** Returns the content of a token, or null if the token is invalid or expired. */
export function readToken(secret: string, purpose: string, token: unknown): Record<string, unknown> | null {
  if (typeof token !== 'string') return null;
  const [headerPart, body = '', encodedSignature = ''] = token.split('.');
  const expectedSignature = createSignature(secret, `${headerPart}.${body}`);
  const signature = Buffer.from(encodedSignature, 'base64url');
  if (signature.length !== expectedSignature.length || !timingSafeEqual(signature, expectedSignature))
    return null;
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString());
  return claims.for === purpose && claims.exp * 1000 > Date.now() ? claims : null;
}
