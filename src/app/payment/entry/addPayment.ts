/*
 * Takes one payment for the sale from its amount to its entry in `paymentList`, then finalizes the
 * sale or asks for the next method. Everything that can refuse a payment runs first and throws,
 * and a single catch turns that into `interactiveError` and `onError`. Only then is the payment
 * recorded, in one state update that also uses up the method's discount or surcharge. The order
 * matters because several checks change the sale's totals, and the split into value and change
 * must see the final ones. The whole runs as a locked sale command, left early when something
 * remains.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney, isNumeric, roundDecimals } from '@/helper/Function/numbers'
import { savePreSale } from '@/order/presale/savePreSale'
import { sharePayment } from '@/order/rules/preSaleBill'
import { checkCresceVendasBalance, isCresceVendasCashback } from '@/payment/club/cresceVendas/cresceVendasCashback'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { type FinalizeOptions, safeCallback } from '@/payment/finalize/postSale'
import { keepMethodPromotions, leavePaymentMethod } from '@/sale/engine/promotion/methodPromotions'
import { leaveSaleCommand, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { withFirstNumber } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  clearPaymentMethodAdjustment,
  computePaymentMethodAdjustment,
  describePaymentMethodAdjustment,
  setPaymentMethodAdjustment,
} from '@/sale/totals/paymentMethodAdjustment'
import { toCents } from '@/sale/totals/splitCents'
import { type CardCharge, copyCharge } from '@/type/CardCharge'
import type { PaymentMethodRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import type { PaymentMethodAdjustment, SceneSaleState } from '@/type/SceneSale'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { normalizeNsu } from './normalizeNsu'
import { forgetOpenPixCharge } from './openPixCharges'
import { clearPendingPayer, type PayerData } from './payerData'

const BIN_LENGTH = 6

/**
 * What a caller may know about a payment beyond the sale's own state, such as the data of a card
 * charge or a payer. All of it is optional: a cash payment can pass nothing and live on the sale's
 * entry and chosen method.
 */
export interface AddPaymentOptions
  extends CardCharge,
    PayerData,
    Pick<SalePayment, 'acquirer' | 'customer_print' | 'store_print'> {
  /** Amount received; that of the sale's entry when absent. */
  paymentValue?: number
  /** The method it is recorded under; the chosen one when absent. */
  idpaymentmethod?: string
  /** Serves when the table has lost the method that was charged. */
  chargedMethod?: PaymentMethodRecord
  /** The method whose discount or surcharge the charge holds already, where the card itself chose the one to record. */
  termsOf?: string
  /**
   * An empty or null override falls back to the type of the method.
   */
  paymentTypeOverride?: string | null
  /**
   * Null or 0 falls back to the number of installments on the sale.
   */
  paymentInstallmentsOverride?: number | null
  iddocumentreturn?: string | null
  exchangeVoucherClosed?: boolean
  idcustomerorder?: string | null
  customerOrderCode?: string | number | null
  /** The Pix code by which it was paid. */
  pixChargeId?: string
  /**
   * Handed to `finalizeSale`, so it matters only for the payment that leaves nothing open;
   * `onRemaining` serves the other case.
   */
  onFinalizeSale?: FinalizeOptions['onSuccess']
  onRemaining?: () => unknown
  onError?: FinalizeOptions['onError']
}

/** Records one payment; the sale is finalized when nothing remains. Answers false when it is refused. */
export function addPayment(options: AddPaymentOptions = {}): AppThunk<Promise<false | undefined>> {
  // Any falsy result of the command becomes false, and success becomes undefined. Callers must
  // compare with `false` and not test for truth.
  return async dispatch => ((await dispatch(runSaleCommand(takePayment(options), { locks: true }))) ? undefined : false)
}

function takePayment(options: AddPaymentOptions): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    clearPendingPayer(getState)
    // With `||` an amount of 0 also falls back to the sale's entry.
    const amount = options.paymentValue || getState().SceneSale.paymentValue
    // Without an amount or installments the payment is refused silently: no message and no
    // `onError`.
    if (!amount || !getState().SceneSale.paymentInstallments) return false
    let checked: CheckedPayment
    try {
      // The adjustment shrinks only after all checks have passed, and still before recording,
      // because the entry copies its final cents.
      checked = await dispatch(checkPayment(amount, options))
      await dispatch(shrinkAdjustment(checked))
    } catch (error) {
      const interactiveError = getErrorMessage(error)
      dispatch(updateSaleReducer({ interactiveError }))
      safeCallback(options.onError, new Error(interactiveError, { cause: error }))
      return false
    }
    // From here on the payment counts. `totalRemaining` is read anew afterwards, since it decides
    // between finalizing and going on.
    dispatch(recordPayment(checked, options))
    if (getState().SceneSale.totalRemaining === 0) {
      // The answer is true whatever becomes of the finalization, because the payment itself was
      // taken; a failure there is reported through `onError`.
      await dispatch(finalizeSale({ onSuccess: options.onFinalizeSale, onError: options.onError }))
      return true
    }
    await dispatch(continuePaying(checked.method))
    options.onRemaining?.()
    return true
  }
}

