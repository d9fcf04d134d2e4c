/** The road to the store's back office: the Portal client, the synchronization pass and its steps. */

export { promoteContingencyDocuments, realignContingencyDocuments } from './contingencyDocuments'
export {
  countActiveDocumentTriggers,
  countActivePromotions,
  countPaymentMethods,
  countPendingDocuments,
  countPendingSales,
  countProducts,
  countUsers,
} from './countRecords'
export { getHttpStatus } from './getHttpStatus'
export { handleSynchronizeError } from './handleSynchronizeError'
export { confirmSynchronizeAll, synchronizeFromShortcut } from './manualSynchronization'
export {
  type PortalAnswer,
  PortalClient,
  type PortalFields,
  type PortalOptions,
  type PortalResponse,
  server,
} from './PortalClient'
export { reconcileOfflinePresales } from './reconcileOfflinePresales'
export { type PassResult, synchronizeAll } from './synchronizeAll'
export { synchronizeCashierControl } from './synchronizeCashierControl'
export { synchronizeDocument } from './synchronizeDocument'
export { synchronizeDocumentCancellation } from './synchronizeDocumentCancellation'
export { synchronizeDocumentFiscal } from './synchronizeDocumentFiscal'
export { synchronizeDocumentTrigger } from './synchronizeDocumentTrigger'
export { synchronizePaymentMethod } from './synchronizePaymentMethod'
export { synchronizePendingDocuments } from './synchronizePendingDocuments'
export { synchronizeProduct } from './synchronizeProduct'
export { synchronizePromotion } from './synchronizePromotion'
export { synchronizeSettings } from './synchronizeSettings'
export { type SendOutcome, synchronizeSuspiciousAction } from './synchronizeSuspiciousAction'
export { synchronizeUselessNumber } from './synchronizeUselessNumber'
export { synchronizeUser } from './synchronizeUser'
export { synchronizeVerantisCancellation } from './synchronizeVerantisCancellation'
