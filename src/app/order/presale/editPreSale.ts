/*
 * Sends a presale's new details to the Portal, reads the list again and then leaves the menu,
 * strictly in that order. When a step fails, the later ones are skipped and a dialog tells why.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { listPreSales } from '@/order/portal/listPreSales'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import type { PreSale } from '@/type/SceneSale'
import { leavePreSaleMenu } from './preSaleMenu'

/** Changes number, place and name of a presale, whatever was added to it meanwhile. */
export function editPreSale(
  idpresale: string,
  data: Pick<PreSale, 'identificator' | 'customername' | 'place'>,
): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      // Unlike the request of `mergePreSales`, this one carries no `update` stamp, only the id and
      // the changed details.
      await dispatch(awaitPortal(() => postPreSaleChange('/presale/update', { idpresale, data })))
      await dispatch(listPreSales(true))
      await dispatch(leavePreSaleMenu())
    } catch (error) {
      dispatch(dialogShow({ title: 'Erro ao editar pré-venda', text: describePreSaleFailure(error) }))
    }
  }
}
