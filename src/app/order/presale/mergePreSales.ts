import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { validationError } from '@/helper/Function/errors'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { listPreSales } from '@/order/portal/listPreSales'
import { fetchPreSaleItems, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getUpdateStamp } from '@/order/rules/preSaleBill'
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
      if (source.idpresale === target.idpresale) {
        throw validationError('A comanda de origem e a de destino não podem ser a mesma.')
      }
      const presaletype = source.presaletype || getState().SceneSale.preSaleType
      const hasGate = Boolean(getState().HelperSettings.presale.ticketGateModel)
      const merge = async () => {
        const { update } = hasGate ? { ...source, ...(await markLines({ ...source, presaletype })) } : source
        return postPreSaleChange('/presale/merge', {
          idpresalesource: source.idpresale,
          idpresaletarget: target.idpresale,
          presaletype,
          lastUpdateSource: update || null,
          lastUpdateTarget: target.update || null,
        })
      }
      await dispatch(awaitPortal(merge))
      showFastMessage('Comandas unidas com sucesso!')
      done()
    } catch (error) {
      dispatch(showPreSaleFailure('Erro ao unir comandas', error, 'Não foi possível unir as comandas'))
    }
    // Also after a refusal: the next try needs the newest stamps.
    await dispatch(listPreSales())
  }
}

/** The Portal forgets the source, whose guest is held at the gate until somebody pays: his lines keep its number. */
async function markLines(source: PreSale): Promise<Pick<PreSale, 'update'>> {
  const { idpresale, presaletype, identificator } = source
  const { productList } = await fetchPreSaleItems(source)
  const products = productList.map(line => ({
    ...line,
    presale_identificator: line.presale_identificator || identificator,
  }))
  const request = {
    idpresale,
    presaletype,
    lastUpdate: getUpdateStamp(source),
    data: { products: products.map(withSerializedPizzaSnapshot) },
  }
  return postPreSaleChange('/presale/update', request)
}
