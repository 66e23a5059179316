import { generateKeyPairSync, randomBytes, sign } from 'node:crypto';
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Returns the private key and the certificate of the fake server as one PEM text. They are created once for each
 * machine.
 */
export function getCertificate(): string {
  const folder = process.env.TANDRY_WORK || join(__dirname, '../../.cache');
  const file = join(folder, 'fake-server.pem');
  if (!existsSync(file)) {
    mkdirSync(folder, { recursive: true });
    const temporaryFile = `${file}.${process.pid}`;
    writeFileSync(temporaryFile, makeCertificate(), { mode: 0o600 });
    try {
      // If several servers start at the same time, all use the first file. linkSync() fails if the file exists.
      linkSync(temporaryFile, file);
    } catch (error) {
      if (!existsSync(file)) throw error;
    } finally {
      rmSync(temporaryFile);
    }
  }
  return readFileSync(file, 'utf8');
}

/** Encodes an ASN.1 value: its type, its length and its content. */
function encodeAsn1(tag: number, ...parts: Uint8Array[]): Buffer {
  const content = Buffer.concat(parts);
  const { length } = content;
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255];
  return Buffer.concat([Buffer.from([tag, ...size]), content]);
}

const sequence = (...parts: Uint8Array[]) => encodeAsn1(0x30, ...parts);
const identifier = (hex: string) => encodeAsn1(0x06, Buffer.from(hex, 'hex'));
const octets = (content: Uint8Array) => encodeAsn1(0x04, content);
const time = (date: Date) =>
  encodeAsn1(0x17, Buffer.from(`${date.toISOString().replace(/\D/g, '').slice(2, 14)}Z`));

function makeCertificate(): string {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const ecdsaWithSha256 = sequence(identifier('2a8648ce3d040302'));
  const name = sequence(
    encodeAsn1(0x31, sequence(identifier('550403'), encodeAsn1(0x0c, Buffer.from('TanDry fake server')))),
  );
  const now = new Date();
  const end = new Date(now.getTime() + 3650 * 86_400_000);
  const hosts = sequence(
    encodeAsn1(0x82, Buffer.from('localhost')),
    encodeAsn1(0x87, Buffer.from([127, 0, 0, 1])),
  );
  const extensions = sequence(sequence(identifier('551d11'), octets(hosts)));
  const content = sequence(
    encodeAsn1(0xa0, encodeAsn1(0x02, Buffer.from([2]))),
    encodeAsn1(0x02, Buffer.from([1]), randomBytes(8)),
    ecdsaWithSha256,
    name,
    sequence(time(now), time(end)),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    encodeAsn1(0xa3, extensions),
  );
  const signature = encodeAsn1(0x03, Buffer.from([0]), sign('sha256', content, privateKey));
  const text = sequence(content, ecdsaWithSha256, signature).toString('base64').replace(/.{64}/g, '$&\n');
  const key = privateKey.export({ type: 'pkcs8', format: 'pem' });
  return `${key}-----BEGIN CERTIFICATE-----\n${text.trim()}\n-----END CERTIFICATE-----\n`;
}
