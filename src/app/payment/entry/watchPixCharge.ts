import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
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
/** So long a bank may take a code. */
const LIFE_MS = 86_400_000

/** One watch for each charge, however often its dialog is drawn. */
const getWatched = defineSaleMemory(() => new Set<string>())

/** Follows the code on screen until it is paid, or can be paid no more. */
export function watchPixCharge(pollMs = POLL_MS): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentQrCodeId: id, paymentValue } = getState().SceneSale
    const watched = getWatched(getState)
    if (!id || watched.has(id)) return
    watched.add(id)
    noteOpenPixCharge({ id, paymentValue })
    await dispatch(followPixCharge({ id, paymentValue }, pollMs))
  }
}

/** After a start: a code that had left the screen is watched by nobody any more. */
export function closeLeftPixCharges(pollMs = POLL_MS): AppThunk<Promise<void>> {
  return async dispatch => {
    // The code that stands on the sale's screen is watched there again.
    const onScreen = readSavedSale()?.paymentQrCodeId
    const givenUp = readOpenPixCharges().filter(({ id }) => id !== onScreen)
    await Promise.all(givenUp.map(charge => dispatch(followPixCharge(charge, pollMs))))
  }
}

/**
 * Asks the provider, one query at a time, what became of a code. One that has left the screen is cancelled, and the
 * customer's bank refuses it from then on; if it was paid at that very moment, the operator has to settle it.
 */
function followPixCharge(charge: OpenPixCharge, pollMs: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { id } = charge
    // The store may withdraw or change its account meanwhile: the customer pays into this one all the same.
    const account = getState()
    const end = performance.now() + LIFE_MS
    while (isPixChargeOpen(id) && performance.now() < end) {
      await sleep(pollMs)
      const isShown = isOnScreen(getState().SceneSale, id)
      // A failed call says nothing about the payment: the next one asks again.
      if (!isShown) await cancelPixCharge(account, id).catch(() => null)
      const status = await getPixChargeStatus(account, id).catch(() => 'pending')
      if (isShown && status === 'approved') await dispatch(recordPix(account.SceneSale, id))
      if (isShown || status === 'pending' || !isPixChargeOpen(id)) continue
      if (status === 'approved') dispatch(tellUnrecordedPix(charge))
      forgetOpenPixCharge(id)
    }
    forgetOpenPixCharge(id)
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
