import { logFailure } from '@/helper/Function/report/logFailure'

type SyncTrigger = () => void

/** One slot: the sender of audit records waits in it for the writer of them. */
let trigger: SyncTrigger | null = null

/** Puts the callback into the slot; the answered function takes it out, unless another has taken its place. */
export function registerSyncTrigger(callback: SyncTrigger): () => void {
  trigger = callback
  return () => {
    if (trigger === callback) trigger = null
  }
}

/** Wakes whoever waits in the slot. */
export function fireSyncTrigger(): void {
  try {
    trigger?.()
  } catch (error) {
    logFailure('Falha ao acordar o envio dos registros de auditoria:', error)
  }
}