interface CheckedPayment {
  /** The method that it is recorded under. */
  method: PaymentMethodRecord
  /**
   * The method whose adjustment may stay for this payment. It differs from `method` only when the
   * caller names another one in its options.
   */
  termsOf: string
  amounts: ReturnType<typeof splitAmount>
}

/** Throws in words when the payment can't be taken. */
function checkPayment(amount: number, options: AddPaymentOptions): AppThunk<Promise<CheckedPayment>> {
  return async (dispatch, getState) => {
    const method = await dispatch(findMethod(options))
    if (!method) throw new Error('Forma de pagamento não encontrada. Selecione novamente.')
    await dispatch(checkCashback(method, amount))
    // May take back a promotion and compute the adjustment anew, so the adjustment and the
    // remaining total are read only after it.
    await dispatch(checkCardPromotion(options.card_bin))
    const { paymentMethodAdjustment } = getState().SceneSale
    const termsOf = options.termsOf ?? method.idpaymentmethod
    // A discount or surcharge of another method must not be carried into this payment. Clearing it
    // can move the remaining total, hence the fresh read for the split.
    if (paymentMethodAdjustment && paymentMethodAdjustment.idpaymentmethod !== termsOf) {
      await dispatch(clearPaymentMethodAdjustment())
    }
    const amounts = splitAmount(amount, getState().SceneSale.totalRemaining)
    const refusal = refuseChange(amount, getState())
    if (refusal) throw new Error(refusal)
    // Written as a negation so that NaN is refused too. An amount of 0.004 passes the first test
    // in `takePayment` but rounds to 0 and ends here.
    if (!(amounts.value > 0)) throw new Error('Valor do pagamento deve ser maior que zero')
    return { method, termsOf, amounts }
  }
}

/** Null when the shop gives as much change as this amount asks for. */
export function refuseChange(amount: number, { SceneSale, HelperSettings }: AppState): string | null {
  // A limit that is not numeric means no limit. Change equal to the limit passes: with a limit of
  // 50 and 30 remaining, 80 is taken and 80.01 is refused.
  const limit = HelperSettings.general.paymentChangeLimit
  const isTooMuch = isNumeric(limit) && splitAmount(amount, SceneSale.totalRemaining).change > Number(limit)
  return isTooMuch ? `Troco deve ser menor que ${formatMoney(limit)}` : null
}

function findMethod({
  idpaymentmethod,
  chargedMethod,
}: AddPaymentOptions): AppThunk<Promise<PaymentMethodRecord | null>> {
  return async (_dispatch, getState) => {
    // The table's record comes first and `chargedMethod` only steps in when it is missing there.
    // Without an id `chargedMethod` is not looked at.
    if (idpaymentmethod) return (await db.paymentmethod.get(idpaymentmethod)) ?? chargedMethod ?? null
    const { paymentMethodList, selectedPaymentMethodIndex } = getState().SceneSale
    // With no method chosen the index becomes -1, which finds nothing and gives null.
    return paymentMethodList[selectedPaymentMethodIndex ?? -1] ?? null
  }
}

/** The club must hold the balance that its cashback spends. */
function checkCashback({ idpaymentmethod }: PaymentMethodRecord, amount: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!isCresceVendasCashback(getState(), idpaymentmethod)) return
    const { customerCpfCnpjPromotion, paymentList } = getState().SceneSale
    // The balance belongs to this number, so without it there is nothing to ask the club.
    if (!customerCpfCnpjPromotion) throw new Error('CPF/CNPJ do cliente não foi informado')
    // The club hears of what was spent only after the sale.
    const spent = sumBy(paymentList, payment => (payment.idpaymentmethod === idpaymentmethod ? payment.received : 0))
    const total = roundDecimals(spent + amount, 2)
    const question = () => checkCresceVendasBalance(getState(), customerCpfCnpjPromotion, total)
    // A failed query refuses the payment like a short balance does, but with its own message, so
    // the operator knows that trying again may help.
    const isCovered = await dispatch(underVeil('Consultando o saldo...', question)).catch(cause => {
      const message =
        'Não foi possível consultar o saldo do cliente. Tente novamente ou escolha outra forma de pagamento.'
      throw new Error(message, { cause })
    })
    if (!isCovered) throw new Error('Saldo insuficiente')
  }
}

