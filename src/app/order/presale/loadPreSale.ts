import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { parseNumber } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { cachePreSaleItems, getCachedPreSale } from '@/order/portal/preSaleCache'
import { fetchPreSaleItems } from '@/order/portal/preSaleCalls'
import { isAborted, showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { MISSING_ITEMS, type PreSaleItems } from '@/order/portal/readPreSaleAnswers'
import { withoutPayments } from '@/order/rules/comandaRows'
import { normalizeForecastDate } from '@/order/rules/forecastDate'
import { parsePortalFlag, parseYesFlag } from '@/order/rules/orderSettings'
import { getPaymentsOf, getPreSaleType, isInBill } from '@/order/rules/preSaleBill'
import { reopenLines } from '@/order/rules/reopenLines'
import { revertVerantisBenefit } from '@/payment/club/verantis/verantisBenefit'
import { recallCustomerPriceList } from '@/payment/customer/customerPriceList'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getSaleTotals } from '@/sale/state/getSaleTotals'
import { withGuest } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { shouldAutoApply10Percent } from '@/sale/totals/serviceFee'
import { toCents } from '@/sale/totals/splitCents'
import type { UserRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale, PromotionSummary, ReturnableProduct, SaleChange, SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_SALE,
  PRESALETYPE_DEFAULT,
  PRESALETYPE_DELIVERY,
  PRESALETYPE_ERP,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  type PreSaleType,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { continuePreSaleOpening } from './continuePreSaleOpening'
import { resolveErpPreSaleItems } from './resolveErpPreSaleItems'

export interface LoadPreSaleOptions {
  /** The local copy will not do. */
  forceOnline?: boolean
  resetOnError?: boolean
  keepSellerAsked?: boolean
}

type Opened = PreSaleItems &
  Pick<PreSale, 'itemsUpdate'> & {
    /** The lines as they were read, before the sale made them its own. */
    read: SaleProduct[]
    isFromCache: boolean
    seller: UserRecord | null
  }

/**
 * Opens a presale into the sale, or with `keepPayments` joins it to the bill; false when it could not. Its lines keep the price at
 * which they were ordered.
 */
export function loadPreSale(
  given?: PreSale | null,
  keepPayments = false,
  { forceOnline = false, resetOnError = true, keepSellerAsked = false }: LoadPreSaleOptions = {},
): AppThunk<Promise<boolean>> {
  const load: AppThunk<Promise<boolean>> = async (dispatch, getState) => {
    const { selectedPreSale, preSaleType } = getState().SceneSale
    try {
      const chosen = given ?? selectedPreSale
      if (!chosen) throw new Error('Nenhuma pré-venda selecionada para carregar.')
      const listed = { ...chosen, presaletype: chosen.presaletype || preSaleType }
      const opened = await dispatch(awaitPortal(() => readForSale(getState(), listed, keepPayments, forceOnline)))
      if (dispatch(isSaleOver())) return false

      const { SceneSale: sale, HelperSettings: settings } = getState()
      const preSale = {
        ...listed,
        // Old lines under a newer stamp would overwrite what a waiter added, once the Portal is back.
        ...(opened.isFromCache && { update: opened.itemsUpdate }),
        totalquantity: parseNumber(opened.totalquantity) ?? listed.totalquantity,
      }
      const joins = keepPayments && sale.preSaleListForPayment.length > 0
      dispatch(
        updateSaleReducer({
          // The first guest's details stay; the others keep their own.
          ...(!joins && describePreSale(getState(), preSale, opened)),
          ...(keepPayments ? joinBill(sale, preSale, opened) : startBill(sale, preSale, opened)),
          preSaleType: getPreSaleType(preSale),
          // The sale before may have been a budget: finished as one, the guest's bill would be gone unpaid.
          ...(!joins && !billsBudgets(settings) && { operation: OPERATION_SALE }),
          preSaleIdentificator: preSale.identificator ?? '',
          origin: preSaleType === PRESALETYPE_ERP ? 'erp' : null,
          preSaleCacheOffline: opened.isFromCache,
          saleStatus: STATUS_WAITING_PRODUCT,
          ...(settings.presale.askUserSellerEveryOpening && !keepSellerAsked && { userSellerAsked: false }),
        }),
      )
      // Read again after a refused save, the sale has the list, and `offerPreSaleReload` still holds what was entered since.
      if (!joins && !opened.isFromCache && !forceOnline) await dispatch(recallCustomerPriceList())
      if (dispatch(isSaleOver())) return false
      await dispatch(continuePreSaleOpening())
      return true
    } catch (error) {
      if (isAborted(error) || dispatch(isSaleOver())) return false
      if (resetOnError) await dispatch(resetSaleState())
      dispatch(showPreSaleFailure('Erro ao carregar pré-venda', error))
      return false
    }
  }
  return async dispatch => (await dispatch(runSaleCommand(load))) ?? false
}

const billsBudgets = ({ budget }: HelperSettings) => budget.keepOnlyBudgetWorking && budget.enablePayment

async function readForSale(
  state: AppState,
  preSale: PreSale,
  keepPayments: boolean,
  forceOnline: boolean,
): Promise<Opened> {
  const { idpresale, presaletype, iduserseller, usersellername } = preSale
  const mayUseCache = state.HelperSettings.general.allowOfflinePresalePayment && !forceOnline
  const read = await readItems(preSale, mayUseCache)
  const items = withoutClubCashback(read, state.HelperSettings)
  const lines = await resolveErpPreSaleItems(state, presaletype, items.productList)
  // Chosen again, a presale stays in the bill as it is. A dish that only the copy knows would pass for paid.
  const isKept = keepPayments && isInBill(state.SceneSale, preSale)
  if (!read.isFromCache && !isKept) await cachePreSaleItems(preSale, read.productList, read.paymentList)
  // An order that is paid in full stays as it was paid.
  const isPaid = isPaidAsOrdered(items, getPreSaleType(preSale))
  const feeComesAgain =
    isWaived(preSale, items) || shouldAutoApply10Percent(state.HelperSettings, getPreSaleType(preSale), true)
  const unknownSeller = { iduser: iduserseller, name: usersellername } as UserRecord
  return {
    ...items,
    productList: (isPaid ? lines : reopenLines(revertVerantisBenefit(lines), feeComesAgain)).map(line => ({
      ...line,
      idpresale,
      // The guest keeps his VIP price, although nobody knows him here yet.
      ...(line.total_vip_discount && { vip_promotions: null }),
    })),
    read: read.productList,
    paymentList: items.paymentList.map(payment => ({
      ...payment,
      idpresale,
      from_presale: true,
      of_open_bill: !isPaid,
    })),
    seller: iduserseller ? ((await db.user.get(iduserseller)) ?? unknownSeller) : null,
  }
}

/** The club's transaction ended when the presale was put away: the next way to the payment gives its cashback anew. */
function withoutClubCashback<Items extends PreSaleItems>(items: Items, { mercafacil }: HelperSettings): Items {
  const cashback = mercafacil?.active ? String(mercafacil.idpaymentmethodCashback) : null
  return { ...items, paymentList: items.paymentList.filter(({ idpaymentmethod }) => idpaymentmethod !== cashback) }
}

/** On a comanda too much is paid once a dish was sent back: that is a bill to settle. */
function isPaidAsOrdered({ productList, paymentList }: PreSaleItems, presaletype: PreSaleType): boolean {
  const { totalRemaining, totalChange = 0 } = getSaleTotals({ productList, paymentList })
  const excess = toCents(totalChange) - sumBy(paymentList, payment => toCents(payment.change))
  return paymentList.length > 0 && totalRemaining === 0 && (presaletype !== PRESALETYPE_DEFAULT || excess <= 0)
}

async function readItems(preSale: PreSale, mayUseCache: boolean): Promise<Omit<Opened, 'seller' | 'read'>> {
  if (mayUseCache && navigator.onLine === false) {
    const offline = 'Comanda indisponível offline. Conecte à internet para carregá-la ao menos uma vez.'
    return readCachedItems(preSale, new Error(offline))
  }
  try {
    return { ...(await fetchPreSaleItems(preSale)), isFromCache: false }
  } catch (error) {
    if (getErrorMessage(error) === MISSING_ITEMS) {
      const name = `'${preSale.idpresale}' do tipo '${preSale.presaletype}'`
      reportError('high', 'presale', `Não foi possível carregar a lista de produtos da pré-venda ${name}.`)
    }
    if (mayUseCache) return readCachedItems(preSale, error)
    throw error
  }
}

async function readCachedItems({ idpresale }: PreSale, failure: unknown): Promise<Omit<Opened, 'seller' | 'read'>> {
  const row = await getCachedPreSale(idpresale)
  if (!row?.productList || row.consumedByDocument) throw failure
  return {
    productList: row.productList,
    paymentList: row.paymentList ?? [],
    itemsUpdate: row.itemsUpdate,
    isFromCache: true,
  } as unknown as Opened
}

/** What the presale says about its guest, its seller and its delivery. */
function describePreSale(
  { SceneSale: sale, HelperSettings: { presale: settings } }: AppState,
  preSale: PreSale,
  { seller }: Pick<Opened, 'seller'>,
): SaleChange {
  return {
    saleNote: preSale.note ?? '',
    deliveryForecast: normalizeForecastDate(preSale.forecastdeliverydate),
    inStorePickup: preSale.presaletype === PRESALETYPE_DELIVERY && parseYesFlag(preSale.instorepickup),
    salePriority: parsePortalFlag(preSale.priority),
    ...withGuest(sale, preSale, settings.autoImportCustomerCpfCnpj !== false),
    userSeller: seller,
  }
}

const isWaived = (preSale: PreSale, { surchargewaived }: Pick<PreSaleItems, 'surchargewaived'>) =>
  parsePortalFlag(surchargewaived ?? preSale.surchargewaived)

function withoutKnown({ paymentList }: Opened, known: SalePayment[], { idpresale }: PreSale): SalePayment[] {
  return withoutPayments(paymentList, getPaymentsOf(known, idpresale))
}

/** The vouchers that paid a part of it. The Portal answers some numbers as text. */
function getReturnableVouchers({ productList }: Opened): ReturnableProduct[] {
  const vouchers = productList.flatMap(line => line.returnableVouchers ?? [])
  return vouchers.map(voucher => ({
    ...voucher,
    quantity: parseNumber(voucher.quantity) ?? 0,
    used: parseNumber(voucher.used),
    returned: parseNumber(voucher.returned),
    price: parseNumber(voucher.price) ?? 0,
  }))
}

/** The coupon tells what the methods of earlier payments gave or took. A part of a payment would tell it of the whole. */
function recallPaymentTexts({ promotionSumary }: SceneSaleState, payments: readonly SalePayment[]): PromotionSummary {
  const texts = payments.flatMap(payment =>
    payment.split_reference ? [] : (payment.paymentmethod_adjustment_line ?? []),
  )
  return { ...promotionSumary, [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: texts }
}

const asRead = (preSale: PreSale, { read }: Opened): PreSale => ({
  ...preSale,
  asRead: { lines: read, update: preSale.update },
})

function startBill(sale: SceneSaleState, preSale: PreSale, opened: Opened): SaleChange {
  // Read again after a refused save, the bill keeps the money that was taken here, whether the Portal knows of it or not.
  const taken = isInBill(sale, preSale) ? sale.paymentList.filter(payment => !payment.from_presale) : []
  const paymentList = [...withoutKnown(opened, taken, preSale), ...taken]
  return {
    productList: opened.productList,
    returnableProductList: getReturnableVouchers(opened),
    paymentList,
    promotionSumary: recallPaymentTexts(sale, paymentList),
    selectedPreSale: preSale,
    preSaleListForPayment: [asRead(preSale, opened)],
    surchargeWaived: isWaived(preSale, opened),
  }
}

function joinBill(sale: SceneSaleState, preSale: PreSale, opened: Opened): SaleChange {
  const bill = sale.preSaleListForPayment
  const previous = sale.selectedPreSale && isInBill(sale, sale.selectedPreSale) ? sale.selectedPreSale : preSale
  const lines = sale.productList.map(line => (line.idpresale ? line : { ...line, idpresale: previous.idpresale }))
  // The presale's lines are in the sale already, so it keeps the stamp under which they were read.
  const known = bill.find(({ idpresale }) => idpresale === preSale.idpresale)
  if (known) return { productList: lines, selectedPreSale: known }

  const paymentList = [...sale.paymentList, ...withoutKnown(opened, sale.paymentList, preSale)]
  return {
    productList: [...lines, ...opened.productList],
    returnableProductList: [...sale.returnableProductList, ...getReturnableVouchers(opened)],
    paymentList,
    promotionSumary: recallPaymentTexts(sale, paymentList),
    selectedPreSale: preSale,
    preSaleListForPayment: [...bill, asRead(preSale, opened)],
    surchargeWaived: isWaived(preSale, opened) && (bill.length === 0 || sale.surchargeWaived),
  }
}
