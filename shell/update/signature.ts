import { createHash, createPublicKey, type KeyObject, sign, verify } from 'node:crypto'
import { createReadStream, existsSync } from 'node:fs'
import { pipeline } from 'node:stream/promises'

/** What the feed says of the newest version. */
export type Release = {
  version: string
  /** The package, beside the feed or at an address of its own. */
  file: string
  /** Ed25519, in Base64, over the version and the package's digest: an old package cannot pass for a new one. */
  signature: string
  [field: string]: unknown
}

/** Whether this very package was signed as this version. */
export async function isSignedPackage(file: string, release: Release, publicKey: string | null): Promise<boolean> {
  if (!publicKey || !existsSync(file)) return false
  const statement = await writeStatement(file, release.version)
  return verify(null, statement, createPublicKey(publicKey), Buffer.from(release.signature, 'base64'))
}

/** For whoever publishes a version. */
export async function signPackage(file: string, version: string, privateKey: KeyObject): Promise<string> {
  return sign(null, await writeStatement(file, version), privateKey).toString('base64')
}

async function writeStatement(file: string, version: string): Promise<Buffer> {
  const hash = createHash('sha256')
  await pipeline(createReadStream(file), hash)
  return Buffer.from(`${version}\n${hash.digest('hex')}`)
}
