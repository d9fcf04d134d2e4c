/*
 * Tracks synchronizations with a separate flag for each subject, so that one in progress does not
 * mark another as running. Some subjects also have a total, which starts as null and so stays
 * distinct from a count of zero.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperSynchronizer = defineSlice('HELPER_SYNCHRONIZER', {
  synchronizingCashierControl: false,
  synchronizingDocument: false,
  synchronizingDocumentCancellation: false,
  synchronizingDocumentFiscal: false,
  synchronizingDocumentTrigger: false,
  synchronizingVerantis: false,
  synchronizingPaymentMethod: false,
  synchronizingPreSale: false,
  synchronizingProduct: false,
  synchronizingPromotion: false,
  synchronizingSettings: false,
  synchronizingSuspiciousAction: false,
  synchronizingUselessNumber: false,
  synchronizingUser: false,
  documentTotal: null as number | null,
  documentTriggerTotal: null as number | null,
  paymentMethodTotal: null as number | null,
  productTotal: null as number | null,
  promotionTotal: null as number | null,
  userTotal: null as number | null,
})
