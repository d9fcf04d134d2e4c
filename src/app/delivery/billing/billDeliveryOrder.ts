/*
 * Bills a marketplace order by loading it, emptying the sale, filling it from the order and then
 * either paying it or handing it to the operator. The steps share the sale state in the store, so
 * their order counts. Failures come back as returned errors, many with a code, and null means a
 * coupon or a handover. Batch runs, marked isExternal, never go to the sale scene; they empty the
 * sale instead and return the code.
 */
import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { LostFood99ClaimError, showLostFood99ClaimDialog } from '@/delivery/food99/registerFood99DocumentAttempt'
import type { DeliveryOrder } from '@/delivery/order/DeliveryOrder'
import { db } from '@/helper/Database/database'
import { createCodedError, getErrorMessage, toError } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { addPayment } from '@/payment/entry/addPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'
import type { BillingFailure, DeliveryBillingRequest } from './DeliveryBillingRequest'
import { fillSale } from './fillSale'

const REMAINING = 'Existe um valor restante para pagamento do pedido.'
/**
 * Decides only how severe the report is, not whether the order is billed: a remainder of 0.03 is
 * reported as medium, 0.20 as high.
 */
const ROUNDING_DIFFERENCE = 0.05

/**
 * Turns an order into a sale and its coupon, away from the sale scene. An order that a person must look at is opened on
 * that scene; after any other failure the sale is empty again.
 */
export function billDeliveryOrder(request: DeliveryBillingRequest): AppThunk<Promise<BillingFailure>> {
  return async dispatch => {
    const { integration, providerLabel, orderId, settings } = request
    try {
      const { order, existingDocumentId, saleOrderLink } = await request.loadOrder()
      // Checked before the reset, so a refused order leaves the current sale untouched.
      if (existingDocumentId) return dispatch(refuseSecondCoupon(request, order, existingDocumentId))
      integration.log('Reiniciando state da tela de vendas.')
      await dispatch(resetSaleState())
      await dispatch(fillSale(request, order, saleOrderLink))
      // Both an order under review and a missing payment method end up with the operator.
      const methodId = order.requiresReview ? null : settings.paymentMethodReference
      // The await keeps a rejection inside this try; without it, errors thrown while paying would
      // skip the cleanup below.
      return await dispatch(methodId ? payOrder(request, order, methodId) : handToOperator(request, order))
    } catch (error) {
      const failure = toError(error)
      integration.log(`Erro ao gerar cupom fiscal: ${failure.message}`)
      const text = `Erro ao gerar cupom fiscal do pedido ${providerLabel} ${orderId}: ${failure.message}`
      reportError('high', `${integration.provider}-order`, text, { stacktrace: failure.stack })
      await dispatch(resetSaleState())
      showFailure(request, failure.message)
      return failure
    }
  }
}

function showFailure({ integration }: DeliveryBillingRequest, message: string): void {
  // Escaping comes first, or the break tags put in for the line ends would be escaped as well.
  integration.dialog({ title: 'Erro ao gerar cupom fiscal', text: escapeHtml(message).replaceAll('\n', '<br>') })
}

function refuseSecondCoupon(
  request: DeliveryBillingRequest,
  order: DeliveryOrder,
  iddocument: string,
): AppThunk<BillingFailure> {
  return dispatch => {
    request.integration.log(`Pedido ${request.orderId} já possui cupom (${iddocument}). Geração abortada.`)
    const text = `O pedido <b>${escapeHtml(order.displayId)}</b> já possui cupom fiscal.<br>Use a opção "Imprimir cupom fiscal".`
    if (!request.isExternal) dispatch(dialogShow({ title: 'Cupom já gerado', text }))
    return createCodedError('ALREADY_EMITTED', `O pedido já possui cupom fiscal (${iddocument}).`)
  }
}

function handToOperator(request: DeliveryBillingRequest, order: DeliveryOrder): AppThunk<Promise<BillingFailure>> {
  return async dispatch => {
    const { integration, settings, isExternal } = request
    if (isExternal) {
      integration.log('Pedido exige conferência manual: geração em lote abortada.')
      // fillSale has already run, so the batch must empty the sale before the next order.
      await dispatch(resetSaleState())
      return createCodedError(
        'REVIEW_REQUIRED',
        'O pedido precisa de conferência manual antes do cupom; abra-o na tela de pedidos.',
      )
    }
    // With a method configured, only a review brings an order here, so the review message applies;
    // without one every order comes this way.
    if (settings.paymentMethodReference) integration.fastMessage(order.reviewMessage, 'warning', 8000)
    integration.log('Indo para a tela de vendas.')
    navigateTo('/Sale')
    return null
  }
}

