import { useEffect } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

const FINALIZE_MS = 1000

/** Stores the sale that is paid and still stands at its payment: the guest has nothing left to touch. */
export function usePaidSale() {
  const dispatch = useAppDispatch()
  const paid = useAppState(({ SceneSale: sale }) =>
    sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD && sale.totalRemaining <= 0 ? sale.totalReceived : 0,
  )
  useEffect(() => {
    if (paid <= 0) return
    const timer = window.setTimeout(() => dispatch(finalizePaidSale()), FINALIZE_MS)
    return () => window.clearTimeout(timer)
  }, [dispatch, paid])
}

const getFinalization = defineSaleMemory(() => ({ wasTried: false }))

/** After a try of its own has failed, the next is the guest's: the failure would repeat every second. */
function finalizePaidSale(): AppThunk {
  return (dispatch, getState) => {
    const finalization = getFinalization(getState)
    if (isFinalizingSale() || isSaleLocked(getState)) return
    if (finalization.wasTried && getState().SceneSale.finalizeFailed) return
    finalization.wasTried = true
    dispatch(finalizeSale())
  }
}
