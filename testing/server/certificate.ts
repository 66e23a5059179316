import { generateKeyPairSync, randomBytes, sign } from 'node:crypto';
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Returns the private key and the certificate of the fake server. */
export function getCertificate(): string {
  const folder = process.env.TANDRY_WORK || join(__dirname, '../../.cache');
  const certificateFile = join(folder, 'fake-server.pem');
  if (!existsSync(certificateFile)) {
    mkdirSync(folder, { recursive: true });
    const temporaryFile = `${certificateFile}.${process.pid}`;
    writeFileSync(temporaryFile, makeCertificate(), { mode: 0o600 });
    try {
      // If several servers start at the same time, they all use the same certificate.
      linkSync(temporaryFile, certificateFile);
    } catch (error) {
      if (!existsSync(certificateFile)) throw error;
    } finally {
      rmSync(temporaryFile);
    }
  }
  return readFileSync(certificateFile, 'utf8');
}

/** Encodes a value of the certificate in the ASN.1 format. */
function encodeAsn1(tag: number, ...parts: Uint8Array[]): Buffer {
  const content = Buffer.concat(parts);
  const { length } = content;
  const encodedLength =
    length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255];
  return Buffer.concat([Buffer.from([tag, ...encodedLength]), content]);
}

const encodeSequence = (...parts: Uint8Array[]) => encodeAsn1(0x30, ...parts);
const encodeIdentifier = (hex: string) => encodeAsn1(0x06, Buffer.from(hex, 'hex'));
const encodeOctets = (content: Uint8Array) => encodeAsn1(0x04, content);
const encodeTime = (date: Date) =>
  encodeAsn1(0x17, Buffer.from(`${date.toISOString().replace(/\D/g, '').slice(2, 14)}Z`));

function makeCertificate(): string {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const ecdsaWithSha256 = encodeSequence(encodeIdentifier('2a8648ce3d040302'));
  const encodedName = encodeSequence(
    encodeAsn1(
      0x31,
      encodeSequence(encodeIdentifier('550403'), encodeAsn1(0x0c, Buffer.from('TanDry fake server'))),
    ),
  );
  const now = new Date();
  const expiresAt = new Date(now.getTime() + 3650 * 86_400_000);
  const encodedHosts = encodeSequence(
    encodeAsn1(0x82, Buffer.from('localhost')),
    encodeAsn1(0x87, Buffer.from([127, 0, 0, 1])),
  );
  const encodedExtensions = encodeSequence(
    encodeSequence(encodeIdentifier('551d11'), encodeOctets(encodedHosts)),
  );
  const certificateContent = encodeSequence(
    encodeAsn1(0xa0, encodeAsn1(0x02, Buffer.from([2]))),
    encodeAsn1(0x02, Buffer.from([1]), randomBytes(8)),
    ecdsaWithSha256,
    encodedName,
    encodeSequence(encodeTime(now), encodeTime(expiresAt)),
    encodedName,
    publicKey.export({ type: 'spki', format: 'der' }),
    encodeAsn1(0xa3, encodedExtensions),
  );
  const signature = encodeAsn1(0x03, Buffer.from([0]), sign('sha256', certificateContent, privateKey));
  const base64Certificate = encodeSequence(certificateContent, ecdsaWithSha256, signature)
    .toString('base64')
    .replace(/.{64}/g, '$&\n');
  const privateKeyPem = privateKey.export({ type: 'pkcs8', format: 'pem' });
  return `${privateKeyPem}-----BEGIN CERTIFICATE-----\n${base64Certificate.trim()}\n-----END CERTIFICATE-----\n`;
}
