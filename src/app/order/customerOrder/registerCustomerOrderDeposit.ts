/*
 * Takes the deposit of the order in work from the typed amount to the printed receipt. The amount
 * is asked, confirmed, and then booked once under a veil. With the cashier control on, a movement
 * is stored and its id is posted to the Portal; with it off, the post goes out alone under a new
 * UUID. A lost answer ends differently on the two ways: with a cashier the flow goes on with a
 * balance worked out here, without one the operator is told to check the order first. Drawer,
 * receipt and the return to the orders follow only when an order came back.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { underVeil } from '@/core/veil/underVeil'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { postDeposit } from '@/order/portal/customerOrderCalls'
import { watchSale } from '@/sale/state/watchSale'
import { isPortalRefusal } from '@/sync/client/portalRefusal'
import { synchronizeCashierControl } from '@/sync/upload/synchronizeCashierControl'
import type { CashierControlRecord, PaymentMethodRecord } from '@/type/database'
import type { CustomerOrder } from '@/type/orders'
import { backToCustomerOrders, printOrderReceipt, showOrderFailure } from './customerOrderViews'
import { addCustomerOrderMovement, deleteCashierMovement, requireOpenCashierForDeposit } from './depositMoney'

interface Deposit {
  order: CustomerOrder
  paymentMethod: PaymentMethodRecord
  /**
   * Rounded to two decimals and above zero when it comes from the value prompt; nothing after that
   * checks it again.
   */
  amount: number
}

/** Asks how much is paid with this method on the order in work, and has it confirmed. */
export function chooseDepositPaymentMethod(paymentMethod: PaymentMethodRecord | undefined): AppThunk {
  return (dispatch, getState) => {
    // Read once and kept by the callbacks below, so the money goes to the order named in the
    // prompt even if the selection changes while the dialogs are open.
    const order = getState().SceneSale.customerOrderSelected
    if (!order) return
    if (!paymentMethod) return showFastMessage('Nenhuma forma de pagamento disponível para receber o sinal.', 'warning')
    const onConfirm = (value: number) => {
      const amount = roundDecimals(value, 2)
      // Tested after rounding, so 0.004 counts as 0 and is refused. The negated comparison turns
      // NaN away as well.
      if (!(amount > 0)) return showFastMessage('Informe um valor maior que zero para o sinal.', 'warning')
      const question = `Confirma o sinal de ${formatMoney(amount)} em ${paymentMethod.name} para a encomenda ${order.code} (${order.customername})?`
      const register = () => dispatch(registerCustomerOrderDeposit(order, paymentMethod, amount))
      dispatch(dialogConfirm('Confirmação do sinal', escapeHtml(question), register))
    }
    const extraText = escapeHtml(`${paymentMethod.name} — encomenda ${order.code}`)
    dispatch(
      valueGetterShow({ title: 'Valor do sinal', extraText, money: true, decimal: 2, autoClose: true, onConfirm }),
    )
  }
}

export function registerCustomerOrderDeposit(
  order: CustomerOrder,
  paymentMethod: PaymentMethodRecord,
  amount: number,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Taken before the booking is awaited, so that the end of this function can tell whether the
    // operator still has the same sale.
    const isSameSale = watchSale(getState)
    const book = () => dispatch(bookDeposit({ order, paymentMethod, amount }))
    const booked = await dispatch(underVeil('Registrando o sinal...', book))
    if (!booked) return
    const opensDrawer = getState().HelperSettings.cashier.active && paymentMethodOpensDrawer(paymentMethod)
    // Not awaited: the receipt does not wait for the drawer.
    if (opensDrawer) void dispatch(openCashDrawer())
    showFastMessage('Sinal registrado com sucesso!')
    // Prints from `booked`, not `order`, because only that one carries the balance after this
    // deposit.
    dispatch(printOrderReceipt({ order: booked, kind: 'deposit', amount, paymentMethodName: paymentMethod.name }))
    if (isSameSale()) await dispatch(backToCustomerOrders())
  }
}

/** The order with its new balance. Null, and the operator knows why, when the deposit was not taken. */
function bookDeposit(deposit: Deposit): AppThunk<Promise<CustomerOrder | null>> {
  return async (dispatch, getState) => {
    let cashier: CashierControlRecord | null
    // A try of its own, so that a closed cashier gets its own title and ends the booking before
    // anything is stored or sent.
    try {
      cashier = await requireOpenCashierForDeposit(getState())
    } catch (error) {
      dispatch(showOrderFailure(error, '', 'Caixa fechado'))
      return null
    }
    try {
      // The `await` keeps a rejected booking inside this try; returning the bare promise would
      // skip the catch below.
      return await (cashier
        ? dispatch(bookInCashier(deposit, cashier))
        : postDeposit({ ...getFields(deposit), reference: crypto.randomUUID() }))
    } catch (error) {
      // Without a cashier, an error that is no refusal leaves it unknown whether the Portal took
      // the deposit. With one, `bookInCashier` has already dealt with the lost answer, so that
      // case does not arrive here.
      const isOpenOutcome = !cashier && !isPortalRefusal(error)
      const consequence = isOpenOutcome
        ? 'O sinal não foi confirmado: confira o sinal da encomenda antes de repetir.'
        : 'O sinal não foi registrado.'
      dispatch(showOrderFailure(error, consequence, 'Falha no sinal'))
      return null
    }
  }
}

/**
 * What both ways send alike. Each caller adds its own `reference`, and the cashier way its
 * `idcashiercontrol` too.
 */
function getFields({ order, paymentMethod, amount }: Deposit) {
  const { idpaymentmethod, name: paymentmethodname } = paymentMethod
  return { idcustomerorder: order.idcustomerorder, amount, idpaymentmethod, paymentmethodname }
}

/** Only a refusal takes the movement back: after a lost answer it goes up with the cashier and brings the order up to date. */
function bookInCashier(deposit: Deposit, cashier: CashierControlRecord): AppThunk<Promise<CustomerOrder>> {
  return async dispatch => {
    const { order, paymentMethod, amount } = deposit
    // Awaited before the post: if the movement can not be stored, the error leaves from here and
    // the Portal hears nothing.
    const { idcashiercontrolmovement: reference, idcashiercontrol } = await addCustomerOrderMovement(cashier, {
      operation: 'income',
      paymentMethod,
      amount,
      description: `Sinal da encomenda ${order.code} - ${order.customername}`,
      idcustomerorder: order.idcustomerorder,
    })
    try {
      return await postDeposit({ ...getFields(deposit), reference, idcashiercontrol })
    } catch (error) {
      if (isPortalRefusal(error)) {
        // Deleted before the error goes on, so the movement is gone by the time `bookDeposit` says
        // that the deposit was not registered.
        await deleteCashierMovement(reference)
        throw error
      }
      const text = `O sinal de ${formatMoney(amount)} entrou no controle de caixa, mas o Portal não confirmou agora (${escapeHtml(getErrorMessage(error))}).<br>A encomenda será atualizada sozinha na próxima sincronização do caixa.`
      dispatch(dialogShow({ title: 'Sinal lançado no caixa', text }))
      void dispatch(synchronizeCashierControl())
      // The Portal's figure is missing, so the new balance is worked out here: 10 with a deposit
      // of 25.5 gives 35.5. Rounding removes the tail that sums such as 0.1 + 0.2 leave.
      return { ...order, balance: roundDecimals(order.balance + amount, 2) }
    }
  }
}
