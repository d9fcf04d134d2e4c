/*
 * Shows the near promotions stored in the sale as one dialog, whose answer decides where the sale
 * goes. Yes puts it back to waiting for a product; no starts the way to payment again from its
 * first check. That new run doesn't announce the same promotions, as their ids were recorded along
 * with the list.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { describeMissingItems } from '@/payment/promotion/describeMissingItems'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { NearPromotion } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { goToPayment } from './goToPayment'

const describe = ({ items, missingValue, name, benefit }: NearPromotion) => {
  // The dialog text carries markup, so each inserted value is escaped: a name with "<" or "&"
  // shows as written.
  const missing = escapeHtml(describeMissingItems(items, missingValue))
  return `${missing} para ativar <b>${escapeHtml(name)}</b>${benefit ? ` — ${escapeHtml(benefit)}` : ''}`
}

export function showPromotionMissingAlert(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const backToItems = () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const promotions = getState().SceneSale.promotionMissingAlertList.map(describe)
    dispatch(
      dialogShow({
        title: 'Falta pouco para ativar uma promoção',
        belongsToSale: true,
        text: [...promotions, '<b>Deseja voltar para a venda e incluir o produto?</b>'].join('<br><br>'),
        buttons: [
          { text: 'Sim', color: 'success', icon: 'check', hotkey: 'enter', onClick: backToItems },
          { text: 'Não', color: 'danger', icon: 'times', hotkey: 'escape', onClick: () => dispatch(goToPayment()) },
        ],
      }),
    )
  }
}
