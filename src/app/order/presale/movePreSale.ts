import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { listPreSales } from '@/order/portal/listPreSales'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import type { PreSale } from '@/type/SceneSale'
import { leavePreSaleMenu } from './preSaleMenu'

/**
 * Gives a presale another number, place or name, as when its guests change tables. What was ordered stays as it is, whatever was
 * added to it meanwhile. Two that become one are joined by `mergePreSales`.
 */
export function movePreSale(
  idpresale: string,
  data: Pick<PreSale, 'identificator' | 'customername' | 'place'>,
): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(awaitPortal(() => postPreSaleChange('/presale/update', { idpresale, data })))
      await dispatch(listPreSales(true))
      await dispatch(leavePreSaleMenu())
    } catch (error) {
      dispatch(dialogShow({ title: 'Erro ao editar pré-venda', text: describePreSaleFailure(error) }))
    }
  }
}
