/** In the touch models a status that waits for a value opens the value entry, one that asks yes or no a dialog. */

import { dialogHide, dialogShow } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import type { AppState, AppThunk } from '@/core/store'
import {
  updateValueGetterReducer,
  type ValueGetterRequest,
  valueGetterHide,
  valueGetterShow,
} from '@/core/valueGetter/valueGetter'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { keyCodeToChar } from '@/helper/Function/keys'
import { getUnitDecimals, isManualFractionalProduct } from '@/helper/Function/product/units'
import { escapeHtml, withArticle } from '@/helper/Function/text'
import { setPreSalePlace } from '@/order/presale/setPreSalePlace'
import { insertPreSale, loadServiceOrder } from '@/order/presale/unavailableOrders'
import { isDeliveryFeeMode } from '@/order/rules/orderSettings'
import { cancelServiceOrderEntry } from '@/order/serviceOrder/serviceOrderEntry'
import { closeCustomerBillPayment, confirmBillPaymentCpfCnpj } from '@/payment/account/customerAccount'
import { isVerantisEnabled } from '@/payment/club/promotionClubs'
import { confirmFidelityCpfCnpj, skipFidelityCpfCnpj } from '@/payment/customer/fidelityCpfCnpj'
import { setVerantisIdentifier, skipVerantisIdentifier } from '@/payment/customer/verantisIdentifier'
import { confirmPaymentInstallments } from '@/payment/entry/confirmPaymentInstallments'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { payWithExchangeVoucher } from '@/payment/entry/exchangeVoucher'
import {
  confirmCashbackCpfCnpj,
  confirmCovenantCpfCnpj,
  confirmCovenantPin,
  confirmPaymentCustomerCpfCnpj,
} from '@/payment/entry/identifiedPayers'
import { NSU_MAX_LENGTH } from '@/payment/entry/normalizeNsu'
import { confirmCustomerCpfCnpj, skipCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import {
  cancelCovenantPinOnPinPad,
  requestCovenantPinOnPinPad,
  requestCpfCnpjOnPinPad,
} from '@/sale/engine/customer/pinPadEntry'
import { confirmPromotionCpfCnpj, skipPromotionCpfCnpj } from '@/sale/engine/customer/promotionCpfCnpj'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { applyItemDiscount, cancelItemDiscountEntry } from '@/sale/engine/discount/itemDiscount'
import { applyItemSurcharge, cancelItemSurchargeEntry, getOwnSurcharge } from '@/sale/engine/discount/itemSurcharge'
import { askConsumptionType } from '@/sale/engine/payment/askConsumptionType'
import { askPriorityType } from '@/sale/engine/payment/askPriorityType'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { confirmPaymentNsu } from '@/sale/engine/payment/paymentNsu'
import { showPromotionMissingAlert } from '@/sale/engine/payment/showPromotionMissingAlert'
import { applyReturnableVoucher } from '@/sale/engine/promotion/applyReturnableVoucher'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { confirmProductPrice } from '@/sale/item/confirmProductPrice'
import { confirmProductQuantity } from '@/sale/item/confirmProductQuantity'
import { confirmProductWeight } from '@/sale/item/confirmProductWeight'
import { resetProduct } from '@/sale/item/resetProduct'
import { selectSellerByCode, skipSeller } from '@/sale/item/seller'
import { getFocusedSaleProduct } from '@/sale/state/getFocusedSaleProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import type { KeyAction } from '@/type/keyActions'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { CLUB_IDENTIFIER_LENGTH, SERVICE_ORDER_CODE_LENGTH } from './entryLengths'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { showChangeDialog } from './showChangeDialog'

const CPFCNPJ_MASKS = ['999.999.999-99', 'AA.AAA.AAA/AAAA-99']
/** Digits that are a code, not a number: their leading zeros count. */
const CODE_MASK = '9'.repeat(14)
const VOUCHER_MASK = '9'.repeat(8)
const SELF_CHECKOUT_PRINT_MS = 20_000

/** Opens the value entry that the present status waits for, or closes it. */
export function showStatusPrompt(): AppThunk<Promise<void>> {
  return async dispatch => {
    const request = dispatch(describePrompt())
    dispatch(request ? valueGetterShow(request) : valueGetterHide())
  }
}

function describePrompt(): AppThunk<ValueGetterRequest | null> {
  return (dispatch, getState) => {
    const state = getState()
    const { SceneSale: sale, HelperSettings: settings } = state
    const close = () => dispatch(valueGetterHide())
    const closeAnd = (act: () => AppThunk<unknown>) => () => {
      close()
      dispatch(act())
    }
    const toPaymentMethods = () => updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
    /** Confirmed as it opened, an entry changes nothing: its 0,00 would take away what the sale has. */
    const ifTyped = (confirm: (value: number) => unknown, leave: () => unknown) => (value: number) =>
      getState().HelperValueGetter.pristine ? leave() : confirm(value)
    /** A shop that sells on comandas only stays with their question. */
    const leavePreSale = settings.presale.keepOnlyPreSaleWorking
      ? () => dispatch(updateValueGetterReducer({ value: '' }))
      : closeAnd(resetSaleState)
    /** The first cancellation only takes back what was typed. */
    const clearOrLeave = (leave: () => AppThunk<unknown>) => (value: string) =>
      value ? dispatch(updateValueGetterReducer({ value: '' })) : closeAnd(leave)()
    const askCpfCnpj = (
      title: string,
      confirm: (text: string, done: () => void) => AppThunk<unknown>,
      leave: () => AppThunk<unknown> = toPaymentMethods,
    ): ValueGetterRequest => ({
      title,
      mask: CPFCNPJ_MASKS,
      onConfirm: text => dispatch(confirm(text, close)),
      onCancel: clearOrLeave(leave),
    })
    const asPercent = sale.typeOfValueEntered === 'percent'
    const unit = { decimal: 2, money: !asPercent, percent: asPercent }
    const switchUnit = closeAnd(() => updateSaleReducer({ typeOfValueEntered: asPercent ? 'value' : 'percent' }))
    const { name: productName, unit: productUnit } = getProduct(state)
    const chosenLine = getChosenLine(sale)
    // A combo gets its discount as a whole.
    const chosenName = chosenLine ? escapeHtml(chosenLine.comboName || chosenLine.product_name) : null

    switch (sale.saleStatus) {
      case is.STATUS_WAITING_COVENANT_CPFCNPJ:
        return askCpfCnpj('CPF ou CNPJ do cliente', confirmCovenantCpfCnpj)
      case is.STATUS_WAITING_CASHBACK_CPFCNPJ:
        return askCpfCnpj('CPF ou CNPJ do cliente', confirmCashbackCpfCnpj)
      case is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ:
        // The entry closes when the status changes.
        return askCpfCnpj('CPF ou CNPJ do cliente', text => confirmPaymentCustomerCpfCnpj(text))
      case is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT:
        return askCpfCnpj('CPF ou CNPJ do cliente', confirmBillPaymentCpfCnpj, closeCustomerBillPayment)
      case is.STATUS_WAITING_CUSTOMER_CPFCNPJ: {
        const isOnPinPad = dispatch(requestCpfCnpjOnPinPad()) !== null
        return askCpfCnpj(
          `CPF ou CNPJ do cliente${isOnPinPad ? ' (cliente pode digitar no PinPad)' : ''}`,
          confirmCustomerCpfCnpj,
          () => skipCustomerCpfCnpj(''),
        )
      }
      case is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION:
        if (isVerantisEnabled(settings)) {
          return {
            title: 'CPF/CNPJ ou voucher para promoção',
            freeText: true,
            freeTextMaxLength: CLUB_IDENTIFIER_LENGTH,
            onConfirm: async text => {
              if (await dispatch(setVerantisIdentifier(text))) close()
            },
            onCancel: clearOrLeave(skipVerantisIdentifier),
          }
        }
        return {
          ...askCpfCnpj('CPF para promoção', confirmPromotionCpfCnpj, skipPromotionCpfCnpj),
          value: normalizeAlphanumeric(sale.customerCpfCnpj ?? ''),
        }
      case is.STATUS_WAITING_FIDELITY_CPFCNPJ:
        return askCpfCnpj(`CPF ou CNPJ para ${nameLoyalty(settings)}`, confirmFidelityCpfCnpj, skipFidelityCpfCnpj)
      case is.STATUS_WAITING_COVENANT_PIN: {
        const isOnPinPad = dispatch(requestCovenantPinOnPinPad()) !== null
        return {
          title: `Senha do convênio${isOnPinPad ? ' (pode digitar no PinPad)' : ''}`,
          mask: CODE_MASK,
          password: true,
          onConfirm: pin => dispatch(confirmCovenantPin(pin, close)),
          onCancel: clearOrLeave(() => {
            dispatch(cancelCovenantPinOnPinPad())
            return updateSaleReducer({
              saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
              covenantPaymentData: null,
              covenantPinCpfCnpj: null,
            })
          }),
        }
      }

      case is.STATUS_WAITING_PAYMENT_VALUE: {
        const method = sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]
        return {
          title: 'Informe o valor recebido',
          money: true,
          decimal: 2,
          value: sale.paymentValue,
          extraText: method?.requirevalueentry ? 'Digite o valor recebido conforme o comprovante' : null,
          onConfirm: (paymentValue: number) => {
            dispatch(updateSaleReducer({ paymentValue }))
            dispatch(confirmPaymentValue(close))
          },
          onCancel: closeAnd(backToPaymentMethods),
        }
      }
      case is.STATUS_WAITING_PAYMENT_INSTALLMENTS:
        return {
          title: 'Informe número de parcelas',
          mask: '99',
          value: '1',
          onConfirm: text => {
            dispatch(updateSaleReducer({ paymentInstallments: Number(text) }))
            dispatch(confirmPaymentInstallments(close))
          },
          onCancel: closeAnd(backToPaymentMethods),
        }
      case is.STATUS_WAITING_PAYMENT_NSU:
        return {
          title: 'NSU do comprovante da maquininha',
          freeText: true,
          freeTextMaxLength: NSU_MAX_LENGTH,
          onConfirm: text => dispatch(confirmPaymentNsu(text, close)),
          onCancel: clearOrLeave(backToPaymentMethods),
        }
      case is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT:
        return {
          title: 'Informe o cupom de devolução',
          mask: VOUCHER_MASK,
          onConfirm: number => closeAnd(() => payWithExchangeVoucher(number))(),
          onCancel: closeAnd(toPaymentMethods),
        }
      case is.STATUS_WAITING_RETURNABLE_SEQUENTIAL:
        return {
          title: 'Escaneie o vale-desconto',
          onConfirm: (number: number) => closeAnd(() => applyReturnableVoucher(String(number)))(),
          onCancel: closeAnd(toPaymentMethods),
        }
      case is.STATUS_WAITING_SALE_DISCOUNT:
        return {
          title: 'Desconto na venda',
          ...unit,
          onClickSymbol: switchUnit,
          onConfirm: ifTyped(value => dispatch(applySaleDiscount(value, close)), closeAnd(toPaymentMethods)),
          onCancel: closeAnd(toPaymentMethods),
        }
      case is.STATUS_WAITING_SALE_SURCHARGE: {
        const isDeliveryFee = isDeliveryFeeMode(settings, sale.preSaleType)
        const add = (value: number) => closeAnd(() => applySaleSurcharge(value, undefined, false, isDeliveryFee))()
        // The products ask for it as well; nobody pays from there unseen.
        const isFromProducts = sale.lastSaleStatus === is.STATUS_WAITING_PRODUCT
        const leave = closeAnd(
          isFromProducts ? () => updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }) : toPaymentMethods,
        )
        return {
          title: isDeliveryFee ? 'Taxa de entrega' : 'Acréscimo na venda',
          ...unit,
          onConfirm: ifTyped(add, leave),
          onCancel: leave,
        }
      }

      case is.STATUS_WAITING_PRODUCT_PRICE:
        return {
          title: 'Preço do produto',
          money: true,
          decimal: 2,
          value: getProduct(state).price,
          extraText: productName,
          onConfirm: (productPrice: number) => {
            dispatch(updateSaleReducer({ productPrice }))
            dispatch(confirmProductPrice(close))
          },
          onCancel: closeAnd(resetProduct),
        }
      case is.STATUS_WAITING_PRODUCT_QUANTITY:
        return {
          title: 'Quantidade do produto',
          extraText: productName,
          onConfirm: (productQuantity: number) => {
            dispatch(updateSaleReducer({ productQuantity }))
            dispatch(confirmProductQuantity(close))
          },
          onCancel: closeAnd(resetProduct),
        }
      case is.STATUS_WAITING_PRODUCT_WEIGHT:
        return {
          title: WEIGHT_TITLES[productUnit ?? ''] ?? 'Peso do produto',
          decimal: getUnitDecimals(productUnit) || 3,
          submultipleInput: isManualFractionalProduct(getFocusedSaleProduct(sale) ?? {}),
          extraText: productName,
          onConfirm: (productQuantity: number) => {
            dispatch(updateSaleReducer({ productQuantity }))
            dispatch(confirmProductWeight(close))
          },
          onCancel: closeAnd(resetProduct),
        }
      case is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE:
        return {
          title: 'Desconto no produto',
          // What stands on the line is shown: confirmed as 0,00 it would be gone unseen.
          value: sale.lineDiscountBefore || null,
          ...unit,
          extraText: chosenName,
          onClickSymbol: switchUnit,
          onConfirm: (value: number) => dispatch(applyItemDiscount(value, close)),
          onCancel: closeAnd(cancelItemDiscountEntry),
        }
      case is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE:
        return {
          title: 'Acréscimo no produto',
          value: (chosenLine && getOwnSurcharge(chosenLine)) || null,
          ...unit,
          extraText: chosenName,
          onConfirm: (value: number) => dispatch(applyItemSurcharge(value, close)),
          onCancel: closeAnd(cancelItemSurchargeEntry),
        }

      case is.STATUS_WAITING_USER_SELLER:
        // The collector asks its waiters for login and password instead.
        if (settings.general.saleModel === is.SALEMODEL_PRESALECOLLECTOR && settings.presale.requireSellerPassword) {
          return null
        }
        return {
          title: 'Informe o vendedor',
          mask: CODE_MASK,
          onConfirm: code => closeAnd(() => selectSellerByCode(code))(),
          onCancel: closeAnd(skipSeller),
        }
      case is.STATUS_WAITING_PRESALE_IDENTIFICATOR:
        return {
          title: `Informe ${withArticle(sale.preSaleTerm)}`,
          mask: CODE_MASK,
          onConfirm: preSaleIdentificator => {
            if (!preSaleIdentificator) return
            close()
            dispatch(updateSaleReducer({ preSaleIdentificator }))
            dispatch(insertPreSale())
          },
          onCancel: leavePreSale,
        }
      case is.STATUS_WAITING_PRESALE_PLACE:
        return {
          title: `Informe ${withArticle(sale.preSalePlaceTerm || 'local')}`,
          mask: CODE_MASK,
          onConfirm: place => place && closeAnd(() => setPreSalePlace(place))(),
          onCancel: leavePreSale,
        }
      case is.STATUS_WAITING_SERVICE_ORDER_CODE:
        return {
          title: 'Informe o número da OS',
          mask: '9'.repeat(SERVICE_ORDER_CODE_LENGTH),
          onConfirm: (code: string) => Number(code) > 0 && closeAnd(() => loadServiceOrder(code))(),
          onCancel: closeAnd(cancelServiceOrderEntry),
        }
      default:
        return null
    }
  }
}

