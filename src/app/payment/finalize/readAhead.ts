import { findDocumentsOfAttempt } from '@/sale/state/saleAttempt'
import type { SceneSaleState } from '@/type/SceneSale'
import { saleAttemptActionIds } from './attemptTrail'
import { readSoldProducts } from './saveSaleDocument'

/**
 * Looks up, while the amount is being typed, what the finalization asks for. Each answer holds until its table changes:
 * it is never older than one that was read after the last Enter.
 */
export async function readAhead(sale: SceneSaleState): Promise<void> {
  try {
    await Promise.all([findDocumentsOfAttempt(sale), readSoldProducts(sale), saleAttemptActionIds(sale)])
  } catch (error) {
    // The finalization asks again, and tells the operator what fails.
    console.error('Leitura antecipada da venda não feita:', error)
  }
}
