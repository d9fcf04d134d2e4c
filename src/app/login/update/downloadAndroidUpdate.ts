/*
 * Looks for a newer Android release and, if there is one, downloads its installer and returns
 * where it lies. The caller decides when to open it.
 */
import { downloadAndroidInstaller } from '@/core/update/androidInstaller'
import { findAndroidRelease } from '@/core/update/findAndroidRelease'
import { getErrorMessage } from '@/helper/Function/errors'

export type AndroidUpdateResult =
  | { ok: true; status: 'ja-atualizado'; version: string }
  | { ok: true; status: 'instalador-pronto'; version: string; installerUri: string }
  | { ok: false; reason: string }

/** Downloads a newer version without opening it. Rejects when neither the Portal nor the update channel answers. */
export async function downloadAndroidUpdate(): Promise<AndroidUpdateResult> {
  // Stays outside the try: a rejection here reaches the caller, while a failed download below
  // becomes a result.
  const check = await findAndroidRelease()
  if (!check) return { ok: false, reason: 'falha-ao-verificar' }
  if (!check.isNewer) return { ok: true, status: 'ja-atualizado', version: check.runningVersion }
  try {
    const installerUri = await downloadAndroidInstaller(check.release)
    return { ok: true, status: 'instalador-pronto', version: check.release.version, installerUri }
  } catch (error) {
    // The fallback serves an error with an empty message, so that the reason always has text.
    return { ok: false, reason: getErrorMessage(error) || 'falha-ao-baixar' }
  }
}
