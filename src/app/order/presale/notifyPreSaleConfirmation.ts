/*
 * Tells the Portal that the selected presale is confirmed, then clears the sale. Both steps run
 * inside one sale command, so the notice goes out before the state it was read from is reset.
 */
import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { noticePreSaleFailure } from '@/order/portal/preSaleFailures'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'

/** The order is complete: the Portal has its new items printed in the kitchen. */
export function notifyPreSaleConfirmation(): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      const preSale = getState().SceneSale.selectedPreSale
      try {
        const confirm = (idpresale: string) => postPreSaleChange('/presale/notify-confirmation', { idpresale })
        if (preSale) await dispatch(awaitPortal(() => confirm(preSale.idpresale)))
      } catch (error) {
        noticePreSaleFailure('Erro ao notificar confirmação da pré-venda', error)
      }
      // Stands outside the try: after a failed notice the sale is still cleared, as it is when no
      // presale was selected.
      await dispatch(resetSaleState())
    },
    { joinAs: 'notifyPreSaleConfirmation', locks: true },
  )
}
