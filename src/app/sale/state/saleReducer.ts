import type { AppState } from '@/core/store'
import { INITIAL_SALE_STATE, type SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'
import { getSaleTotals } from './getSaleTotals'
import { getStatusPrompt } from './getStatusPrompt'

/** A change of the sale, with what a reducer may not fetch by itself. */
export interface SaleAction {
  type: 'SCENE_SALE'
  data: Partial<SceneSaleState>
  /** The corrected time and a fresh identity, for the line that begins a sale. */
  payload: { now: Date; attemptId: string }
}

export const isSaleAction = (action: unknown): action is SaleAction =>
  (action as { type?: unknown } | null)?.type === 'SCENE_SALE'

/** A code that left the screen must not count as a payment in progress. */
const NO_PIX_CODE = { paymentQrCodeContent: null, paymentQrCodeId: null, paymentQrCodeAddress: null }

/** Merges a change into the sale and derives what follows from it. */
export function saleReducer(sale: AppState['SceneSale'] = INITIAL_SALE_STATE, action: unknown): SceneSaleState {
  if (!isSaleAction(action)) return sale
  const { data, payload } = action
  const isLeaving = data.saleStatus !== undefined && data.saleStatus !== sale.saleStatus
  const next: SceneSaleState = { ...sale, ...(isLeaving && forgetTyping(data)), ...data }

  if (data.saleStatus !== undefined) {
    if (isLeaving && !data.nextSaleStatus) next.nextSaleStatus = null
    if (isLeaving && data.lastSaleStatus !== null && getStatusTraits(sale.saleStatus).comesBack) {
      next.lastSaleStatus = sale.saleStatus
      next.interruptedFlow = { lastSaleStatus: sale.lastSaleStatus, nextSaleStatus: sale.nextSaleStatus }
    } else if (isLeaving && isQuestionAgain(sale, data)) Object.assign(next, sale.interruptedFlow, data)
    if (isLeaving && sale.saleStatus === is.STATUS_WAITING_QRCODE_PAYMENT) Object.assign(next, NO_PIX_CODE)
    if (getStatusTraits(data.saleStatus).phase !== 'price') {
      next.priceConsultReleasedBy = null
      next.priceConsultUsed = false
    }
  }

  const isChanged = next.productList !== sale.productList || next.paymentList !== sale.paymentList
  if (isChanged) Object.assign(next, getSaleTotals(next))

  const hasLines = next.productList.length > 0
  if (hasLines || next.customerCpfCnpj) next.saleInitialized = true
  if (hasLines && !next.saleStartedAt) next.saleStartedAt = payload.now
  next.saleAttemptId = next.saleStartedAt ? next.saleAttemptId || payload.attemptId : null

  if (isPromptStale(sale, data)) next.interactiveMachine = getStatusPrompt(next.saleStatus, next)
  if (data.loadingText && typeof data.loadingIcon !== 'boolean') next.loadingIcon = true
  return next
}

/** A side step ends, and the question that it interrupted still has to lead to where it was asked. */
function isQuestionAgain({ lastSaleStatus }: SceneSaleState, { saleStatus }: Partial<SceneSaleState>): boolean {
  return saleStatus === lastSaleStatus && getStatusTraits(saleStatus).asks === 'value'
}

/** A new question finds an empty input line. */
function forgetTyping({ saleStatus }: Partial<SceneSaleState>) {
  // A search goes on with the text that opened it.
  const isSearch = saleStatus === is.STATUS_SEARCHING_PRODUCT || saleStatus === is.STATUS_SEARCHING_PRODUCT_CONSULTING
  return isSearch ? {} : { interactiveHumanIn: '', interactiveHumanOut: '' }
}

/** The operator must read a new prompt, on screen and on the keyboard's display. */
export function isPromptStale(sale: SceneSaleState, data: Partial<SceneSaleState>): boolean {
  return (
    data.lastSaleStatus === null ||
    (data.saleStatus !== undefined && data.saleStatus !== sale.saleStatus) ||
    (data.lastProductAdded != null && data.lastProductAdded.product_name !== sale.lastProductAdded?.product_name)
  )
}
