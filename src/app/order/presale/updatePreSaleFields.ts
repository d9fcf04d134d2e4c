/*
 * Sends changed fields of a presale to the portal, then copies them with the new stamp into the
 * presale known here. The write runs as a sale command and answers whether the caller's callback
 * may follow.
 */
import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { listPreSales } from '@/order/portal/listPreSales'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { noticePreSaleFailure } from '@/order/portal/preSaleFailures'
import { getUpdateStamp } from '@/order/rules/preSaleBill'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { PreSaleRecord } from '@/type/database'

/** Changes some fields of the selected presale, and leaves its lines alone. */
export function updatePreSaleFields(
  idpresale: string,
  data: Partial<PreSaleRecord>,
  done: () => unknown = () => {},
): AppThunk<Promise<void>> {
  const write: AppThunk<Promise<boolean>> = async (dispatch, getState) => {
    const selected = getState().SceneSale.selectedPreSale
    // Type and stamp are those of the selected presale, not looked up by idpresale, so the id
    // passed in has to be that presale's.
    const request = {
      idpresale,
      presaletype: selected?.presaletype,
      lastUpdate: selected && getUpdateStamp(selected),
      data,
    }
    try {
      const stamp = await dispatch(awaitPortal(() => postPreSaleChange('/presale/update', request)))
      await dispatch(changeKnownPreSale(idpresale, { ...data, ...stamp }))
      return !dispatch(isSaleOver())
    } catch (error) {
      noticePreSaleFailure('Erro ao atualizar pré-venda', error)
      return false
    }
  }
  return async dispatch => {
    if (await dispatch(runSaleCommand(write))) await done()
    // Runs after a failed write too, and is not awaited, so callers get control back before the
    // list is fresh.
    void dispatch(listPreSales())
  }
}
