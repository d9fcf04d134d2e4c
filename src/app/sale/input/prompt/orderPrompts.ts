import { updateValueGetterReducer } from '@/core/valueGetter/valueGetter'
import { withArticle } from '@/helper/Function/text'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { setPreSalePlace } from '@/order/presale/setPreSalePlace'
import { loadServiceOrder } from '@/order/serviceOrder/loadServiceOrder'
import { cancelServiceOrderEntry, parseServiceOrderCode } from '@/order/serviceOrder/serviceOrderEntry'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { CODE_MASK, type PromptTools, type StatusPrompts } from './promptTools'

export const ORDER_PROMPTS = {
  [is.STATUS_WAITING_PRESALE_IDENTIFICATOR]: prompt => {
    const { sale, dispatch, close } = prompt
    return {
      title: `Informe ${withArticle(sale.preSaleTerm)}`,
      mask: CODE_MASK,
      onConfirm: preSaleIdentificator => {
        if (!preSaleIdentificator) return
        // A card that the Portal failed to open is read again, and begins anew.
        dispatch(updateValueGetterReducer({ pristine: true }))
        dispatch(updateSaleReducer({ preSaleIdentificator }))
        dispatch(insertPreSale(true, close))
      },
      onCancel: leavePreSale(prompt, sale.productList.length > 0),
    }
  },
  [is.STATUS_WAITING_PRESALE_PLACE]: prompt => {
    const { sale, dispatch, close } = prompt
    // The presale that is being opened is safe on the Portal, but not what was joined to it or paid here.
    const hasBill = sale.preSaleListForPayment.length > 1 || sale.paymentList.some(payment => !payment.from_presale)
    return {
      title: `Informe ${withArticle(sale.preSalePlaceTerm || 'local')}`,
      mask: CODE_MASK,
      onConfirm: place => place && dispatch(setPreSalePlace(place, close)),
      onCancel: leavePreSale(prompt, hasBill),
    }
  },
  [is.STATUS_WAITING_SERVICE_ORDER_CODE]: ({ closeAnd }) => ({
    title: 'Informe o número da OS',
    mask: CODE_MASK,
    onConfirm: (code: string) => parseServiceOrderCode(code) && closeAnd(() => loadServiceOrder(code))(),
    onCancel: closeAnd(cancelServiceOrderEntry),
  }),
} satisfies StatusPrompts

/** Back to the bill that would be lost. Without one, a shop that sells on comandas only stays with their question. */
function leavePreSale({ settings, dispatch, closeAnd }: PromptTools, hasBill: boolean): () => unknown {
  if (hasBill) return closeAnd(() => updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  return settings.presale.keepOnlyPreSaleWorking
    ? () => dispatch(updateValueGetterReducer({ value: '' }))
    : closeAnd(resetSaleState)
}
