/** Takes a payment of bills to the Portal and into the cashier, once, however often it is tried. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { printSlip } from '@/device/printout/printSlip'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { undoCharge } from '@/payment/entry/undoCharge'
import { fetchCustomerBills, settleCustomerBills } from '@/payment/portal/receivables'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { leaveSaleCommand, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { toCents } from '@/sale/totals/splitCents'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { printTefReceipts } from '@/tef/printTefReceipts'
import { STATUS_CUSTOMER_PAYING_BILL } from '@/type/sale'
import {
  type BillPayment,
  bookBillPayment,
  findOpenBillPayment,
  forgetBillPayment,
  keepBillPayment,
} from './billPayment'
import { loadCustomerReceivables } from './customerBills'

const VEIL = 'Confirmando pagamento...'

/** Goes on from the step that the open payment has reached. */
export function settleBillPayment(): AppThunk<Promise<void>> {
  return workOnOpenPayment(async payment => {
    // A first try is still unsettled and goes straight to send. After a lost answer the outcome is
    // unknown, and the debt is read before anything is sent. A payment that was settled but not
    // booked skips the Portal and is only booked.
    const checked = await checkOutcome(payment)
    return checked.outcome === 'settled' ? checked : send(checked)
  })
}

/** After a restart, and before the next payment: finds out what became of one that was interrupted. Sends nothing. */
export function resumeBillPayment(): AppThunk<Promise<void>> {
  return workOnOpenPayment(async payment => {
    // The mark is stored before the check, with the outcome unchanged. If the check fails, a later
    // retry reads the record again and still ends with the dialog for a resumed payment.
    const checked = await checkOutcome(await noteOutcome({ ...payment, isResumed: true }, payment.outcome))
    if (checked.outcome === 'settled') return checked
    // The error leads to offerAnotherTry, so the operator decides whether the payment is sent or
    // given up.
    throw new Error(`O recebimento de ${describe(payment)} foi interrompido e não consta no Portal.`)
  })
}

/** `settle` answers the payment once the Portal has it, or throws. */
function workOnOpenPayment(settle: (payment: BillPayment) => Promise<BillPayment>): AppThunk<Promise<void>> {
  const work: AppThunk<Promise<void>> = async (dispatch, getState) => {
    // Read from the database on each run, so a retry starts from the last outcome noted. Once the
    // payment is booked the record is gone, and a further call does nothing.
    const payment = await findOpenBillPayment()
    if (!payment) return
    let settled: BillPayment
    try {
      settled = await dispatch(underVeil(VEIL, () => settle(payment)))
      // When the booking fails, the record stays behind as settled and the next try repeats only
      // this step. Income and deletion share one transaction, so the income is not booked twice.
      await bookBillPayment(getState(), settled)
    } catch (error) {
      return dispatch(offerAnotherTry(error))
    }
    // Kept outside the try: the payment is booked by now, and a failure in here must not offer to
    // confirm it again.
    await dispatch(finish(settled))
  }
  return runSaleCommand(work, { joinAs: 'settleBillPayment', locks: true })
}

/**
 * Plain text with the customer's name in it; whoever puts it into a dialog escapes it.
 */
const describe = ({ amount, bills }: BillPayment) => `${formatMoney(amount)} de ${bills.customername}`

async function noteOutcome(payment: BillPayment, outcome: BillPayment['outcome']): Promise<BillPayment> {
  // Stored first and returned afterwards, so no step goes on with an outcome that the database
  // lacks.
  await keepBillPayment({ ...payment, outcome })
  return { ...payment, outcome }
}

