/*
 * Takes payments that were given back to the guest off the presales of the open bill. Each
 * presale's share of the bill is filtered down to payments that did not come from the Portal with
 * it, and those are removed from the list that the Portal holds now. The shortened list is sent
 * and then stored in the local copy together with the stamp from the answer. Each presale has its
 * own error handling, so one failure does not keep the others from being corrected.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getShareOfBill, withoutPayments } from '@/order/rules/preSaleBill'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale } from '@/type/SceneSale'
import { awaitPortal } from './awaitPortal'
import { updateCachedPreSale } from './preSaleCache'
import { fetchPreSaleItems, postPreSaleChange } from './preSaleCalls'
import { describePreSaleFailure, reportPreSaleFailure } from './preSaleFailures'

/** The payments made since the bill was opened went back to the guest: its presales no longer count them as paid. */
export function withdrawPreSalePayments(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of sale.preSaleListForPayment) {
      const undone = getShareOfBill(sale, preSale).payments.filter(payment => !payment.from_presale)
      if (undone.length === 0) continue
      try {
        await dispatch(awaitPortal(() => withdraw(preSale, undone)))
      } catch (error) {
        reportPreSaleFailure('Erro ao retirar pagamentos da pré-venda', error)
        const { theTerm } = getPreSaleWords(getPreSaleTerm(preSale.presaletype, sale.preSaleTerm))
        const name = escapeHtml(`${theTerm} ${preSale.identificator}`)
        const text = `Os pagamentos cancelados podem continuar lançados no Portal. Confira ${name} antes de cobrar.`
        dispatch(dialogShow({ title: 'Atenção', text: `${text}<br>${describePreSaleFailure(error)}` }))
      }
    }
  }
}

async function withdraw(preSale: PreSale, undone: SalePayment[]): Promise<void> {
  const { idpresale, presaletype } = preSale
  const { paymentList } = await fetchPreSaleItems(preSale)
  const payments = withoutPayments(paymentList, undone)
  // The same length means that the Portal holds none of these payments, for instance because their
  // save never arrived. Nothing is sent then.
  if (payments.length === paymentList.length) return
  // No stamp: an item that a waiter added meanwhile is no reason to keep a payment that was given back.
  const stamp = await postPreSaleChange('/presale/update', { idpresale, presaletype, data: { payments } })
  // The copy changes after the Portal has accepted; a failed request leaves it as it was.
  await updateCachedPreSale(idpresale, { ...stamp, paymentList: payments })
}
