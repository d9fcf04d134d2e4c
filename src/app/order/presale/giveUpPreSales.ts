/*
 * Walks through the presales of the open bill and has the Portal take back this sale's share of
 * each. The sale is read once, before the first wait, so the loop keeps to that state even if the
 * store changes meanwhile. The presales are handled one after another.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { describePreSaleFailure, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { takeOutOfPreSale } from '@/order/portal/takeOutOfPreSale'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getShareOfBill } from '@/order/rules/preSaleBill'
import { getPreSaleTerm } from '@/sale/state/inputLine'

/** The open sale is given up: what it saved in its presales is taken out of them, with the payments that went back. */
export function giveUpPreSales(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of sale.preSaleListForPayment) {
      const { lines, payments } = getShareOfBill(sale, preSale)
      // Payments that were read with the presale stay there; only those taken in this sale go
      // back.
      const returned = payments.filter(payment => !payment.from_presale)
      // What guests have ordered on their table's tablet stays there.
      if (!preSale.asRead) continue
      // A save changes the stamp: read under 'a' and now 'b' means saved. With equal stamps and no
      // payment to return, the Portal isn't called.
      const isSaved = preSale.update !== preSale.asRead.update
      if (!isSaved && returned.length === 0) continue
      // Caught inside the loop, so one failing presale doesn't keep the others from being undone.
      try {
        const takeOut = () => takeOutOfPreSale(preSale, { lines, payments: returned, isGivenUp: true })
        await dispatch(awaitPortal(takeOut))
      } catch (error) {
        reportPreSaleFailure('Erro ao desfazer alterações da pré-venda', error)
        const { theTerm } = getPreSaleWords(getPreSaleTerm(preSale.presaletype, sale.preSaleTerm))
        const name = escapeHtml(`${theTerm} ${preSale.identificator}`)
        const text = `O que foi cancelado pode continuar lançado no Portal. Confira ${name} antes de cobrar.`
        dispatch(dialogShow({ title: 'Atenção', text: `${text}<br>${describePreSaleFailure(error)}` }))
      }
    }
  }
}
