/** What a cashier hears when a comanda that he was paid for was charged elsewhere as well: two guests, two checkouts. */

import { showNotice } from '@/core/dialog/showNotice'
import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale } from '@/type/SceneSale'

type Named = Pick<PreSale, 'presaletype' | 'identificator'>

/** "a comanda 12" */
export function nameComanda({ presaletype, identificator }: Named): AppThunk<string> {
  return (_dispatch, getState) => {
    const { theTerm } = getPreSaleWords(getPreSaleTerm(presaletype, getState().SceneSale.preSaleTerm))
    return `${theTerm} ${identificator}`
  }
}

const warn = (text: string) => showNotice({ title: 'Atenção', text: escapeHtml(text) })

/** Another checkout billed it too, or a waiter moved its items to another one. */
export function warnOfSecondCharge(preSale: Named): AppThunk<Promise<void>> {
  return dispatch => {
    const name = dispatch(nameComanda(preSale))
    const text = `Outro dispositivo encerrou ou uniu ${name} durante o pagamento neste caixa. Confira se os itens não foram cobrados duas vezes.`
    return dispatch(warn(text))
  }
}

/** Another checkout took money for it, too. */
export function warnOfSecondPayment(preSale: Named, payments: readonly SalePayment[]): AppThunk<Promise<void>> {
  return dispatch => {
    const amount = formatMoney(sumBy(payments, ({ value }) => value))
    const text = `Outro caixa recebeu ${amount} d${dispatch(nameComanda(preSale))} durante o pagamento neste caixa, que já era do valor todo. Devolva esse valor ao cliente no caixa que o recebeu.`
    return dispatch(warn(text))
  }
}
