import type { AppThunk } from '@/core'
import type { DocumentRecord } from '@/type/database'
import type { RegisteredTefPayment } from './findRegisteredTefPayment'

export class SaleAttemptAlreadyRegisteredError extends Error {
  override name = 'SaleAttemptAlreadyRegisteredError'
  constructor(readonly document: DocumentRecord) {
    super('Esta venda já foi registrada.')
  }
}

export class TefPaymentAlreadyRegisteredError extends Error {
  override name = 'TefPaymentAlreadyRegisteredError'
  constructor(readonly registered: RegisteredTefPayment) {
    super('O pagamento TEF desta venda já foi usado em uma venda registrada.')
  }
}

/** Discards a restored sale that is already registered; true when it did. */
export function checkRestoredSaleDuplicates(): AppThunk<Promise<boolean>> {
  throw new Error('checkRestoredSaleDuplicates is not filled in yet')
}

export function blockDuplicateTefSale(_registered: RegisteredTefPayment): AppThunk<Promise<void>> {
  throw new Error('blockDuplicateTefSale is not filled in yet')
}

export function blockDuplicateSaleAttempt(_document: DocumentRecord): AppThunk<Promise<void>> {
  throw new Error('blockDuplicateSaleAttempt is not filled in yet')
}
