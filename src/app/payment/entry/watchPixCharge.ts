import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { logFailure } from '@/helper/Function/report/logFailure'
import { reportError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { readSavedSale } from '@/sale/state/savedSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { cancelPixCharge, getPixChargeStatus } from '@/tef/pix/pixCharge'
import type { SceneSaleState } from '@/type/SceneSale'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_QRCODE_PAYMENT } from '@/type/sale'
import { addPayment } from './addPayment'
import {
  forgetOpenPixCharge,
  isPixChargeOpen,
  noteOpenPixCharge,
  type OpenPixCharge,
  readOpenPixCharges,
} from './openPixCharges'
import { selectPaymentMethod } from './selectPaymentMethod'

const POLL_MS = 2000
/** A customer who has the code in his bank's app can pay it after the operator has gone back. */
const LATE_MS = 120_000
/** So long the provider is asked at the usual pace to cancel a code that nobody may pay any more. */
const CLOSING_MS = 30_000
/** From then on it is tried less often, for as long as a bank may still take the code. */
const TIMES_SLOWER = 15
const LIFE_MS = 86_400_000
const NOTICE_MS = 8000

/** One watch for each charge, however often its dialog is drawn. */
const getWatched = defineSaleMemory(() => new Set<string>())

const isOnScreen = (sale: SceneSaleState, id: string) =>
  sale.saleStatus === STATUS_WAITING_QRCODE_PAYMENT && sale.paymentQrCodeId === id

/** Opened after the customer's bank had taken the first one. */
const isOtherCodeOnScreen = (sale: SceneSaleState, id: string) =>
  sale.saleStatus === STATUS_WAITING_QRCODE_PAYMENT && sale.paymentQrCodeId !== null && sale.paymentQrCodeId !== id

const canTakePix = (sale: SceneSaleState, id: string) =>
  sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD || isOnScreen(sale, id) || isOtherCodeOnScreen(sale, id)

/** Nothing is left to pay: a customer who now paid this code, too, would pay twice. */
const isPaidWithout = (sale: SceneSaleState, id: string) =>
  Boolean(sale.idDocument) || (sale.paymentList.length > 0 && sale.totalRemaining <= 0 && !isOnScreen(sale, id))

/**
 * Asks the provider, one query at a time, until the Pix is paid. One that the sale does not want any more, or that left the
 * screen some time ago, is cancelled at the provider; if it is paid at that very moment, the next query tells.
 */
export function watchPixCharge(pollMs = POLL_MS): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const asked = getState().SceneSale
    const id = asked.paymentQrCodeId
    const watched = getWatched(getState)
    if (!id || watched.has(id)) return
    watched.add(id)
    noteOpenPixCharge({ id, paymentValue: asked.paymentValue })
    // The store may withdraw or change its account meanwhile: the customer pays into this one all the same.
    const account = getState()
    const isSameSale = watchSale(getState)
    let until = 0
    do {
      if (isOnScreen(getState().SceneSale, id)) until = performance.now() + LATE_MS
      await pauseSince(until, pollMs)
      // A failed query says nothing about the payment: the next one asks again.
      const status = await getPixChargeStatus(account, id).catch(() => null)
      if (status === 'cancelled') {
        forgetOpenPixCharge(id)
        break
      }
      if (status !== 'approved') {
        const isWanted = performance.now() < until && isSameSale() && !isPaidWithout(getState().SceneSale, id)
        if (!isWanted) await closePixCharge(account, id)
        continue
      }
      await dispatch(waitForMethods(asked, id, isSameSale, pollMs))
      const record = runSaleCommand(recordPix(asked, id), { locks: true })
      if (!isSameSale() || !(await dispatch(record))) dispatch(tellUnrecordedPix(asked, id))
      forgetOpenPixCharge(id)
      return
    } while (performance.now() < until + LIFE_MS && isPixChargeOpen(id))
    watched.delete(id)
  }
}

/** Until the next question about a code that could have been cancelled since this time. */
function pauseSince(time: number, pollMs: number): Promise<void> {
  return sleep(performance.now() < time + CLOSING_MS ? pollMs : pollMs * TIMES_SLOWER)
}

/** After a start: a code that the operator had gone back from is watched by nobody any more. */
export function closeLeftPixCharges(pollMs = POLL_MS): AppThunk<Promise<void>> {
  return async dispatch => {
    const left = readOpenPixCharges()
    if (left.length === 0) return
    // The code that stands on the sale's screen is watched there again.
    const onScreen = readSavedSale()?.paymentQrCodeId
    const givenUp = left.filter(({ id }) => id !== onScreen)
    await Promise.all(givenUp.map(charge => dispatch(closeLeftPixCharge(charge, pollMs))))
  }
}

