import * as v from 'valibot'
import { dialogRemove } from '@/core/slices/dialogQueue'
import { HelperIFood } from '@/core/slices/HelperIFood'
import { askPortal, askPortalInWords } from '@/delivery/order/askPortal'
import { MarketplaceIntegration } from '@/delivery/order/MarketplaceIntegration'
import { getErrorMessage } from '@/helper/Function/errors'
import { isRecord } from '@/helper/Function/json'
import { filledText, flag, number, recordOf, text, textOrNull } from '@/helper/Function/lenientFields'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { IFoodAuthorization } from './IFoodAuthorization'
import type { RawIFoodDetail } from './IFoodOrderDetail'
import {
  errorWithCause,
  getRefusalOf,
  type MerchantApiGroup,
  type MerchantApiResponse,
  readRefusal,
  sendToMerchantApi,
} from './merchantApi'
import { printOrderOnProductionPlace } from './printOrderOnProductionPlace'

const UserCode = v.object({ authorizationCodeVerifier: filledText, verificationUrlComplete: filledText })

const MerchantStates = v.looseTuple([
  v.object({ state: filledText, message: recordOf({ title: text, subtitle: text, description: text }) }),
])

const OrderEvent = recordOf({
  id: text,
  orderId: textOrNull,
  merchantId: textOrNull,
  fullCode: text,
  createdAt: text,
  metadata: recordOf({
    CANCELLATION_REQUEST_FAILED_REASON: text,
    CANCEL_CODE_DESCRIPTION: textOrNull,
    CANCEL_REASON: text,
    available: flag,
    quote: recordOf({ final: recordOf({ value: number }) }),
    rejectReason: text,
  }),
})
export type IFoodEvent = v.InferOutput<typeof OrderEvent>

const CancellationReasons = v.array(v.object({ cancelCodeId: filledText, description: text }))
export type IFoodCancellationReason = v.InferOutput<typeof CancellationReasons>[number]

const RelayedReasons = recordOf({ httpcode: number, reasons: v.optional(v.unknown()), message: text })

/** What the store can do with an order, and what the operator reads when iFood refuses it. */
const ACTION_FAILURES = {
  confirm: 'Erro ao confirmar o pedido do iFood.',
  startPreparation: 'Erro ao confirmar inicio de preparacao do pedido do iFood.',
  readyToPickup: 'Erro ao confirmar pedido pronto para retirada do iFood.',
  dispatch: 'Erro ao informar saída para entrega do pedido do iFood.',
  requestCancellation: 'Erro ao solicitar cancelamento do pedido do iFood.',
  acceptCancellation: 'Erro ao aceitar cancelamento do pedido no iFood.',
  denyCancellation: 'Erro ao negar cancelamento do pedido no iFood.',
}

export const DETAIL_FAILURE = 'Erro ao obter detalhes do pedido do iFood.'

const orderPath = (orderId: string, rest = '') => `orders/${encodeURIComponent(orderId)}${rest}`

/** The terminal's line to iFood: directly for a restaurant, through the Portal for a grocery. One for each run. */
export class IFoodIntegration extends MarketplaceIntegration {
  readonly provider = 'ifood'
  readonly authorization = new IFoodAuthorization(this)
  runningEventPass: Promise<void> | null = null
  /** New orders that iFood has the answer to: its event about it is on the way, or went to another checkout. */
  readonly answeredOrderIds = new Set<string>()

  get settings() {
    return this.getState().HelperSettings.ifood
  }

  /** The Portal holds the store's authorization and relays its orders. */
  isCloudManaged(): boolean {
    return this.settings.operationType === 'grocery'
  }

  /** Opens the dialog that asks why the store cancels the order. */
  dialogRequestCancellation(orderId: string): void {
    this.dispatch(HelperIFood.updateReducer({ orderIdToRequestCancellation: orderId }))
  }

  /** Begins an authorization: the page on which the owner gets the code, and the verifier that goes with that code. */
  async apiOauthUserCode() {
    const form = { clientId: this.settings.clientId }
    const response = await sendToMerchantApi('post', 'authentication', 'oauth/userCode', form)
    const reason = readRefusal(response).message || `HTTP ${response.status}`
    return readAnswer(response, UserCode, `Erro ao obter userCode de acesso do iFood:\n${reason}`)
  }

  async apiMerchantStatus() {
    const path = `merchants/${encodeURIComponent(this.settings.merchantId ?? '')}/status/delivery`
    const response = await this.apiExecuteRequest('get', 'merchant', path)
    return readAnswer(response, MerchantStates, 'Erro ao obter status da loja no iFood.')
  }

  /** Every event that was not acknowledged yet. */
  async apiEventsPolling(): Promise<IFoodEvent[]> {
    const { merchantId } = this.settings
    if (!merchantId) {
      throw new Error('Loja do iFood não configurada neste caixa. Informe o MerchantId em Configurações → iFood.')
    }
    const headers = { 'x-polling-merchants': merchantId }
    const { status, data } = await this.apiExecuteRequest('get', 'order', 'events:polling', undefined, headers)
    if (status === 204) return []
    if (status === 200 && Array.isArray(data)) return v.parse(v.array(OrderEvent), data).filter(event => event.id)
    if (status !== 403) throw errorWithCause('Erro ao obter eventos do iFood.', `http-${status}`)
    throw new Error(
      'A autorização do iFood deste caixa não dá acesso a esta loja. Reautorize em Configurações → iFood escolhendo a loja correta.',
    )
  }

