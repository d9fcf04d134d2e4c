import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { capitalize, escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { listPreSales } from '@/order/portal/listPreSales'
import { fetchAllPreSales, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DEFAULT } from '@/type/sale'
import { leavePreSaleMenu } from './preSaleMenu'

/**
 * Gives a presale another number, place or name, as when its guests change tables. What was ordered stays as it is, whatever was
 * added to it meanwhile. Two that become one are joined by `mergePreSales`.
 */
export function movePreSale(
  idpresale: string,
  data: Pick<PreSale, 'identificator' | 'customername' | 'place'>,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isOther = (preSale: PreSale) =>
      preSale.idpresale !== idpresale && preSale.identificator === data.identificator
    const known = getState().SceneSale.preSaleList.find(preSale => preSale.idpresale === idpresale)
    const edit = async () => {
      // The pad may list neither the closed ones nor those of other devices.
      const isMoved = known?.identificator !== data.identificator
      if (isMoved && (await fetchAllPreSales(PRESALETYPE_DEFAULT)).some(isOther)) return false
      await postPreSaleChange('/presale/update', { idpresale, data })
      return true
    }
    try {
      if (!(await dispatch(awaitPortal(edit)))) return dispatch(refuseTakenNumber(data.identificator))
      await dispatch(listPreSales(true))
      await dispatch(leavePreSaleMenu())
    } catch (error) {
      dispatch(dialogShow({ title: 'Erro ao editar pré-venda', text: describePreSaleFailure(error) }))
    }
  }
}

/** Of two with one number the cashier would open either one, and its guests pay for the other's. */
function refuseTakenNumber(identificator: PreSale['identificator']): AppThunk {
  return (dispatch, getState) => {
    const { theTerm } = getPreSaleWords(getState().HelperSettings.presale.term)
    const text = `${capitalize(theTerm)} ${identificator} já está em uso. O caixa pode cobrar tudo junto.`
    dispatch(dialogShow({ title: 'Número em uso', text: escapeHtml(text) }))
  }
}
