import type { SceneSaleState } from '@/type/SceneSale'

/** Whose receipt can be sent by e-mail: the coupon on screen, else that of the sale just finished; null for other papers. */
export function getReceiptDocumentId({
  printerScreenDocument,
  idDocument,
}: Pick<SceneSaleState, 'printerScreenDocument' | 'idDocument'>): string | null {
  return printerScreenDocument?.iddocument ?? idDocument
}
