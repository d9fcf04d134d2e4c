import axios from 'axios'
import isLower from 'semver/functions/lt'
import readVersion from 'semver/functions/valid'
import { startRecord } from '@/core/shell'
import { getAppVersion } from '@/helper/Function/platform'
import { server } from '@/sync/client/PortalClient'

const ANSWER_LIMIT_MS = 30_000

export interface AndroidRelease {
  version: string
  /** Where the installer is. */
  url: string
  /** In bytes. */
  size: number | null
  /** The address serves byte ranges. */
  partial: boolean
}

export interface AndroidCheck {
  release: AndroidRelease
  runningVersion: string
  isNewer: boolean
}

/** The newest version, as the Portal or else the update channel knows it; null when neither names a readable one. */
export async function findAndroidRelease(): Promise<AndroidCheck | null> {
  // A Portal that does not know the path refuses it.
  const release = (await askPortal().catch(() => null)) ?? (await readManifest())
  if (!release || !readVersion(release.version)) return null
  const runningVersion = await getAppVersion()
  return { release, runningVersion, isNewer: isLower(runningVersion, release.version) }
}

async function askPortal(): Promise<AndroidRelease | null> {
  const answer = await server.get('/app-version', {}, { redundance: false, timeout: ANSWER_LIMIT_MS })
  if (answer === true || !answer.data?.version) return null
  const { version, url, size, partial } = answer.data
  return {
    version: String(version),
    url: typeof url === 'string' && url ? url : getChannelFile('apk'),
    size: Number(size) > 0 ? Number(size) : null,
    partial: partial === true,
  }
}

async function readManifest(): Promise<AndroidRelease | null> {
  // The random query keeps every cache on the way from answering.
  const { data } = await axios.get<{ version?: unknown } | null>(`${getChannelFile('json')}?${Math.random()}`, {
    timeout: ANSWER_LIMIT_MS,
  })
  if (!data?.version) return null
  return { version: String(data.version), url: getChannelFile('apk'), size: null, partial: false }
}

function getChannelFile(ending: 'apk' | 'json'): string {
  const host = globalThis.android?.updateHost ?? startRecord.portalAddress
  return `${host.replace(/\/+$/, '')}/stable/android/quenvar-pdv.${ending}`
}
