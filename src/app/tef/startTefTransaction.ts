/*
 * Makes one card or Pix charge at a time and keeps a stored marker in step with it. The marker is
 * written and flushed before the client is called, then rewritten with the result once the charge
 * is approved. It is discarded when the charge fails, but stays when the outcome is in doubt, so
 * that the charge can still be traced. After a success it stays too, until code outside this path
 * clears it.
 */
import { flushStorage } from '@/core/flushStorage'
import type { AppDispatch, AppState } from '@/core/store'
import { formatMoney, isNumeric } from '@/helper/Function/numbers'
import { isDesktopShell } from '@/helper/Function/platform'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import type { PaymentMethodRecord } from '@/type/database'
import { getTefClient } from './getTefClient'
import { maskCardNumbers } from './maskCardNumbers'
import { type TefCardResult, TefError, UnansweredError, UnconfirmedChargeError } from './TefCardResult'
import { cancelPinPadReading, isTefBusy, runTefOperation } from './tefOperation'
import { discardTefPending, markTefPendingReturned, markTefPendingStarted, type TefPaymentData } from './tefPending'

/** Charges a card or a Pix; without a payment method, the one chosen in the sale. */
export async function startTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  paymentMethod: PaymentMethodRecord | null = null,
  value: number | null = null,
  installments: number | null = null,
): Promise<TefCardResult> {
  // An open PinPad reading counts as a running operation, so it is cancelled here to make room for
  // a later attempt; this call is refused all the same.
  if (isTefBusy()) {
    cancelPinPadReading()
    throw new TefError('Já existe uma transação TEF em andamento.<br>Aguarde a finalização antes de iniciar outra.')
  }
  const { SceneSale: sale } = state
  // Without a selection the index is -1, which finds nothing and leads to the error below.
  const method = paymentMethod ?? sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]
  if (!method) throw new TefError('Selecione a forma de pagamento.')
  // Value and installments come from the same source as the method: a method passed without a
  // value charges 0, not the sale's amount. Installments of null or 0 become 1.
  const payment: TefPaymentData = {
    paymentMethod: method,
    paymentValue: paymentMethod ? (value ?? 0) : sale.paymentValue,
    paymentInstallments: (paymentMethod ? installments : sale.paymentInstallments) || 1,
  }
  // Nothing is awaited between the busy check and this call, which counts up at once, so two quick
  // calls cannot both get through.
  return runTefOperation(() => chargeWithMarker(state, dispatch, payment))
}

/** Notes the charge in a marker on the disk, which outlives a crash between the charge and the stored sale. */
async function chargeWithMarker(
  state: AppState,
  dispatch: AppDispatch,
  payment: TefPaymentData,
): Promise<TefCardResult> {
  const { paymentMethod: method, paymentValue, paymentInstallments } = payment
  const model = method.tefmodel || state.HelperSettings.tef.model || ''
  // Refused before the marker is touched, so that one left by an earlier charge survives.
  if (method.identifybycard && !(model === 'sitef' && isDesktopShell())) {
    throw new TefError('A identificação do cartão pelo PinPad só está disponível no TEF SiTef para Windows.')
  }

  // Also handed to the client, so that an approval can reach the disk before `charge` returns. A
  // second run merely rewrites the marker.
  const onApproved = async (result: TefCardResult) => {
    markTefPendingReturned(completeResult(result, model))
    await flushStorage()
  }
  // The sale's payments tell whether an earlier returned charge was taken; if not, it moves to the
  // unregistered list before its marker is overwritten.
  markTefPendingStarted(model, payment, state.SceneSale.paymentList)
  await flushStorage()
  try {
    const charge = { method, value: paymentValue, installments: paymentInstallments, onApproved }
    // A model without a client yields undefined here, which `checkResult` turns into an error.
    const result = completeResult(
      checkResult(await getTefClient(model)?.charge(state, dispatch, charge), payment),
      model,
    )
    await onApproved(result)
    return result
  } catch (error) {
    // Both doubtful outcomes must leave before the discard below, which would erase the only note
    // of a possible charge.
    if (error instanceof UnconfirmedChargeError) throw reportUnconfirmedCharge(error, paymentValue)
    if (error instanceof UnansweredError) throw reportUnansweredCharge(error, paymentValue)
    discardTefPending()
    throw error
  }
}

function checkResult(result: TefCardResult | undefined, payment: TefPaymentData): TefCardResult {
  const answered = `Resultado: ${maskCardNumbers(JSON.stringify(result ?? null))}`
  if (!result) {
    reportError('high', 'tef', `Não foi possível iniciar uma transação com o modelo de TEF configurado.\n${answered}`)
    throw new TefError('Não é possível iniciar uma transação com o modelo de TEF configurado.')
  }
  // A card charge without an NSU counts as failed; a Pix may come without one.
  if (!result.card_nsu && payment.paymentMethod.type !== 'pix') {
    const asked = `Dados do pagamento: ${JSON.stringify(payment)}`
    reportError('high', 'tef', `Houve uma falha no pagamento. Por favor, tente novamente.\n${answered}\n${asked}`)
    throw new TefError('Houve uma falha no pagamento.<br>Por favor, tente novamente.')
  }
  return result
}

/**
 * An approved charge whose confirmation nobody acknowledged. Its marker stays, and the operator must not simply charge
 * again.
 */
function reportUnconfirmedCharge({ message, result }: UnconfirmedChargeError, value: number): UnconfirmedChargeError {
  const charge = `${formatMoney(value)}, NSU ${result.card_nsu || '-'}`
  reportError('high', 'tef', `Cobrança aprovada sem resposta à confirmação (${charge}): ${message}`)
  return new UnconfirmedChargeError(
    `O cartão foi aprovado (${escapeHtml(charge)}), mas o TEF não respondeu à confirmação.<br>Verifique no menu administrativo do TEF antes de cobrar de novo.`,
    result,
  )
}

/**
 * A charge without any answer. The marker stays "started", as after a power cut: an IntPos client takes back by itself
 * what nobody confirmed to it, and only the operator can see whether it has.
 */
function reportUnansweredCharge({ message }: UnansweredError, value: number): UnansweredError {
  const charge = formatMoney(value)
  reportError('high', 'tef', `Cobrança de ${charge} sem resposta do TEF: ${message}`)
  return new UnansweredError(
    `${message}<br>Confira no menu administrativo do TEF se o cartão foi cobrado (${charge}), antes de cobrar de novo.`,
  )
}

/**
 * The BIN is cut from the number as received, not from the masked one: '650000******1234' gives
 * '650000', while six characters that are not all digits give null. A BIN from the client is kept.
 */
export function completeResult(result: TefCardResult, model: string): TefCardResult {
  const complete = { ...result, tefmodel: result.tefmodel || model }
  const number = result.card_number ?? ''
  if (number) complete.card_number = maskCardNumbers(number)
  if (!result.card_bin && number.length >= 6) {
    const bin = number.slice(0, 6)
    complete.card_bin = isNumeric(bin) ? bin : null
  }
  // A blank acquirer becomes null; an undefined one is left as it is.
  if (result.card_acquirer !== undefined) complete.card_acquirer = result.card_acquirer?.trim() || null
  return complete
}
