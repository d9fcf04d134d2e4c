/*
 * Has openssl make a self-signed certificate and enters it among the root certificates of the
 * current user in Wine's registry. The key and the certificate stand in a temporary folder only
 * until they are read, and are handed back from memory. The entry is named by the SHA-1 of the
 * certificate's DER bytes, in capitals, and its value holds those same bytes behind a short head.
 */
import { createHash, X509Certificate } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { runTool } from '../../scripts/release/runTool'
import type { Wine } from './startWine'

const TRUSTED = 'HKCU\\Software\\Microsoft\\SystemCertificates\\Root\\Certificates'
/** In the registry a certificate stands behind the number of this property, a 1 and its length. */
const CERTIFICATE_PROPERTY = 32

/** A certificate for `localhost` that this Windows trusts, and nobody else. */
export async function makeTrustedCertificate(wine: Wine): Promise<{ key: Buffer; cert: Buffer }> {
  const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-certificate-'))
  try {
    const [keyFile, file] = [path.join(folder, 'key.pem'), path.join(folder, 'certificate.pem')]
    const names = ['-subj', '/CN=localhost', '-addext', 'subjectAltName=DNS:localhost']
    runTool('openssl', ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-keyout', keyFile, '-out', file, ...names])
    const [key, cert] = [readFileSync(keyFile), readFileSync(file)]
    const { raw } = new X509Certificate(cert)
    // Three 32-bit numbers, 12 bytes in all: a certificate of 800 bytes gets 32, 1 and 800 in
    // front.
    const head = Buffer.from(Uint32Array.of(CERTIFICATE_PROPERTY, 1, raw.length).buffer)
    const entry = `${TRUSTED}\\${createHash('sha1').update(raw).digest('hex').toUpperCase()}`
    const value = Buffer.concat([head, raw]).toString('hex')
    await wine.run(['reg', 'add', entry, '/v', 'Blob', '/t', 'REG_BINARY', '/d', value, '/f'])
    return { key, cert }
  } finally {
    rmSync(folder, { recursive: true })
  }
}
