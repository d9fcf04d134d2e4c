/** Printouts that this terminal does not make yet: each says so. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'

/**
 * Calling this shows nothing yet: the warning appears when the returned thunk is dispatched. It
 * then resolves to false, which tells a caller waiting for a boolean that nothing was printed.
 */
function refuse(what: string): AppThunk<Promise<false>> {
  return async () => {
    showFastMessage(`${what} ainda não é possível neste caixa.`, 'warning')
    return false
  }
}

export function printWithdrawalVia(_iddocument: string): AppThunk<Promise<boolean>> {
  return refuse('Imprimir a via de retirada')
}

export function printExchangeCoupons(_iddocument: string): AppThunk<Promise<boolean>> {
  return refuse('Imprimir o cupom de troca')
}
