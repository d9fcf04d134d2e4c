/*
 * Runs the sale's CPF/CNPJ question: a confirmed number becomes the sale's customer, while an
 * empty or abandoned answer moves the sale on or is refused. Confirming works out the status to
 * continue with, checks the text, stores the customer, lets the document model be chosen, and ends
 * with loyalty, prices and, for an NF-e, the registration. Skipping shares the steps that cancel
 * the PinPad reading and drop an NF-e model left without a customer. All of it reads and writes
 * SceneSale, so a step that reads the store again depends on the dispatches before it.
 */
import type { AppThunk } from '@/core/store'
import { getCnpjDocumentModel, isCpfNfeWanted } from '@/fiscal/rules/documentModel'
import { validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { askDocumentModel } from '@/payment/customer/askDocumentModel'
import { applyCustomerPriceList, applyPriceListByCpfCnpj } from '@/payment/customer/customerPriceList'
import {
  getCustomerCpfCnpjRequiredMessage,
  isCustomerCpfCnpjRequired,
  requiresRegisteredCustomerForAlcoholic,
} from '@/payment/customer/customerRequirements'
import { identifyLoyaltyCustomer } from '@/payment/customer/identifyLoyaltyCustomer'
import { openCustomerRegistration } from '@/payment/customer/openCustomerRegistration'
import { setSaleCustomer } from '@/payment/customer/setSaleCustomer'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { resetProduct } from '@/sale/item/resetProduct'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { isPaidOperation, isSaleEmpty } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_SALE_RETURN,
  SALEMODEL_SELFCHECKOUT,
  type SaleStatus,
  STATUS_WAITING_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: keyboard and PIN pad answer one question, and each ends the other
import { cancelCpfCnpjOnPinPad } from './pinPadEntry'

/** The question belongs to the ones that follow the first item. */
const isAskedOnFirstProduct = (sale: SceneSaleState) =>
  sale.saleStatus === STATUS_WAITING_CUSTOMER_CPFCNPJ &&
  sale.nextSaleStatus === STATUS_WAITING_PRODUCT &&
  sale.verifyingRequestsOnFirstProduct

/** Where the question was asked. */
const getStatusBefore = ({ lastSaleStatus }: SceneSaleState): SaleStatus => lastSaleStatus ?? STATUS_WAITING_PRODUCT

/**
 * A planned nextSaleStatus wins, then the current status unless it is this question itself, then
 * the status from before. With the question open, no nextSaleStatus and no lastSaleStatus, the
 * result is STATUS_WAITING_PRODUCT.
 */
function getStatusToContinue(sale: SceneSaleState): SaleStatus {
  const { saleStatus, nextSaleStatus } = sale
  if (nextSaleStatus) return nextSaleStatus
  return saleStatus && saleStatus !== STATUS_WAITING_CUSTOMER_CPFCNPJ ? saleStatus : getStatusBefore(sale)
}

/** A second Enter while the customer is looked up confirms nothing: the line is empty by then. */
const identifyOnce = (identify: AppThunk<Promise<void>>) => runSaleCommand(identify, { joinAs: 'identifyCustomer' })

function continueSale(next: SaleStatus): AppThunk<Promise<void>> {
  return async dispatch => {
    // Payment is entered through goToPayment rather than by writing the status, so its own checks
    // and questions get their turn.
    if (next === STATUS_WAITING_PAYMENT_METHOD) {
      // Once more, although the sale is there already: another customer has other prices, and may not be sold alcohol.
      await dispatch(goToPayment())
      return
    }
    dispatch(updateSaleReducer({ saleStatus: next }))
    if (next === STATUS_WAITING_PRODUCT) await dispatch(resetProduct())
  }
}

/**
 * Goes by length alone, punctuation included: '123' has 3 characters and gets the CPF message, 14
 * bare digits get the CNPJ one.
 */
export function describeInvalidCpfCnpj(text: string): string {
  return text.length <= 12 ? 'O CPF informado não é válido' : 'O CNPJ informado não é válido'
}

/** Takes the customer's CPF or CNPJ for the sale, asks which document he wants, and goes on. */
export function confirmCustomerCpfCnpj(text: string, done: () => void = () => {}): AppThunk<Promise<void>> {
  return identifyOnce(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    // Worked out before anything is dispatched, because the steps below change the sale. The sale
    // constant stays this early snapshot too, so later tests on it still describe the moment of
    // the Enter.
    const next = getStatusToContinue(sale)
    // An empty Enter has three special outcomes: skip the first-item question, go on with an empty
    // sale, or be refused for a missing number. If none applies, it runs through the steps below
    // like a typed text.
    if (!text) {
      if (isAskedOnFirstProduct(sale)) {
        await dispatch(skipCustomerCpfCnpj(text))
        done()
        return
      }
      // The test runs on a copy with the initial status and no input, so that neither the open
      // question nor the input line can influence whether the sale counts as empty.
      if (isSaleEmpty({ ...sale, saleStatus: sale.initialSaleStatus, interactiveHumanIn: '' })) {
        dispatch(cancelCpfCnpjOnPinPad())
        dispatch(clearNfeModelWithoutCustomer())
        await dispatch(continueSale(next))
        done()
        return
      }
      // A customer already in the sale satisfies the requirement. Otherwise the status stays as it
      // is and done is not called, so the question remains open with its message.
      if (isCustomerCpfCnpjRequired(getState()) && !sale.customerCpfCnpj) {
        dispatch(updateSaleReducer({ interactiveError: getCustomerCpfCnpjRequiredMessage(getState()) }))
        return
      }
    }
    // With the setting off, a text of any form is accepted here. A refusal returns before the
    // PinPad reading is cancelled, so the customer can still answer there.
    if (settings.general.validadeCustomerCpfCnpj && !validateCpf(text) && !validateCnpj(text)) {
      dispatch(setInteractiveHuman(''))
      dispatch(updateSaleReducer({ interactiveError: describeInvalidCpfCnpj(text) }))
      return
    }

    // Emptying the pending slot makes awaitAnswer drop a PinPad answer that arrives late. When the
    // number itself came from the PinPad, the slot is already null and nothing is cancelled.
    dispatch(cancelCpfCnpjOnPinPad())
    dispatch(setInteractiveHuman(''))
    // The document choices made for an earlier customer are reset along with the new number, so
    // askDocumentModel and finishIdentification don't work with them.
    await dispatch(
      setSaleCustomer(
        { cpfcnpj: text },
        {
          customerNfeRequested: false,
          customerCnpjModel: null,
          ...(isAskedOnFirstProduct(sale) && { verifyingRequestsOnFirstProduct: false }),
        },
      ),
    )
    // Has to follow setSaleCustomer: the check reads customerCpfCnpj from the store, and the
    // previous customer's number would keep model '55' in place.
    if (!text) dispatch(clearNfeModelWithoutCustomer())
    // A return passes over the document question, loyalty and price lists. It needs the
    // registration just when an NF-e was requested for it, and done is not called on that path.
    if (sale.operation === OPERATION_SALE_RETURN) {
      if (sale.returnNfeRequested) {
        await dispatch(openCustomerRegistration(text, 'product'))
        return
      }
      await dispatch(continueSale(next))
      done()
      return
    }
    // The rest is handed over as a continuation, carrying the next status computed at the start.
    await dispatch(askDocumentModel(identifyOnce(finishIdentification(text, next, done))))
  })
}

