import { showFastMessage } from '@/core/notice/showFastMessage'
import { storageErrorMessage } from '@/helper/Database/storageErrors'
import { getErrorMessage } from '@/helper/Function/errors'
import { oncePer } from '@/helper/Function/oncePer'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { describePortalFailure } from '@/sync/client/describePortalFailure'

const STORAGE_NOTICE_MS = 6_000

const isStorageNoticeDue = oncePer(15_000)
const isNoticeDue = oncePer(1_000)

/** Tells the operator why a transfer failed: never on the sale scene, and once when many steps fail for one reason. */
export function handleSynchronizeError(error: unknown, failedStep: string): void {
  // Support looks at it in the diagnostic console.
  Object.assign(globalThis, { error })

  const storageMessage = storageErrorMessage(error)
  const text = storageMessage ?? describeFailure(error)
  console.error(`${failedStep}:`, error)
  if (isSaleScene() || !(storageMessage ? isStorageNoticeDue() : isNoticeDue())) return
  if (storageMessage) showFastMessage(storageMessage, 'danger', STORAGE_NOTICE_MS)
  else showFastMessage(escapeHtml(text), 'danger')
}

function describeFailure(error: unknown): string {
  return getErrorMessage(error) === 'Network Error'
    ? 'Não foi possível conectar ao servidor'
    : describePortalFailure(error)
}
