/*
 * Decides on the way to the payment whether the sale may go on with, or without, the club's
 * benefit. A transaction that already fits the cart is reused; otherwise a record is opened, the
 * Portal is asked behind a veil, and the answer is written first to the record and then to the
 * sale. Every wait may outlast the sale or its cart, so both are compared again before anything is
 * applied. True lets the payment begin; false keeps the operator in the sale.
 */
import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import type { VerantisTransaction } from '@/type/database'
import {
  OPERATION_SALE,
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
} from '@/type/sale'
import { isVerantisEnabled } from './isVerantisEnabled'
import { removeVerantisBenefit } from './removeVerantisBenefit'
import { applyVerantisBenefit, VerantisAnswer } from './verantisBenefit'
import { buildVerantisRequest, type VerantisRequest, verantisCartFingerprint } from './verantisRequest'
import {
  asAbandoned,
  changeVerantisTransaction,
  NOTHING_TO_SEND,
  openVerantisTransaction,
} from './verantisTransactions'

const LIMIT_MS = 5000
const NOT_VALIDATED = 'Não foi possível validar o benefício Verantis. A venda pode continuar sem esse benefício.'
const NOT_ACCEPTED = 'O identificador informado não foi aceito pela Verantis.'
/**
 * Statuses without an entry, such as 404, are shown as NOT_VALIDATED.
 */
const REFUSALS: Record<number, string | undefined> = {
  400: NOT_ACCEPTED,
  409: 'Esta validação Verantis já foi utilizada com outro carrinho. Informe o identificador novamente.',
  422: NOT_ACCEPTED,
}
/**
 * With both fields null, the next validation finds neither an identifier nor a transaction and
 * goes on without asking.
 */
const FORGOTTEN = { verantisIdentifier: null, verantisTransaction: null }

/** Makes sure that the club's benefit on the sale is the one for this cart; false stops the way to the payment. */
export function validateVerantis(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (!isVerantisEnabled(settings) || sale.operation !== OPERATION_SALE) return true
    const { verantisTransaction: known, verantisIdentifier, productList } = sale
    // Without a known transaction this compares undefined with a hash, so a true result also
    // proves that `known` exists.
    const isSameCart = known?.cartFingerprint === verantisCartFingerprint(productList)
    if (isSameCart && (known.state === 'validated' || known.state === 'linked')) return true
    if (!verantisIdentifier) {
      // Nothing was ever asked, or the same cart was already tried without success: the sale goes
      // on. Only a changed cart makes the old benefit void, and then it is taken off and the
      // identifier is asked for again.
      if (!known || isSameCart) return true
      await dispatch(removeVerantisBenefit())
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION }))
      return false
    }

    const request = buildVerantisRequest(verantisIdentifier, productList)
    if (!request) return true
    // Repeating the same request, for instance after a refusal, skips the removal. Another
    // identifier or cart changes the request fingerprint, and the old benefit must leave the lines
    // before a new one is put on them.
    if (known?.requestFingerprint !== request.requestFingerprint) await dispatch(removeVerantisBenefit())
    const isSameSale = watchSale(getState)
    const record = await openVerantisTransaction(request, sale.saleKey)
    dispatch(updateSaleReducer({ verantisTransaction: record }))
    return dispatch(underVeil('Verificando Verantis...', () => dispatch(askClub(request, record, isSameSale))))
  }
}

function askClub(
  { body }: VerantisRequest,
  record: VerantisTransaction,
  isSameSale: () => boolean,
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Products may be entered or cancelled while the club answers, and its discounts are tied to
    // line numbers, so they fit only the cart that was sent.
    const isStillAsked = () =>
      isSameSale() && verantisCartFingerprint(getState().SceneSale.productList) === record.cartFingerprint
    let answer: VerantisAnswer
    try {
      // The key comes from the stored record and not from this call, so it identifies the
      // transaction and not the attempt.
      const options = { redundance: false, timeout: LIMIT_MS, headers: { 'Idempotency-Key': record.idempotencyKey } }
      const response = await server.post('/verantis/validate', body, options)
      // The same request is still on its way: nothing is known yet.
      if (response === true) return false
      // An answer of the wrong shape throws here and takes the same path as a failed request.
      answer = v.parse(VerantisAnswer, response.data)
    } catch (error) {
      console.error('Falha ao validar o benefício Verantis:', error)
      return dispatch(takeFailure(record, error, isSameSale))
    }

    const { verantis_transaction_id: portalTransactionId, key: externalKey } = answer
    // Read again after the wait, because the state from before the request may be outdated.
    const { productList, promotionSumary, budgetOringinId } = getState().SceneSale
    const benefit = applyVerantisBenefit(productList, answer, budgetOringinId !== null)
    // Settled before the record is written. The state is checked once more inside the change,
    // since the record may have left 'validating' in the meantime; either check failing stores it
    // as abandoned.
    const isWanted = isStillAsked()
    // The Portal's id is stored in any case: a benefit that nobody gets must be cancelled at the club.
    const stored = await changeVerantisTransaction(record, ({ state }) => ({
      portalTransactionId,
      externalKey,
      ...(isWanted && state === 'validating'
        ? { state: 'validated', benefitData: JSON.stringify(benefit.benefitData) }
        : asAbandoned(portalTransactionId)),
    }))
    if (!isSameSale()) return false
    // The benefit reaches the sale only after the record is stored as validated; otherwise the
    // sale forgets the attempt and its lines stay as they are.
    if (stored?.state !== 'validated') {
      dispatch(updateSaleReducer(FORGOTTEN))
      return false
    }
    const texts = [...promotionSumary[PROMOTION_TRIGGER_ON_GO_TO_PAYMENT], ...benefit.summary]
    // The typed identifier is dropped once it is used. The stored transaction now answers for this
    // cart, and if the cart changes, the missing identifier makes validateVerantis ask for it
    // again.
    dispatch(
      updateSaleReducer({
        productList: benefit.productList,
        promotionSumary: { ...promotionSumary, [PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]: texts },
        verantisIdentifier: null,
        verantisTransaction: stored,
      }),
    )
    return true
  }
}

/** A club that can't be reached lets the sale go on; a refusal is shown where another identifier can be typed. */
function takeFailure(
  record: VerantisTransaction,
  error: unknown,
  isSameSale: () => boolean,
): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const isUnavailable = isVerantisRetryableError(error)
    const change = isUnavailable
      ? ({ state: 'unavailable', ...NOTHING_TO_SEND } as const)
      : ({ state: 'rejected' } as const)
    // Only a record that is still validating takes the failure, so a state set meanwhile is not
    // overwritten.
    const stored = await changeVerantisTransaction(record, ({ state }) => (state === 'validating' ? change : null))
    if (!isSameSale()) return false
    if (isUnavailable) {
      dispatch(updateSaleReducer(FORGOTTEN))
      return true
    }
    dispatch(
      updateSaleReducer({
        verantisTransaction: stored ?? null,
        saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
        interactiveError: REFUSALS[getHttpStatus(error) ?? 0] ?? NOT_VALIDATED,
      }),
    )
    return false
  }
}

/** The Portal failed, or gave no usable answer: the identifier is not to blame. */
export function isVerantisRetryableError(error: unknown): boolean {
  // No status, or one like 503, counts as unavailable and lets the sale go on; 409 or 422 counts
  // as a refusal and stops it.
  const status = getHttpStatus(error)
  return status === null || (status >= 500 && status <= 599)
}
