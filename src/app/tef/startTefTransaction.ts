import type { AppDispatch, AppState } from '@/core/store'
import { isNumeric } from '@/helper/Function/numbers'
import { isDesktopShell } from '@/helper/Function/platform'
import { reportError } from '@/helper/Function/report/reportError'
import type { PaymentMethodRecord } from '@/type/database'
import { getCardClient } from './cardClient'
import { openSiTefCoupon } from './siTefCoupon'
import { type TefCardResult, TefError } from './TefCardResult'
import { isTefBusy, runTefOperation } from './tefOperation'
import { discardTefPending, markTefPendingReturned, markTefPendingStarted, type TefPaymentData } from './tefPending'

/** Charges a card or a Pix; without a payment method, the one chosen in the sale. */
export async function startTefTransaction(
  state: AppState,
  _dispatch: AppDispatch,
  paymentMethod: PaymentMethodRecord | null = null,
  value: number | null = null,
  installments: number | null = null,
): Promise<TefCardResult> {
  if (isTefBusy()) {
    throw new TefError('Já existe uma transação TEF em andamento.<br>Aguarde a finalização antes de iniciar outra.')
  }
  const { SceneSale: sale } = state
  const method = paymentMethod ?? sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]
  if (!method) throw new TefError('Selecione a forma de pagamento.')
  const payment: TefPaymentData = {
    paymentMethod: method,
    paymentValue: paymentMethod ? (value ?? 0) : sale.paymentValue,
    paymentInstallments: (paymentMethod ? installments : sale.paymentInstallments) || 1,
  }
  return runTefOperation(() => chargeWithMarker(state, payment))
}

/** The marker outlives a crash between the charge and the stored sale. */
async function chargeWithMarker({ HelperSettings }: AppState, payment: TefPaymentData): Promise<TefCardResult> {
  const { paymentMethod: method, paymentValue, paymentInstallments } = payment
  const model = method.tefmodel || HelperSettings.tef.model || ''
  if (method.identifybycard && !(model === 'sitef' && isDesktopShell())) {
    throw new TefError('A identificação do cartão pelo PinPad só está disponível no TEF SiTef para Windows.')
  }

  markTefPendingStarted(model, payment)
  try {
    const client = getCardClient(HelperSettings, model)
    if (!client) {
      reportError('high', 'tef', 'Não foi possível iniciar uma transação com o modelo de TEF configurado.')
      throw new TefError('Não é possível iniciar uma transação com o modelo de TEF configurado.')
    }
    const charge = {
      value: paymentValue,
      installments: paymentInstallments,
      type: method.type ?? '',
      coupon: model === 'sitef' ? openSiTefCoupon() : null,
    }
    const result = completeResult(await client.charge(charge), model)
    if (!result.card_nsu && method.type !== 'pix') {
      reportError(
        'high',
        'tef',
        `Houve uma falha no pagamento. Por favor, tente novamente.\nResultado: ${JSON.stringify(result)}`,
      )
      throw new TefError('Houve uma falha no pagamento.<br>Por favor, tente novamente.')
    }
    markTefPendingReturned(result)
    return result
  } catch (error) {
    discardTefPending()
    throw error
  }
}

export function completeResult(result: TefCardResult, model: string): TefCardResult {
  const complete = { ...result, tefmodel: result.tefmodel || model }
  const number = result.card_number ?? ''
  if (!result.card_bin && number.length >= 6) {
    const bin = number.slice(0, 6)
    complete.card_bin = isNumeric(bin) ? bin : null
  }
  if (result.card_acquirer !== undefined) complete.card_acquirer = result.card_acquirer?.trim() || null
  return complete
}
