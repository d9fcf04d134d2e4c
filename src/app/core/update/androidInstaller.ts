/*
 * Fetches the installer into the application's cache and hands it to the system.
 * `downloadAndroidInstaller` answers the address that `openAndroidInstaller` takes. Both reject
 * where the `android` global is absent.
 */
import axios from 'axios'
import type { AndroidCache } from '@/helper/Function/android'
import type { AndroidRelease } from './findAndroidRelease'

const INSTALLER_FILE = 'quenvar-pdv-update.apk'
const INSTALLER_TYPE = 'application/vnd.android.package-archive'
const RANGE_BYTES = 3 * 1024 * 1024
/**
 * Holds for one range, not for the whole download.
 */
const RANGE_LIMIT_MS = 300_000

/** Downloads the installer into the application's cache and answers its address there. */
export async function downloadAndroidInstaller({ url, size, partial }: AndroidRelease): Promise<string> {
  const cache = getCache()
  // Ranges need a known size to end at; otherwise the file comes in one piece.
  if (partial && size) await downloadInRanges(cache, url, size)
  else await cache.download(url, INSTALLER_FILE)
  const file = await cache.describe(INSTALLER_FILE)
  // With no size announced, the length goes unchecked.
  if (size && file.size !== size) throw incompleteFile(file.size, size)
  return file.uri
}

/** Hands the file to the system's package installer, which checks its signature against the installed one's. */
export async function openAndroidInstaller(uri: string): Promise<void> {
  await getCache().open(uri, INSTALLER_TYPE)
}

async function downloadInRanges(cache: AndroidCache, url: string, size: number): Promise<void> {
  // A size of 7,000,000 gives 0–3145727, 3145728–6291455 and 6291456–6999999. The ranges run one
  // after another because `append` relies on their order.
  for (let start = 0; start < size; start += RANGE_BYTES) {
    // Both ends belong to the range.
    const end = Math.min(start + RANGE_BYTES, size) - 1
    const { data } = await axios.get<ArrayBuffer>(`${url}${url.includes('?') ? '&' : '?'}start=${start}&end=${end}`, {
      responseType: 'arraybuffer',
      timeout: RANGE_LIMIT_MS,
    })
    const bytes = new Uint8Array(data)
    // Also stops a server that ignores the range and answers with the whole of a larger file.
    if (bytes.length !== end - start + 1) throw incompleteFile(start + bytes.length, size)
    if (start === 0) await cache.write(INSTALLER_FILE, bytes)
    else await cache.append(INSTALLER_FILE, bytes)
  }
}

function incompleteFile(received: number, size: number): Error {
  return new Error(`arquivo-incompleto (${received} de ${size} bytes)`)
}

function getCache(): AndroidCache {
  if (!globalThis.android) throw new Error('plataforma-nao-suportada')
  return globalThis.android.cache
}
