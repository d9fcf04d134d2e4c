import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { openTefMenu } from '@/tef/cardOperations'
import { clearTefPendingOf } from '@/tef/tefPending'
import type { SalePayment } from '@/type/SalePayment'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { markCharges } from './markCharges'

/**
 * Nobody heard whether a card of the open sale went back, and only the TEF client's own records tell: the operator looks
 * it up. A card that went back pays nothing any more; `goOn` then does what it was reversed for. `reason` is markup.
 */
export function askAboutReversal(payment: SalePayment, reason: string, goOn: () => unknown): AppThunk {
  return (dispatch, getState) => {
    const card = escapeHtml(`${formatMoney(payment.value)}, NSU ${payment.card_nsu}`)
    const noteReversed = () => {
      clearTefPendingOf(payment)
      dispatch(markCharges([payment], 'done'))
      return goOn()
    }
    const lookItUp = async () => {
      await dispatch(openTefMenu())
      dispatch(askAboutReversal(payment, reason, goOn))
    }
    const isGuest = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    dispatch(
      dialogShow({
        title: 'Estorno interrompido',
        text: `${reason}<br>Confira no menu administrativo do TEF se o estorno do cartão (${card}) já foi feito.`,
        buttons: [
          // First, so that Enter does not answer what nobody has looked up.
          ...(isGuest ? [] : [{ text: 'Abrir menu TEF', color: 'primary', onClick: lookItUp } as const]),
          { text: 'Não foi estornado', color: 'success', onClick: () => dispatch(markCharges([payment], null)) },
          { text: 'Cartão já estornado', color: 'warning', onClick: noteReversed },
        ],
      }),
    )
  }
}