/** An answer that was lost shows in the customer's debt: it is lower by the amount. */
async function checkOutcome(payment: BillPayment): Promise<BillPayment> {
  if (payment.outcome !== 'unknown') return payment
  // For a customer without CPF/CNPJ this field holds the code he was found by, filled in by
  // loadCustomerReceivables.
  const { totalpending } = await fetchCustomerBills(payment.bills.customercpfcnpj)
  // Compared in whole cents to avoid rounding errors. With 50,00 paid on 120,00, a debt of 70,00
  // gives 12000 - 7000 = 5000 and counts as settled; a debt still at 120,00 gives 0 and counts as
  // unsettled.
  const fall = toCents(payment.bills.totalpending) - toCents(totalpending)
  // The debt just read becomes the base for the next comparison. If it has grown to 130,00
  // meanwhile, a later lost answer must show as a fall from 130,00 to 80,00.
  const bills = { ...payment.bills, totalpending }
  return noteOutcome({ ...payment, bills }, fall >= toCents(payment.amount) ? 'settled' : 'unsettled')
}

async function send(payment: BillPayment): Promise<BillPayment> {
  const { bills, method, amount, tef } = payment
  // Written before the request leaves: a power cut while waiting then leaves a record that makes
  // the next try ask first.
  await noteOutcome(payment, 'unknown')
  const request = { idcustomer: bills.idcustomer, paymentMethod: method, paymentValue: amount, tef }
  // A status below 500, such as 422, is a refusal and makes the payment unsettled again. Without a
  // status 500 is assumed, and the outcome stays unknown. The error goes on to the caller in both
  // cases.
  const settledValue = await settleCustomerBills(request).catch(async error => {
    // A server's error, like silence, may come after the settlement.
    if ((getHttpStatus(error) ?? 500) < 500) await noteOutcome(payment, 'unsettled')
    throw error
  })
  // An answer that carries no value counts as settled. Only a value that comes to zero cents or
  // less means that nothing was paid.
  if (settledValue === null || toCents(settledValue) > 0) return noteOutcome(payment, 'settled')
  await noteOutcome(payment, 'unsettled')
  throw new Error('Nenhuma parcela em aberto foi localizada. O recebimento não foi efetivado.')
}

function offerAnotherTry(error: unknown): AppThunk {
  return dispatch => {
    // Neither button carries the payment along: both commands read the kept record again when they
    // run.
    const giveUp = () => dispatch(runSaleCommand(giveUpPayment, { locks: true }))
    const tryAgain = () => dispatch(settleBillPayment())
    dispatch(
      dialogShow({
        title: 'Falha na confirmação',
        text: escapeHtml(describePortalFailure(error)),
        buttons: [
          { text: 'Cancelar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: giveUp },
          { text: 'Tentar novamente', color: 'success', icon: 'check', hotkey: 'enter', onClick: tryAgain },
        ],
      }),
    )
  }
}

/** Only a payment that the Portal is known not to have is given up, and its card charge with it. */
const giveUpPayment: AppThunk<Promise<void>> = async (dispatch, getState) => {
  const open = await findOpenBillPayment()
  if (!open) return
  // Only an unknown outcome makes checkOutcome ask the Portal, so a failed check falls back to a
  // record that is still unknown and ends in the pending notice below.
  const payment = await dispatch(underVeil(VEIL, () => checkOutcome(open))).catch(() => open)
  // The Portal has the payment after all, so cancelling turns into booking and finishing it.
  if (payment.outcome === 'settled') return dispatch(workOnOpenPayment(async () => payment))
  if (payment.outcome === 'unknown') {
    const text = `Não foi possível saber se o Portal registrou o recebimento de ${escapeHtml(describe(payment))}.<br>Não receba de novo: o caixa confere antes do próximo recebimento.`
    return dispatch(dialogShow({ title: 'Recebimento pendente', text }))
  }
  // The record holds the card data needed to undo the charge, so it is deleted only after the
  // attempt. A charge that could not be undone is reported and shown, but does not keep the record
  // alive.
  await dispatch(giveChargeBack(payment))
  await forgetBillPayment()
  if (getState().SceneSale.saleStatus === STATUS_CUSTOMER_PAYING_BILL) await dispatch(loadCustomerReceivables())
}

function giveChargeBack({ method, tef, amount, change }: BillPayment): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!tef) return
    // The amount is kept without the change, so both are added to get what was received: 50,00
    // with 5,00 change gives 55,00.
    const undone = await dispatch(undoCharge(method, tef, amount + change, 'ao desistir de um recebimento'))
    if (undone.outcome === 'reversed') return showFastMessage('A cobrança no cartão foi desfeita.')
    const nsu = tef.card_nsu || '-'
    const finding = `Recebimento não efetivado, e a cobrança não foi desfeita. NSU: ${nsu}`
    reportError('high', 'tef', `${finding}\n${undone.message}`)
    const text =
      undone.outcome === 'refused'
        ? 'O cartão foi cobrado, mas o recebimento não foi efetivado.<br>Estorne no menu administrativo do TEF.'
        : `O recebimento não foi efetivado, e não se sabe se a cobrança no cartão foi desfeita.<br>${undone.message}<br>Verifique no menu administrativo do TEF.`
    dispatch(dialogShow({ title: 'Não foi possível desfazer o pagamento', text }))
  }
}

