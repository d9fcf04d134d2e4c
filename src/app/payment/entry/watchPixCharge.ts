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
import { cancelPixCharge, getPixChargeStatus } from '@/tef/pix/pixCharge'
import type { SceneSaleState } from '@/type/SceneSale'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_QRCODE_PAYMENT } from '@/type/sale'
import { addPayment } from './addPayment'
import {
  forgetOpenPixCharge,
  isPixChargeOpen,
  noteOpenPixCharge,
  type OpenPixCharge,
  readOpenPixCharges,
} from './openPixCharges'

const POLL_MS = 2_000
const RETRY_MS = 10_000
/** So long a bank may take a code. */
const LIFE_MS = 86_400_000

/** One watch for each charge, however often its dialog is drawn. */
const getWatched = defineSaleMemory(() => new Set<string>())

/**
 * Asks the provider, one query at a time, until the code on screen is paid. One that leaves the screen is cancelled, and
 * the customer's bank refuses it from then on.
 */
export function watchPixCharge(pollMs = POLL_MS, retryMs = RETRY_MS): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const asked = getState().SceneSale
    const { paymentQrCodeId: id, paymentValue } = asked
    const watched = getWatched(getState)
    if (!id || watched.has(id)) return
    watched.add(id)
    noteOpenPixCharge({ id, paymentValue })
    // The store may withdraw or change its account meanwhile: the customer pays into this one all the same.
    const account = getState()
    let isPaid = false
    while (!isPaid && isOnScreen(getState().SceneSale, id)) {
      await sleep(pollMs)
      // A failed query says nothing about the payment: the next one asks again.
      isPaid = (await getPixChargeStatus(account, id).catch(() => null)) === 'approved'
    }
    if (isPaid) await dispatch(recordPix(asked, id))
    await dispatch(closePixCharge({ id, paymentValue }, account, retryMs))
  }
}

const isOnScreen = (sale: SceneSaleState, id: string) =>
  sale.saleStatus === STATUS_WAITING_QRCODE_PAYMENT && sale.paymentQrCodeId === id

function recordPix({ paymentMethodList, ...asked }: SceneSaleState, id: string): AppThunk<Promise<void>> {
  const record: AppThunk<Promise<void>> = async (dispatch, getState) => {
    if (!isOnScreen(getState().SceneSale, id)) return
    const chargedMethod = paymentMethodList[asked.selectedPaymentMethodIndex ?? -1]
    const { paymentValue } = asked
    const method = chargedMethod && { chargedMethod, idpaymentmethod: chargedMethod.idpaymentmethod }
    const isRefused = (await dispatch(addPayment({ pixChargeId: id, paymentValue, ...method }))) === false
    if (isRefused) await dispatch(backToPaymentMethods())
  }
  return runSaleCommand(record, { locks: true })
}

/** Asks until the provider has cancelled the code. One that was paid at that very moment is the operator's to settle. */
function closePixCharge(charge: OpenPixCharge, account: AppState, retryMs: number): AppThunk<Promise<void>> {
  return async dispatch => {
    const { id } = charge
    const end = performance.now() + LIFE_MS
    // A code that the sale has taken is open no more.
    while (isPixChargeOpen(id)) {
      await cancelPixCharge(account, id).catch(error => logFailure('O Pix não foi cancelado no provedor:', error))
      const status = await getPixChargeStatus(account, id).catch(() => 'pending')
      if (status === 'approved') dispatch(tellUnrecordedPix(charge))
      if (status !== 'pending' || performance.now() > end) forgetOpenPixCharge(id)
      else await sleep(retryMs)
    }
  }
}

/** After a start: a code that had left the screen is watched by nobody any more. */
export function closeLeftPixCharges(retryMs = RETRY_MS): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const left = readOpenPixCharges()
    if (left.length === 0) return
    // The code that stands on the sale's screen is watched there again.
    const onScreen = readSavedSale()?.paymentQrCodeId
    const givenUp = left.filter(({ id }) => id !== onScreen)
    await Promise.all(givenUp.map(charge => dispatch(closePixCharge(charge, getState(), retryMs))))
  }
}

function tellUnrecordedPix({ id, paymentValue }: OpenPixCharge): AppThunk {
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