/** Pays the whole order with the marketplace's method, which finalizes the sale. */
function payOrder(
  request: DeliveryBillingRequest,
  order: DeliveryOrder,
  methodId: string,
): AppThunk<Promise<BillingFailure>> {
  return async dispatch => {
    const { integration, orderId, isExternal } = request
    integration.log('Finalizando cupom automatizado por fora da tela de vendas.')
    const method = await db.paymentmethod.get(String(methodId))
    if (!method) throw new Error(`Forma de pagamento '${methodId}' não encontrada no banco de dados.`)
    const paymentValue = order.total.orderAmount
    // Written as a negation so that NaN is refused too, which a test for zero or less would let
    // through.
    if (!(paymentValue > 0)) throw new Error('O pedido não tem valor a pagar.')

    integration.log('Adicionando forma de pagamento na venda.')
    // addPayment receives only callbacks here, so amount and method must be in the sale state
    // first; index 0 points at the single method in the list.
    dispatch(
      updateSaleReducer({
        paymentValue,
        paymentInstallments: 1,
        paymentMethodList: [method],
        selectedPaymentMethodIndex: 0,
      }),
    )
    const told: { document?: DocumentRecord; remains?: boolean; error?: Error } = {}
    await dispatch(
      addPayment({
        onFinalizeSale: document => Object.assign(told, { document }),
        onRemaining: () => Object.assign(told, { remains: true }),
        onError: error => Object.assign(told, { error }),
      }),
    )
    // The callbacks must have reported by the time addPayment resolves. A document wins over the
    // rest; with neither document nor remainder the sale is given up and emptied.
    if (!told.document) return dispatch(told.remains ? leaveRemainder(request, order) : giveUp(request, told.error))
    // The log gets a copy with sale_xml set to null, and the document itself stays as it is.
    integration.log(
      `Venda finalizada com sucesso: ${safeStringify({ document: { ...told.document, sale_xml: null }, orderId })}`,
    )
    if (!isExternal) integration.fastMessage('Cupom fiscal gerado com sucesso!', 'success')
    return null
  }
}

/** The sale comes to more than the order: the operator settles the rest, or the order stays pending. */
function leaveRemainder(request: DeliveryBillingRequest, { total }: DeliveryOrder): AppThunk<Promise<BillingFailure>> {
  return async (dispatch, getState) => {
    const { integration, providerLabel, settings, isExternal } = request
    integration.log(REMAINING)
    // Read before the batch reset below, so the report shows the totals of this sale.
    const { totalFinal, totalReceived, totalRemaining } = getState().SceneSale
    const { orderAmount, deliveryFee, benefits } = total
    const sumDiscountsOnSale = settings.sumDiscountsOnSale !== false
    const totals = { totalFinal, totalReceived, totalRemaining, orderAmount, deliveryFee, benefits, sumDiscountsOnSale }
    const difference = Math.abs(totalRemaining)
    reportError(
      difference <= ROUNDING_DIFFERENCE ? 'medium' : 'high',
      `${integration.provider}-order`,
      `Cupom fiscal NÃO gerado: o total do caixa difere do pedido do ${providerLabel} (restante R$ ${difference.toFixed(2)}).\n\nTotais: ${JSON.stringify(totals)}`,
    )
    // The operator needs the filled sale to settle the rest, so only a batch empties it.
    if (isExternal) await dispatch(resetSaleState())
    else navigateTo('/Sale')
    return createCodedError('REMAINING', REMAINING)
  }
}

/** Without an error the finalization found the sale registered before, and has said so. */
function giveUp(request: DeliveryBillingRequest, error: Error | undefined): AppThunk<Promise<BillingFailure>> {
  return async dispatch => {
    request.integration.log(`Erro ao finalizar venda: ${error?.message ?? ''}`)
    await dispatch(resetSaleState())
    if (error && !request.isExternal) {
      // The cause is shown on a second line, unless it merely repeats the message.
      const reason = error.cause instanceof Error && getErrorMessage(error.cause)
      if (error instanceof LostFood99ClaimError) dispatch(showLostFood99ClaimDialog(error))
      else showFailure(request, reason && reason !== error.message ? `${error.message}\n${reason}` : error.message)
    }
    // An error with a text code passes on with it, so the caller can tell the reason; anything
    // else becomes FINALIZE_FAILED.
    const isCoded = error && 'code' in error && typeof error.code === 'string'
    return isCoded ? toError(error) : createCodedError('FINALIZE_FAILED', 'Erro ao gerar cupom fiscal.')
  }
}