/** Prices that the customer brings, the registration that an NF-e needs, then the next step of the sale. */
function finishIdentification(text: string, next: SaleStatus, done: () => void): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(identifyLoyaltyCustomer(text))
    // Read again after the loyalty step, so that the document is judged by the customer and total
    // as they stand now.
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const document = { customer_cpf_cnpj: sale.customerCpfCnpj, total_document: sale.totalFinal }
    const cnpjModel = getCnpjDocumentModel(document, settings, sale.customerCnpjModel, sale.saleNoteModel)
    // A CNPJ model that is set decides the first half alone: anything but '55' makes it false even
    // with transmit55WhenCnpj on. The setting and a valid CNPJ count when there is no model. The
    // CPF rule can still ask for an NF-e in either case.
    const isNfe =
      (cnpjModel ? cnpjModel === '55' : settings.fiscal.transmit55WhenCnpj && validateCnpj(text)) ||
      isCpfNfeWanted(document, settings, sale.customerNfeRequested, sale.saleNoteModel)
    if (isNfe) {
      // The registration gets the reason in place of continueSale: this path returns without
      // moving the sale on or calling done.
      const reason = next === STATUS_WAITING_PAYMENT_METHOD ? 'payment' : 'product'
      await dispatch(openCustomerRegistration(text, reason))
      // Whoever leaves the registration with Esc still has this customer in the sale.
      await dispatch(applyCustomerPriceList(getState().SceneSale.selectedCustomer))
      return
    }
    // The price list comes before continueSale, since goToPayment should meet the lines with this
    // customer's prices.
    await dispatch(applyPriceListByCpfCnpj(text))
    await dispatch(continueSale(next))
    done()
  }
}

