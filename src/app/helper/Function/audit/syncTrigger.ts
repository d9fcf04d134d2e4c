type SyncTrigger = () => void

/** Wakes the sender of audit records: those who write them stand on a lower floor, and can't import it. */
let trigger: SyncTrigger | null = null

/** The answered function removes the callback, unless another has replaced it. */
export function registerSyncTrigger(callback: SyncTrigger): () => void {
  trigger = callback
  return () => {
    if (trigger === callback) trigger = null
  }
}

/** Says that there is a new record to send. */
export function fireSyncTrigger(): void {
  try {
    trigger?.()
  } catch (error) {
    console.error('Falha ao acordar o envio dos registros de auditoria:', error)
  }
}