function nameLoyalty({ fidelity, vip }: AppState['HelperSettings']): string {
  if (!vip.active) return 'fidelidade'
  return fidelity?.active ? 'fidelidade e preço VIP' : 'preço VIP'
}

const WEIGHT_TITLES: Record<string, string | undefined> = {
  MT: 'Metragem do produto',
  LT: 'Mililitragem do produto',
  ML: 'Mililitragem do produto',
}

/** The product that a question is about: a line of the sale, or one on its way into it. */
function getProduct({ SceneSale }: AppState) {
  const product = getFocusedSaleProduct(SceneSale)
  const name = product && ('product_name' in product ? product.product_name : product.name)
  return { name: name ? escapeHtml(name) : null, unit: product?.unit, price: product?.price }
}

/** The line that gets a discount or a surcharge. */
function getChosenLine({ productList, selectedProductListIndex, selectedProductInternalUuid }: SceneSaleState) {
  const line = productList.find(({ internal_uuid }) => internal_uuid === selectedProductInternalUuid)
  return line ?? productList[selectedProductListIndex ?? -1]
}

/** Opens the question of a confirming status. Its buttons do what the keys do. */
export function showStatusConfirmation(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const press = (keyAction: KeyAction) => () => dispatch(handleSaleKeyPress({ keyAction }))
    const ask = (no: DialogButton, yes: DialogButton) =>
      dispatch(
        dialogShow({
          title: 'Confirmação',
          text: sale.interactiveMachine,
          buttons: [
            { ...no, hotkey: 'escape', onClick: press('CANCEL') },
            { ...yes, hotkey: 'enter', onClick: press('CONFIRM') },
          ],
        }),
      )

    switch (sale.saleStatus) {
      case is.STATUS_CONFIRMING_EXIT:
      case is.STATUS_CONFIRMING_BILL_BUDGET:
      case is.STATUS_CONFIRMING_FINISH_DOCUMENT:
      case is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT:
      case is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT:
        ask({ text: 'Cancelar', color: 'danger', icon: 'undo' }, { text: 'Confirmar', color: 'success', icon: 'check' })
        return
      case is.STATUS_CONFIRMING_PRODUCT_CANCELATION:
      case is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION:
      case is.STATUS_CONFIRMING_PRESALE_DELETION:
      case is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION:
        ask({ text: 'Voltar', color: 'light', icon: 'undo' }, { text: 'Confirmar', color: 'danger', icon: 'check' })
        return
      case is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ:
      case is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT:
        ask({ text: 'Não', color: 'danger', icon: 'thumbs-down' }, { text: 'Sim', color: 'success', icon: 'thumbs-up' })
        return
      case is.STATUS_CONFIRMING_DOCUMENT_PRINT:
        dispatch(askToPrint(press))
        return
      case is.STATUS_WAITING_PAYMENT_CHANGE:
        dispatch(showChangeDialog())
        return
      case is.STATUS_WAITING_CONSUMPTION_TYPE:
        dispatch(askConsumptionType())
        return
      case is.STATUS_WAITING_PRIORITY_TYPE:
        dispatch(askPriorityType())
        return
      case is.STATUS_WAITING_PROMOTION_MISSING:
        dispatch(showPromotionMissingAlert())
        return
    }
  }
}