/** Esc in the CPF/CNPJ question: first clears what is typed, then goes on without a customer where the sale may. */
export function skipCustomerCpfCnpj(text: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!text) {
      // Done before the sale moves on, so the next step doesn't find model '55' without a
      // customer.
      dispatch(clearNfeModelWithoutCustomer())
      dispatch(cancelCpfCnpjOnPinPad())
      await dispatch(isAskedOnFirstProduct(getState().SceneSale) ? endFirstProductQuestions() : leaveQuestion())
    }
    dispatch(setInteractiveHuman(''))
  }
}

/**
 * Turns off the flag that isAskedOnFirstProduct looks at, and clears nextSaleStatus, which
 * getStatusToContinue would otherwise prefer in a later question.
 */
function endFirstProductQuestions(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(
      updateSaleReducer({
        verifyingRequestsOnFirstProduct: false,
        saleStatus: STATUS_WAITING_PRODUCT,
        nextSaleStatus: null,
      }),
    )
    await dispatch(resetProduct())
  }
}

function leaveQuestion(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const state = getState()
    const { SceneSale: sale, HelperSettings: settings } = state
    const isSelfCheckout = settings.general.saleModel === SALEMODEL_SELFCHECKOUT
    // Without a required number, an attended sale falls back to the products and a self-checkout
    // stays in the question; both show the message.
    if (isCustomerCpfCnpjRequired(state) && !sale.customerCpfCnpj) {
      if (!isSelfCheckout) dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, nextSaleStatus: null }))
      dispatch(updateSaleReducer({ interactiveError: getCustomerCpfCnpjRequiredMessage(state) }))
      return
    }
    if (isSelfCheckout) return
    // Payment follows when the question is asked automatically, the operation is a paid one, there
    // are items, and no alcoholic item calls for a registered customer. If one condition fails,
    // the sale returns to where the question was asked.
    const goesToPayment =
      settings.general.autoAskCustumerCpfCnpj &&
      isPaidOperation(settings, sale) &&
      sale.productList.length > 0 &&
      !requiresRegisteredCustomerForAlcoholic(state)
    if (goesToPayment) {
      await dispatch(goToPayment())
      return
    }
    dispatch(updateSaleReducer({ saleStatus: getStatusBefore(sale) }))
  }
}

/** An NF-e needs a customer. */
export function clearNfeModelWithoutCustomer(): AppThunk<void> {
  // Looks at the store at the moment of the call; models other than '55' are left alone.
  return (dispatch, getState) => {
    const { saleNoteModel, customerCpfCnpj } = getState().SceneSale
    if (saleNoteModel === '55' && !customerCpfCnpj) dispatch(updateSaleReducer({ saleNoteModel: null }))
  }
}
