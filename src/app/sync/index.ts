/** The road to the store's back office: the Portal client, the synchronization pass and its steps. */

export { decodeSyncPayload } from './client/decodeSyncPayload'
export { describePortalFailure } from './client/describePortalFailure'
export { getHttpStatus } from './client/getHttpStatus'
export {
  isNetworkFailure,
  type PortalAnswer,
  PortalClient,
  type PortalFields,
  type PortalOptions,
  type PortalResponse,
  server,
} from './client/PortalClient'
export {
  countActiveDocumentTriggers,
  countActivePromotions,
  countPaymentMethods,
  countPendingDocuments,
  countPendingSales,
  countProducts,
  countUsers,
} from './countRecords'
export { type PortalSettings, storeLogoAndCertificate } from './download/storeLogoAndCertificate'
export { synchronizeDocumentCancellation } from './download/synchronizeDocumentCancellation'
export { synchronizeDocumentFiscal } from './download/synchronizeDocumentFiscal'
export { synchronizeDocumentTrigger } from './download/synchronizeDocumentTrigger'
export { synchronizePaymentMethod } from './download/synchronizePaymentMethod'
export { synchronizeProduct } from './download/synchronizeProduct'
export { synchronizePromotion } from './download/synchronizePromotion'
export { synchronizeSettings } from './download/synchronizeSettings'
export { synchronizeUser } from './download/synchronizeUser'
export { handleSynchronizeError } from './handleSynchronizeError'
export { confirmSynchronizeAll, synchronizeFromShortcut } from './manualSynchronization'
export { type PassResult, synchronizeAll } from './synchronizeAll'
export { synchronizePendingDocuments } from './synchronizePendingDocuments'
export { promoteContingencyDocuments, realignContingencyDocuments } from './upload/contingencyDocuments'
export { reconcileOfflinePresales } from './upload/reconcileOfflinePresales'
export { synchronizeCashierControl } from './upload/synchronizeCashierControl'
export { synchronizeDocument } from './upload/synchronizeDocument'
export { type SendOutcome, synchronizeSuspiciousAction } from './upload/synchronizeSuspiciousAction'
export { synchronizeUselessNumber } from './upload/synchronizeUselessNumber'
export { synchronizeVerantisCancellation } from './upload/synchronizeVerantisCancellation'
