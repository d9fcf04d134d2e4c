/** The calls to the provider that keeps the store's Pix account; all go through the relay. */

import axios from 'axios'
import * as v from 'valibot'
import { startRecord } from '@/core/shell'
import type { AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { corsRelayUrl } from '@/helper/Function/lookup/corsRelayUrl'
import { parseNumber } from '@/helper/Function/numbers'

/**
 * `id` is text even where the provider answers with a number, so it can go straight into the
 * status and cancel calls.
 */
export interface PixCharge {
  id: string
  /** The QR code as Base64 PNG data. */
  qrcode: string
  /** The code that the customer copies and pastes. */
  qrcode_address: string
}

type Settings = Pick<AppState, 'HelperSettings'>

const TIMEOUT_MS = 10_000

/**
 * An empty QR image fails this check, whereas a missing copy-and-paste code is accepted.
 */
const CreatedPayment = v.object({
  id: v.union([v.string(), v.number()]),
  point_of_interaction: v.object({
    transaction_data: v.object({
      qr_code_base64: v.pipe(v.string(), v.nonEmpty()),
      qr_code: v.nullish(v.string(), ''),
    }),
  }),
})
const PaymentStatus = v.object({ status: v.string() })
const Refusal = v.object({ message: v.optional(v.string()), code: v.optional(v.unknown()) })

/**
 * Creates a new charge on each call. A timeout does not tell whether the provider created one, so
 * calling again may leave two.
 */
export async function createPixCharge(state: Settings, value: number | string): Promise<PixCharge> {
  // Tested first, so that a store without a token gets this hint and no request is sent.
  if (!state.HelperSettings.mercadopago.accessToken) {
    throw new Error(
      'Token de acesso do Mercado Pago não cadastrado para esta loja (Portal > Lojas > Dados do Mercado Pago).',
    )
  }
  const payment = {
    transaction_amount: parseNumber(value),
    payment_method_id: 'pix',
    payer: { email: startRecord.pixPayerEmail },
  }
  // The error is replaced and not passed on, because the original holds the request with its
  // token.
  const answer = await askProvider(state, 'v1/payments', 'POST', payment).catch(error => {
    throw new Error(describeChargeFailure(error))
  })
  if (!v.is(CreatedPayment, answer)) throw new Error('QR-Code não encontrado na resposta vinda do MercadoPago.')
  const { qr_code_base64, qr_code } = answer.point_of_interaction.transaction_data
  // v.is only tests the answer and does not fill in the schema's default, so a missing code still
  // has to become '' here.
  return { id: String(answer.id), qrcode: qr_code_base64, qrcode_address: qr_code ?? '' }
}

/** "approved" means paid. */
export async function getPixChargeStatus(state: Settings, id: string): Promise<string> {
  // Returns the provider's status word as it came; a refusal or a failed connection throws instead
  // of giving a status.
  const answer = await askProvider(state, `v1/payments/${encodeURIComponent(id)}`).catch(error => {
    throw new Error(readRefusal(error).message)
  })
  if (!v.is(PaymentStatus, answer)) throw new Error('O Mercado Pago não informou a situação do pagamento.')
  return answer.status
}

/** From now on nobody can pay the charge. Fails when it is paid already. */
export async function cancelPixCharge(state: Settings, id: string): Promise<void> {
  const path = `v1/payments/${encodeURIComponent(id)}`
  // Only a rejected request counts as failure; the body of a successful answer is not looked at.
  await askProvider(state, path, 'PUT', { status: 'cancelled' }).catch(error => {
    throw new Error(readRefusal(error).message)
  })
}

/** The errors of this call hold the request, and with it the store's token: only their texts may leave this file. */
async function askProvider(
  { HelperSettings }: Settings,
  path: string,
  method: 'GET' | 'POST' | 'PUT' = 'GET',
  data?: object,
): Promise<unknown> {
  // The shared path of creating, reading and cancelling. Axios rejects on an error status and
  // after the time limit, so each caller catches and rewrites the error. The random idempotency
  // key differs on each call, which makes the provider treat every call as a new request.
  const response = await axios.request({
    method,
    url: corsRelayUrl(`${startRecord.pixProviderAddress.replace(/\/+$/, '')}/${path}`),
    data,
    timeout: TIMEOUT_MS,
    headers: {
      accept: 'application/json',
      'content-type': 'application/json',
      Authorization: `Bearer ${HelperSettings.mercadopago.accessToken}`,
      'X-Idempotency-Key': crypto.randomUUID(),
    },
  })
  return response.data
}

/**
 * Without a response, as after a timeout, the body fails the schema and the message comes from the
 * error itself. The same fallback serves a refusal whose message is missing or empty.
 */
function readRefusal(error: unknown): { message: string; isUnauthorized: boolean } {
  const response = axios.isAxiosError(error) ? error.response : undefined
  const body: unknown = response?.data
  const { message, code } = v.is(Refusal, body) ? body : { message: '', code: '' }
  return {
    message: message || getErrorMessage(error),
    isUnauthorized: response?.status === 401 || code === 'unauthorized',
  }
}

function describeChargeFailure(error: unknown): string {
  const { message, isUnauthorized } = readRefusal(error)
  // The missing Pix key is looked for before the token, so this message wins when both would fit.
  if (/without key enabled for qr render/i.test(message)) {
    return 'A conta do Mercado Pago desta loja não tem chave Pix cadastrada. Cadastre uma chave Pix no app do Mercado Pago e tente novamente.'
  }
  return isUnauthorized
    ? 'Token de acesso do Mercado Pago inválido ou vencido. Gere um novo token de produção na conta da loja e atualize no Portal (Lojas > Dados do Mercado Pago).'
    : message
}