function finish(payment: BillPayment): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saleStatus, customerBillPaymentData: shown } = getState().SceneSale
    // An interrupted payment may end while another customer's sale or bills are on screen: those stay, and stay unpaid.
    const isPayerShown = saleStatus === STATUS_CUSTOMER_PAYING_BILL && shown.idcustomer === payment.bills.idcustomer
    if (isPayerShown) await dispatch(resetSaleState())
    dispatch(leaveSaleCommand())
    // The operator may not know of a resumed payment, so a dialog names its amount and customer
    // instead of a passing message.
    if (payment.isResumed) {
      const text = `O recebimento de ${escapeHtml(describe(payment))}, que estava pendente, foi concluído.`
      dispatch(dialogShow({ title: 'Recebimento anterior', text }))
    } else {
      showFastMessage('Pagamento efetuado com sucesso!')
    }
    if (payment.change > 0) dispatch(showChange(payment.change))
    // printReceipt handles its own printing failure, so the card receipts still get their turn.
    await dispatch(printReceipt(payment))
    await printTefReceipts(getState(), dispatch, payment.tef ?? undefined, true)
  }
}

const showChange = (change: number) =>
  dialogShow({
    title: 'Troco',
    text: `<h1 class="text-center paymentChangeValue"><small>R$</small> ${formatNumber(change)}</h1>`,
    buttons: [{ text: 'Confirmar', color: 'success', icon: 'check', hotkey: 'enter' }],
  })

function printReceipt(payment: BillPayment): AppThunk<Promise<void>> {
  return async dispatch => {
    const { bills, method, amount } = payment
    try {
      await dispatch(
        printSlip('COMPROVANTE DE PAGAMENTO', builder => [
          builder.line(),
          builder.text(`Cliente: ${bills.customername}`),
          builder.text(`CPF/CNPJ: ${bills.customercpfcnpj}`),
          builder.text(`Forma de pagamento: ${method.name}`),
          builder.text(`Total pago: ${formatMoney(amount)}`, true),
          builder.feed(3),
        ]),
      )
    } catch (error) {
      // Holds on to the payment in memory, as its record is already deleted. Only the slip is
      // printed again; Portal and cashier are not touched.
      const printAgain = () => dispatch(printReceipt(payment))
      dispatch(
        dialogShow({
          title: 'Comprovante não impresso',
          text: `O pagamento foi efetuado, mas o comprovante não foi impresso.<br>${escapeHtml(getErrorMessage(error))}`,
          buttons: [
            { text: 'Fechar', color: 'danger', icon: 'undo', hotkey: 'escape' },
            { text: 'Imprimir novamente', color: 'success', icon: 'print', hotkey: 'enter', onClick: printAgain },
          ],
        }),
      )
    }
  }
}
