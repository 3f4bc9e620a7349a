import { createHash, X509Certificate } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export interface Certificate {
  /** Private key and certificate in one PEM text. */
  pem: string;
  /** Base64 digest of the public key, by which Chromium can be told to trust this one certificate. */
  spki: string;
}

const YEAR_MS = 365 * 24 * 3600 * 1000;

function read(file: string): Certificate | undefined {
  try {
    const pem = readFileSync(file, 'utf8');
    const certificate = new X509Certificate(pem.slice(pem.indexOf('-----BEGIN CERTIFICATE')));
    if (Date.parse(certificate.validTo) < Date.now()) return undefined;
    const key = certificate.publicKey.export({ type: 'spki', format: 'der' });
    return { pem, spki: createHash('sha256').update(key).digest('base64') };
  } catch {
    return undefined;
  }
}

/** Made at the first start and kept, so that a browser profile need not learn a new one each time. */
export async function ownCertificate(folder: string): Promise<Certificate> {
  const file = join(folder, 'tls.pem');
  const kept = read(file);
  if (kept) return kept;
  // Imported only when needed, at the first start: loading it takes longer than all the rest.
  const { generate } = await import('selfsigned');
  const made = await generate([{ name: 'commonName', value: 'localhost' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notAfterDate: new Date(Date.now() + YEAR_MS),
    extensions: [
      {
        name: 'subjectAltName',
        altNames: [
          { type: 2, value: 'localhost' },
          { type: 7, ip: '127.0.0.1' },
          { type: 7, ip: '::1' },
        ],
      },
    ],
  });
  mkdirSync(folder, { recursive: true });
  // Several servers may start at once: each writes a file of its own and the last rename holds.
  const draft = `${file}.${process.pid}.${Date.now()}`;
  writeFileSync(draft, `${made.private}\n${made.cert}\n`, { mode: 0o600 });
  renameSync(draft, file);
  const certificate = read(file);
  if (!certificate) throw new Error(`The certificate in ${file} can’t be read`);
  return certificate;
}
