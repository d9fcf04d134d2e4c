import type { AppThunk } from '@/core/store'
import { isRecord } from '@/helper/Function/json'
import { abandonVerantisTransaction } from '@/payment/club/verantis/verantisTransactions'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { assessPendingSale } from './assessPendingSale'
import { isSameSaleIdentity } from './buildSaleIdentity'
import type { RequestResult } from './remoteRequest'

const refuse = (reason: string): RequestResult => ({ output: { status: 'refused', reason } })

/** The back office first inspects a sale that was left open, then clears exactly the sale that it saw. */
export function clearPendingSale(input: unknown): AppThunk<Promise<RequestResult>> {
  return async (dispatch, getState) => {
    const { mode, expectedIdentity } = isRecord(input) ? input : ({} as Record<string, unknown>)
    if (mode !== 'inspect' && mode !== 'clear') return refuse('invalid_request')

    const sale = getState().SceneSale
    const assessment = assessPendingSale(sale)
    if (mode === 'inspect' || assessment.status !== 'pending') return { output: assessment }
    if (!isSameSaleIdentity(assessment.saleIdentity, expectedIdentity)) return refuse('state_changed')

    const isAbandoned = await abandonVerantisTransaction(sale.verantisTransaction, { strict: true }).catch(error => {
      console.error('Erro ao abandonar a transação do clube:', error)
      return false
    })
    if (!isAbandoned) return refuse('verantis_abandon_failed')

    // The operator may have gone on meanwhile. Nothing is awaited between this look and the reset.
    const current = assessPendingSale(getState().SceneSale)
    if (current.status !== 'pending' || !isSameSaleIdentity(current.saleIdentity, expectedIdentity)) {
      return refuse('state_changed')
    }
    await dispatch(resetSaleState({ skipSideEffects: true, releaseServiceOrderReservation: true }))
    return { output: { status: 'cleared' } }
  }
}
