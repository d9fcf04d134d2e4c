import { showFastMessage } from '@/core/notice/showFastMessage'
import { storageErrorMessage } from '@/helper/Database/storageErrors'
import { getErrorMessage } from '@/helper/Function/errors'
import { logFailure } from '@/helper/Function/report/logFailure'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { describePortalFailure } from '@/sync/client/describePortalFailure'

const STORAGE_QUIET_MS = 15_000
const QUIET_MS = 1_000
const STORAGE_NOTICE_MS = 6_000

/** When the operator was last told, for as long as the application runs. */
const lastNotice = { storage: 0, other: 0 }

/**
 * Tells the operator why a transfer failed: never on the sale scene, and once when many steps fail for one reason.
 */
export function handleSynchronizeError(error: unknown): void {
  // Support looks at it in the diagnostic console.
  Object.assign(globalThis, { error })

  const storageMessage = storageErrorMessage(error)
  const text = storageMessage ?? describeFailure(error)
  logFailure(`Falha na sincronização: ${text}`, error)
  if (isSaleScene()) return

  const kind = storageMessage ? 'storage' : 'other'
  const quietTime = storageMessage ? STORAGE_QUIET_MS : QUIET_MS
  if (Date.now() - lastNotice[kind] <= quietTime) return
  lastNotice[kind] = Date.now()
  if (storageMessage) showFastMessage(storageMessage, 'danger', STORAGE_NOTICE_MS)
  else showFastMessage(escapeHtml(text), 'danger')
}

function describeFailure(error: unknown): string {
  return getErrorMessage(error) === 'Network Error'
    ? 'Não foi possível conectar ao servidor'
    : describePortalFailure(error)
}
