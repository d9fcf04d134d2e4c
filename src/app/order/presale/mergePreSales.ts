/*
 * Checks the two chosen presales, sends the merge to the Portal, and on success shows a notice,
 * reads the list again and calls `done`. Failures of the checks and of the calls meet in one
 * catch, which shows them in a dialog, and `done` is then not called.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { validationError } from '@/helper/Function/errors'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { listPreSales } from '@/order/portal/listPreSales'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { showPreSaleFailure } from '@/order/portal/preSaleFailures'
import type { PreSale } from '@/type/SceneSale'

/** Has the Portal move everything of the source into the target, and remove the source. */
export function mergePreSales(
  source: PreSale | null,
  target: PreSale | null,
  done: () => unknown = () => {},
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      if (!source || !target) throw validationError('Selecione a comanda de origem e a de destino para unir.')
      // Compared by id, as two separate objects may stand for the same presale.
      if (source.idpresale === target.idpresale) {
        throw validationError('A comanda de origem e a de destino não podem ser a mesma.')
      }
      // A source without a type takes the one of the current sale.
      const presaletype = source.presaletype || getState().SceneSale.preSaleType
      // Both stamps go along, an empty one as null, so the request names the version of each
      // presale that was on screen.
      const request = {
        idpresalesource: source.idpresale,
        idpresaletarget: target.idpresale,
        presaletype,
        lastUpdateSource: source.update || null,
        lastUpdateTarget: target.update || null,
      }
      await dispatch(awaitPortal(() => postPreSaleChange('/presale/merge', request)))
      showFastMessage('Comandas unidas com sucesso!')
      await dispatch(listPreSales())
      done()
    } catch (error) {
      dispatch(showPreSaleFailure('Erro ao unir comandas', error, 'Não foi possível unir as comandas'))
    }
  }
}