/** What is paid, what was handed over and what goes back, in whole cents. */
export function splitAmount(amount: number, remaining: number) {
  // With 37.90 remaining, 50 gives value 37.90, received 50 and change 12.10, while 20 gives value
  // 20 and no change. The value never exceeds what remains.
  const received = roundDecimals(amount, 2)
  if (received <= remaining) return { value: received, received, change: 0 }
  return { value: remaining, received, change: roundDecimals(amount - remaining, 2) }
}

/** A promotion for certain cards does not hold for another one: its benefit is taken back before the card is recorded. */
function checkCardPromotion(cardBin: string | null | undefined): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Taken before `leavePaymentMethod`, because the method that was adjusted must still be known
    // after its benefits are gone.
    const { promotionBinList, paymentMethodAdjustment, paymentMethodList } = getState().SceneSale
    if (!promotionBinList.length) return
    // Only the first six characters are compared, so a longer card number works too. A payment
    // without a card takes no part.
    const takesPart = Boolean(cardBin) && promotionBinList.includes(String(cardBin).slice(0, BIN_LENGTH))
    // Emptied for a participating card as well, so the question is settled once and later payments
    // are not tested against it.
    dispatch(updateSaleReducer({ promotionBinList: [] }))
    if (takesPart) return
    await dispatch(leavePaymentMethod())
    const adjusted = paymentMethodList.find(
      method => method.idpaymentmethod === paymentMethodAdjustment?.idpaymentmethod,
    )
    // The adjustment was computed while the promotion held, so it is worked out again for the same
    // method without it.
    if (adjusted) await dispatch(computePaymentMethodAdjustment(adjusted))
    dispatch(
      dialogShow({
        title: 'Promoção não aplicada',
        text: 'Desculpe, o cartão informado não participa da promoção.',
      }),
    )
  }
}

/** The part of an adjustment that a partial payment earns. */
export function getPartialAdjustmentCents(
  { type, fraction, cents }: Pick<PaymentMethodAdjustment, 'type' | 'fraction' | 'cents'>,
  receivedCents: number,
): number {
  // The received cents already include the adjustment, so the base is worked back first. With 10%
  // off, 4500 received stand for 4500 / 0.9 = 5000, which earns 500: paying 45.00 settles 50.00.
  // With a 10% surcharge, 5500 / 1.1 = 5000 also gives 500.
  const earned = (receivedCents * fraction) / (type === 'discount' ? 1 - fraction : 1 + fraction)
  // Rounding must not grant more than the whole adjustment, nor turn it negative.
  return Math.min(cents, Math.max(0, Math.round(earned)))
}

/** A payment of a part earns a part of what its method gives or takes. */
function shrinkAdjustment({ termsOf, amounts }: CheckedPayment): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodAdjustment: adjustment, totalRemaining } = getState().SceneSale
    const received = toCents(amounts.received)
    // Compared in whole cents, which keeps floating-point remainders from making a full payment
    // look partial.
    const isPartial = received < toCents(totalRemaining)
    // A payment that covers everything keeps the full adjustment.
    if (!adjustment || adjustment.idpaymentmethod !== termsOf || !isPartial) return
    const cents = getPartialAdjustmentCents(adjustment, received)
    if (cents === adjustment.cents) return
    // When nothing is earned, the describing line is emptied along with the cents.
    const line = cents ? describePaymentMethodAdjustment({ ...adjustment, cents }) : ''
    await dispatch(setPaymentMethodAdjustment({ ...adjustment, cents, line }, adjustment.line))
  }
}

function recordPayment(checked: CheckedPayment, options: AddPaymentOptions): AppThunk {
  return (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const printsCommands = ['escpos', 'escdaruma'].includes(String(settings.printer.model))
    // The entry and the resets go in one update. `buildPayment` copies the adjustment into the
    // entry from the earlier snapshot, and setting it to null here keeps the next payment from
    // using it again.
    dispatch(
      updateSaleReducer({
        paymentList: [...sale.paymentList, buildPayment(checked, options, sale)],
        ...takePayersNumber(options, sale, settings),
        allowPrintPaymentChange: Boolean(checked.method.allowchangeprint) && printsCommands,
        paymentMethodAdjustment: null,
        paymentCardNsu: '',
        paymentQrCodeContent: null,
        paymentQrCodeId: null,
        interactiveError: '',
      }),
    )
    keepMethodPromotions()
    // Not only once the sale is finished: after a power cut the next start would call this Pix paid and not recorded.
    if (options.pixChargeId) forgetOpenPixCharge(options.pixChargeId)
  }
}