function closeLeftPixCharge({ id, paymentValue }: OpenPixCharge, pollMs: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const start = performance.now()
    while (performance.now() < start + LIFE_MS && isPixChargeOpen(id)) {
      const status = await getPixChargeStatus(getState(), id).catch(() => 'pending')
      if (status === 'approved') dispatch(tellUnrecordedPix({ paymentValue }, id))
      if (status !== 'pending') return forgetOpenPixCharge(id)
      await closePixCharge(getState(), id)
      await pauseSince(start, pollMs)
    }
  }
}

/** The watch goes on in any case, and tries again. */
async function closePixCharge(state: AppState, id: string): Promise<void> {
  await cancelPixCharge(state, id).catch(error => logFailure('O Pix não foi cancelado no provedor:', error))
}

/** The operator may be adding an item, or typing another method's amount: the sale takes the Pix once that is over. */
function waitForMethods(
  { paymentValue }: SceneSaleState,
  id: string,
  isSameSale: () => boolean,
  pollMs: number,
): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const isElsewhere = () => {
      const sale = getState().SceneSale
      return isSameSale() && !sale.idDocument && !canTakePix(sale, id)
    }
    if (!isElsewhere()) return
    const pix = escapeHtml(formatMoney(paymentValue))
    showFastMessage(`O Pix de ${pix} foi pago. Ele entra na venda na escolha da forma de pagamento.`, 'info', NOTICE_MS)
    while (isElsewhere()) await sleep(pollMs)
  }
}

/** Also when the operator has gone back to the methods: the money is there. */
function recordPix(asked: SceneSaleState, id: string): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { paymentQrCodeId: other } = getState().SceneSale
    if (other && isOtherCodeOnScreen(getState().SceneSale, id)) {
      await dispatch(backToPaymentMethods())
      // It was to be paid in place of this one.
      void closePixCharge(getState(), other)
    }
    const sale = getState().SceneSale
    const hasGoneBack = sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD
    const method = asked.paymentMethodList[asked.selectedPaymentMethodIndex ?? -1]
    if (!method || !(hasGoneBack || isOnScreen(sale, id))) return false
    // The customer paid what was due with the method's discount or surcharge; going back took that off the sale.
    const index = sale.paymentMethodList.findIndex(({ idpaymentmethod }) => idpaymentmethod === method.idpaymentmethod)
    const hadTerms = asked.paymentMethodAdjustment !== null || asked.paymentMethodPromotions.length > 0
    const comesAgain = hasGoneBack && hadTerms && sale.totalRemaining > 0 && index >= 0
    if (comesAgain) {
      await dispatch(selectPaymentMethod(index))
      // Nobody chose it: neither its promotions nor its amount are for the operator to confirm while the sale is stored.
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    }
    // Until it is in the sale its code stays on the screen: after a power cut it is asked about again.
    const isTaken =
      (await dispatch(
        addPayment({
          pixChargeId: id,
          idpaymentmethod: method.idpaymentmethod,
          chargedMethod: method,
          paymentValue: asked.paymentValue,
        }),
      )) !== false
    if (!isTaken) dispatch(updateSaleReducer({ paymentQrCodeContent: null, paymentQrCodeId: null }))
    if (comesAgain && !isTaken) await dispatch(backToPaymentMethods())
    return isTaken
  }
}

function tellUnrecordedPix({ paymentValue }: Pick<SceneSaleState, 'paymentValue'>, id: string): AppThunk {
  return (dispatch, getState) => {
    const pix = `${formatMoney(paymentValue)} (pagamento ${id})`
    reportError('high', 'tef', `Pix aprovado e não lançado na venda: ${pix}`)
    // At the self-checkout the customer reads it himself.
    const isSelfCheckout = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    const [who, advice] = isSelfCheckout
      ? ['Você', 'Chame um atendente antes de pagar de novo.']
      : ['O cliente', 'Confira na conta da loja antes de cobrar de novo.']
    dispatch(
      dialogShow({
        title: 'Pix pago e não lançado',
        text: `${who} pagou um Pix de ${escapeHtml(pix)} que não entrou na venda.<br>${advice}`,
      }),
    )
  }
}