  async apiEventsAcknowledgment(ids: readonly string[]): Promise<void> {
    const events = ids.map(id => ({ id }))
    const response = await this.apiExecuteRequest('post', 'order', 'events/acknowledgment', events)
    requireAccepted(response, 'Erro ao confirmar eventos do iFood.')
  }

  async apiOrderDetail(orderId: string): Promise<RawIFoodDetail> {
    const response = await this.apiExecuteRequest('get', 'order', orderPath(orderId))
    return readAnswer(response, v.custom<RawIFoodDetail>(isRecord), DETAIL_FAILURE)
  }

  async apiOrderVirtualBag(orderId: string): Promise<unknown> {
    const response = await this.apiExecuteRequest('get', 'order', orderPath(orderId, '/virtual-bag'))
    return readAnswer(response, v.unknown(), 'Erro ao obter virtual-bag do pedido do iFood.')
  }

  /** Fails for an order that can't be cancelled any more; the failure's cause tells what became of it. */
  async apiCancellationReasons(orderId: string): Promise<IFoodCancellationReason[]> {
    const response = this.isCloudManaged()
      ? await askPortalForReasons(orderId)
      : await this.apiExecuteRequest('get', 'order', orderPath(orderId, '/cancellationReasons'))
    return readAnswer(response, CancellationReasons, 'Erro ao obter detalhes do cancelamento do pedido do iFood.')
  }

  /** Takes the order, also in the kitchen where the store wants that. */
  async apiConfirmOrder(orderId: string): Promise<void> {
    await this.answerOrder(orderId, 'confirm')
    if (this.isCloudManaged() || !this.settings.printProductionPlaceOnAccept) return
    try {
      await printOrderOnProductionPlace(orderId, this.settings)
    } catch (error) {
      // The order is confirmed all the same.
      const reason = getErrorMessage(error)
      this.fastMessage(`Falha ao enviar o pedido para os locais de produção: ${escapeHtml(reason)}`, 'danger')
      reportError('medium', 'ifood-sync', `Erro ao imprimir o pedido nos locais de produção: ${reason}`)
    }
  }

  apiStartPreparation(orderId: string): Promise<void> {
    return this.sendOrderAction(orderId, 'startPreparation')
  }

  apiReadyToPickup(orderId: string): Promise<void> {
    return this.sendOrderAction(orderId, 'readyToPickup')
  }

  apiDispatch(orderId: string): Promise<void> {
    return this.sendOrderAction(orderId, 'dispatch')
  }

  apiRequestCancellation(orderId: string, cancellationCode: string, reason: string): Promise<void> {
    return this.answerOrder(orderId, 'requestCancellation', { cancellationCode, reason })
  }

  apiAcceptCancellation(orderId: string): Promise<void> {
    return this.sendOrderAction(orderId, 'acceptCancellation')
  }

  apiDenyCancellation(orderId: string): Promise<void> {
    return this.sendOrderAction(orderId, 'denyCancellation')
  }

  /** Whether a partner driver comes is told later, by an event. */
  async apiRequestDriver(orderId: string): Promise<void> {
    const response = await this.apiExecuteRequest('post', 'shipping', orderPath(orderId, '/requestDriver'))
    requireAccepted(response, 'Erro ao solicitar entregador para o pedido do iFood.')
  }

  /** Takes or refuses an order. The question about it may have come since, behind another one. */
  private async answerOrder(orderId: string, action: 'confirm' | 'requestCancellation', data = {}): Promise<void> {
    this.answeredOrderIds.add(orderId)
    this.dispatch(dialogRemove(orderId))
    try {
      await this.sendOrderAction(orderId, action, data)
    } catch (error) {
      // Where iFood has nothing to confirm, another checkout has answered, and heard of it alone.
      const isAnswered = action === 'confirm' && [400, 404, 409, 422].includes(getRefusalOf(error).status ?? 0)
      if (!isAnswered) this.answeredOrderIds.delete(orderId)
      throw error
    }
  }

  private async sendOrderAction(orderId: string, action: keyof typeof ACTION_FAILURES, data = {}): Promise<void> {
    const failure = ACTION_FAILURES[action]
    if (this.isCloudManaged()) await askPortalInWords('/ifood/order-action', { orderId, action, data }, failure)
    else requireAccepted(await this.apiExecuteRequest('post', 'order', orderPath(orderId, `/${action}`), data), failure)
  }

  private async apiExecuteRequest(
    method: 'get' | 'post',
    group: MerchantApiGroup,
    path: string,
    data?: object,
    headers: Record<string, string> = {},
  ): Promise<MerchantApiResponse> {
    const token = await this.authorization.getAccessToken()
    return sendToMerchantApi(method, group, path, data, { ...headers, Authorization: `Bearer ${token}` })
  }
}

/** What iFood answered the Portal, as if it had answered the terminal. */
async function askPortalForReasons(orderId: string): Promise<MerchantApiResponse> {
  const answer = await askPortal('/ifood/order-cancellation-reasons', { orderId })
  const { httpcode, reasons, message } = v.parse(RelayedReasons, answer)
  return { status: httpcode, data: httpcode === 200 ? reasons : { message } }
}

function readAnswer<Shape extends v.GenericSchema>(response: MerchantApiResponse, shape: Shape, failure: string) {
  const answer = v.safeParse(shape, response.data)
  if (response.status !== 200 || !answer.success) throw errorWithCause(failure, response)
  return answer.output
}

function requireAccepted(response: MerchantApiResponse, failure: string): void {
  if (response.status !== 202) throw errorWithCause(failure, response)
}