/**
 * Only an explicit false in the setting turns the copying off; a missing setting leaves it on. An
 * invalid number yields an empty object, and the sale keeps its own.
 */
function takePayersNumber({ customer_cpf_cnpj: number }: PayerData, sale: SceneSaleState, { general }: HelperSettings) {
  const isTaken = number && general.copyCustomerCpfCnpjToSaleOnPayment !== false
  return isTaken && (validateCpf(number) || validateCnpj(number)) ? withFirstNumber(sale, number) : {}
}

function buildPayment(
  { method, amounts }: CheckedPayment,
  options: AddPaymentOptions,
  sale: SceneSaleState,
): SalePayment {
  const { paymentMethodAdjustment: adjustment, paymentCardNsu, paymentInstallments, selectedPreSale } = sale
  // Cents become currency units, 500 giving 5. At most one of the two is other than 0.
  const earned = {
    paymentmethod_discount: adjustment?.type === 'discount' ? adjustment.cents / 100 : 0,
    paymentmethod_surcharge: adjustment?.type === 'surcharge' ? adjustment.cents / 100 : 0,
  }
  // Later keys win, so the fields written after `copyCharge` replace what it copied. Data of the
  // charge goes before that of the method, and the NSU typed on the sale serves only if the charge
  // brought none and the method requires one. Installments are cut to a whole number of at least
  // 1, so 2.9 becomes 2.
  return {
    idpaymentmethod: method.idpaymentmethod,
    name: method.name ?? '',
    type: options.paymentTypeOverride || method.type || '',
    ...amounts,
    ...copyCharge(options),
    tefmodel: options.tefmodel ?? method.tefmodel,
    acquirer: options.acquirer ?? method.acquirer,
    card_nsu: options.card_nsu ?? (method.requirensu ? normalizeNsu(paymentCardNsu) : undefined),
    customer_print: options.customer_print,
    store_print: options.store_print,
    installments: Math.max(1, Math.floor(options.paymentInstallmentsOverride || paymentInstallments)),
    idcustomer: options.idcustomer,
    customer_cpf_cnpj: options.customer_cpf_cnpj,
    customer_name: options.customer_name,
    customer_reference: options.customer_reference,
    customer_enterprise: options.customer_enterprise,
    covenant_balance: options.covenant_balance,
    covenant_limit: options.covenant_limit,
    iddocumentreturn: options.iddocumentreturn,
    exchange_voucher_closed: options.exchangeVoucherClosed ? 1 : 0,
    id_customer_order: options.idcustomerorder,
    customer_order_code: options.customerOrderCode,
    ...earned,
    paymentmethod_adjustment_line: adjustment?.line || null,
    idcashierpayment: crypto.randomUUID(),
    idpresale: selectedPreSale?.idpresale ?? null,
    shares: sharePayment(sale, { value: amounts.value, ...earned }),
  }
}

/** Something remains: the drawer takes what was paid, and the next method is asked. */
function continuePaying(method: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { general, printer } = getState().HelperSettings
    // The drawer opens only if the setting, the sale model and the method all allow it.
    const opensDrawer =
      printer.openDrawerOnPartialPayment &&
      general.saleModel !== SALEMODEL_SELFCHECKOUT &&
      paymentMethodOpensDrawer(method)
    // Kept as an object because its position says nothing once further payments follow. The match
    // below is by reference.
    const recorded = getState().SceneSale.paymentList.at(-1)
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    // The command is left before the drawer opens, so the operator does not have to wait for the
    // device.
    dispatch(leaveSaleCommand())
    if (opensDrawer && (await dispatch(openCashDrawer()))) {
      // The operator may have gone on paying while the drawer opened.
      const paymentList = getState().SceneSale.paymentList.map(payment =>
        payment === recorded ? { ...payment, drawer_opened: true } : payment,
      )
      dispatch(updateSaleReducer({ paymentList }))
    }
    // Comes after the drawer mark, so the state already holds it when the pre-sale is saved.
    if (getState().SceneSale.selectedPreSale) await dispatch(savePreSale())
  }
}