/** At the self-checkout the customer may already have left: after a while nobody is asked any more. */
function askToPrint(press: (action: KeyAction) => () => unknown): AppThunk {
  return (dispatch, getState) => {
    const { general, hotkey } = getState().HelperSettings
    const isSelfCheckout = general.saleModel === is.SALEMODEL_SELFCHECKOUT
    const timer = isSelfCheckout ? window.setTimeout(() => dispatch(dialogHide()), SELF_CHECKOUT_PRINT_MS) : undefined
    const answer = (action: KeyAction) => () => {
      window.clearTimeout(timer)
      return press(action)()
    }
    const emailKey = keyCodeToChar(Number(hotkey.INFORM_EMAIL)) || undefined
    dispatch(
      dialogShow({
        title: 'Impressão do cupom',
        text: 'Deseja efetuar a impressão do cupom da venda?',
        buttons: [
          isSelfCheckout
            ? { text: 'Não imprimir', color: 'success', icon: 'ban', hotkey: 'enter', onClick: answer('CANCEL') }
            : { text: 'Não', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: answer('CANCEL') },
          {
            text: 'Sim, imprimir',
            color: isSelfCheckout ? 'light' : 'success',
            icon: 'print',
            ...(!isSelfCheckout && { hotkey: 'enter' }),
            onClick: answer('CONFIRM'),
          },
          {
            text: 'Enviar por e-mail',
            color: 'primary',
            icon: 'envelope',
            hotkey: emailKey,
            onClick: answer('INFORM_EMAIL'),
          },
        ],
      }),
    )
  }
}
