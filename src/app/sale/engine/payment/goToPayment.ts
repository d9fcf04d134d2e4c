import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { showOnSecondDisplay } from '@/device/native/showOnSecondDisplay'
import { getErrorMessage } from '@/helper/Function/errors'
import { uniqueValues } from '@/helper/Function/lists'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { formatMoney } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { printBillToPay, savePreSale } from '@/order/presale/savePreSale'
import { reopenLines, withoutPromotions } from '@/order/rules/reopenLines'
import { applyCresceVendasDiscounts } from '@/payment/club/cresceVendas/applyCresceVendasDiscounts'
import { isVerantisEnabled } from '@/payment/club/verantis/isVerantisEnabled'
import { validateVerantis } from '@/payment/club/verantis/validateVerantis'
import {
  askCustomerCpfCnpj,
  isCustomerCpfCnpjRequired,
  isRegistrationMissing,
  requiresRegisteredCustomerForAlcoholic,
} from '@/payment/customer/customerRequirements'
import { preApplyMercafacil, waitForMercafacil } from '@/payment/customer/mercafacilBenefit'
// biome-ignore lint/suspicious/noImportCycles: the way to payment opens the registration, which leads back to it
import { openCustomerRegistration } from '@/payment/customer/openCustomerRegistration'
import { verifyAlcoholicSaleCustomer } from '@/payment/customer/verifyAlcoholicSaleCustomer'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { applyVipPrices } from '@/payment/pricing/vipPrices'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { applyPromotions } from '@/sale/engine/promotion/applyPromotions'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { proposeCpfCnpj } from '@/sale/state/inputLine'
import { hasProductionPlaceItems, isPaidPreSale, isPromotionClubActive } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import { applyAutomaticServiceFee, shouldAutoApply10Percent } from '@/sale/totals/serviceFee'
import type { SaleProduct } from '@/type/SaleProduct'
import {
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  SALEMODEL_CATEGORIZED,
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_TRADITIONAL,
  STATUS_CREATING_CUSTOMER,
  STATUS_REVIEWING_CUSTOMER,
  STATUS_SHOWING_PROMOTION_SUMARY,
  STATUS_WAITING_CONSUMPTION_TYPE,
  STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRIORITY_TYPE,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_USER_SELLER,
} from '@/type/sale'
import { backToProductsFromPayment } from './backToProductsFromPayment'
import { checkSaleTotalLimit } from './checkSaleTotalLimit'
import { checkPromotionMissing } from './promotionMissing'
import { hasOtherPrices, isSaleKept, keepSaleBeforePromotions, leavePaymentPhase } from './saleBeforePromotions'

/** One thing that must be settled before money is taken; true when it stopped the sale to ask or to refuse. */
type Gate = () => AppThunk<boolean | Promise<boolean>>

/** In this order. Each question leaves a mark in the sale, so that the next call passes it. */
const GATES: readonly Gate[] = [
  checkSaleTotalLimit,
  askSeller,
  announceNearPromotions,
  askCustomer,
  askClubCustomer,
  askRegistration,
  askOrderQuestions,
  validateClubBenefit,
]

/**
 * Takes the sale from its items to the choice of payment; false when a question or a refusal stopped it. With
 * `billPrintAsked` the bill is printed there, whatever is asked on the way.
 */
export function goToPayment(): AppThunk<Promise<false | undefined>> {
  return runSaleCommand(takeSaleToPayment(), { joinAs: 'goToPayment' })
}

function takeSaleToPayment(): AppThunk<Promise<false | undefined>> {
  return async (dispatch, getState) => {
    writeNativeLog('goToPayment: Iniciando processo')
    for (const gate of GATES) {
      if (await dispatch(gate())) return false
    }
    const { selectedPreSale, billPrintAsked } = getState().SceneSale
    // Printed, the bill is saved with the prices of the payment.
    if (!selectedPreSale || billPrintAsked) return (await dispatch(enterPayment())) ? undefined : false
    writeNativeLog('goToPayment: Salvando pré-venda')
    let hasEntered = false
    await dispatch(
      savePreSale(async () => {
        hasEntered = await dispatch(enterPayment())
      }),
    )
    return hasEntered ? undefined : false
  }
}

function askSeller(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { activeSellerControl, userSellerIsRequired } = HelperSettings.general
    if (!activeSellerControl || !userSellerIsRequired || SceneSale.userSeller) return false
    dispatch(
      updateSaleReducer({ saleStatus: STATUS_WAITING_USER_SELLER, nextSaleStatus: STATUS_WAITING_PAYMENT_METHOD }),
    )
    return true
  }
}

function announceNearPromotions(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => !getState().SceneSale.billPrintAsked && (await dispatch(checkPromotionMissing()))
}

function askCustomer(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const state = getState()
    if (requiresRegisteredCustomerForAlcoholic(state)) {
      const goOn = () => dispatch(goToPayment())
      const register = (cpfCnpj: string) => dispatch(openCustomerRegistration(cpfCnpj, 'saleTotal'))
      return !(await dispatch(verifyAlcoholicSaleCustomer({ goOn, register })))
    }
    const { billPrintAsked, customerCpfCnpj } = state.SceneSale
    if (billPrintAsked || !isCustomerCpfCnpjRequired(state) || customerCpfCnpj) return false
    await dispatch(askCustomerCpfCnpj())
    return true
  }
}

/** A club would discount what the customer has already paid to a marketplace. */
function askClubCustomer(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    if (!isPromotionClubActive(HelperSettings) || SceneSale.customerCpfCnpjPromotionAsked) return false
    if (isMarketplaceSale(SceneSale)) return false
    const known = SceneSale.customerCpfCnpj
    const isOffered = known && !isVerantisEnabled(HelperSettings)
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
        customerCpfCnpjPromotionAsked: true,
        ...(isOffered && proposeCpfCnpj(known)),
      }),
    )
    return true
  }
}

function askRegistration(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { customerCpfCnpj } = getState().SceneSale
    if (!isRegistrationMissing(getState())) return false
    if (!customerCpfCnpj) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_CREATING_CUSTOMER, createCustomerModalReason: 'saleTotal' }))
      return true
    }
    await dispatch(openCustomerRegistration(customerCpfCnpj, 'saleTotal'))
    // While the Portal is away, an NF-e becomes a coupon, which needs no record.
    const { saleStatus } = getState().SceneSale
    const isOpen = saleStatus === STATUS_CREATING_CUSTOMER || saleStatus === STATUS_REVIEWING_CUSTOMER
    return isOpen || isRegistrationMissing(getState())
  }
}

const MODELS_WITH_ORDER_QUESTIONS: readonly string[] = [
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_TRADITIONAL,
  SALEMODEL_CATEGORIZED,
]

/** Where the food is eaten and whether it goes first: asked of what a kitchen makes. */
function askOrderQuestions(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { general, presale } = getState().HelperSettings
    const { consumptionTypeAsked, priorityTypeAsked, productList } = getState().SceneSale
    const asksConsumption = presale.askConsumptionTypeOnSelfCheckout && !consumptionTypeAsked
    const asksPriority = presale.askPriorityType && !priorityTypeAsked
    const reachesKitchen = general.saleModel !== SALEMODEL_SELFCHECKOUT || presale.generatePreSaleOnFinalizeSale
    const mayAsk = MODELS_WITH_ORDER_QUESTIONS.includes(general.saleModel) && reachesKitchen
    if (!mayAsk || !(asksConsumption || asksPriority) || !(await hasProductionPlaceItems(productList))) return false

    dispatch(
      updateSaleReducer(
        asksConsumption
          ? { saleStatus: STATUS_WAITING_CONSUMPTION_TYPE, consumptionTypeAsked: true }
          : { saleStatus: STATUS_WAITING_PRIORITY_TYPE, priorityTypeAsked: true, priorityTypeResumeAction: null },
      ),
    )
    return true
  }
}

/** In the payment phase the lines carry its prices: the benefit was validated for them before it began. */
function validateClubBenefit(): AppThunk<Promise<boolean>> {
  return async dispatch => !dispatch(isSaleKept()) && !(await dispatch(validateVerantis()))
}

/** Puts the prices of the payment on the lines, once, and shows what they bring, or the ways to pay; false on a failure. */
function enterPayment(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Promotions depend on prices: the sale is priced anew, as if the customer had been known from the start.
    if (dispatch(hasOtherPrices())) await dispatch(backToProductsFromPayment())
    // An order that was paid in full has its promotions and its fee, until something is owed.
    const isNewPhase = !dispatch(isSaleKept()) && !isPaidPreSale(getState().SceneSale)
    try {
      await dispatch(giveBenefits(isNewPhase))
    } catch (error) {
      reportCaughtError('high', 'terminal-sale', 'Falha ao preparar o pagamento da venda', error)
      await dispatch(leavePaymentPhase())
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
      dispatch(dialogShow({ title: 'Houve uma falha', text: escapeHtml(getErrorMessage(error)) }))
      return false
    }
    const hasSummary = getState().SceneSale.promotionSumary[PROMOTION_TRIGGER_ON_GO_TO_PAYMENT].length > 0
    dispatch(
      updateSaleReducer(
        hasSummary
          ? // Come from the payment methods, the summary would list what the chosen one gave.
            { saleStatus: STATUS_SHOWING_PROMOTION_SUMARY, lastSaleStatus: null }
          : { saleStatus: STATUS_WAITING_PAYMENT_METHOD },
      ),
    )
    if (isNewPhase) {
      await dispatch(applyAutomaticServiceFee())
      dispatch(preApplyMercafacil())
    }
    if (getState().SceneSale.billPrintAsked) {
      dispatch(updateSaleReducer({ billPrintAsked: false }))
      await dispatch(printBillToPay())
    } else if (isNewPhase) {
      await dispatch(waitForMercafacil())
    }
    return true
  }
}

function giveBenefits(isNewPhase: boolean): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (isNewPhase) await dispatch(applyBenefits())
    const { totalFinal } = getState().SceneSale
    writeNativeLog('goToPaymentFunction: Carregando meios de pagamento')
    await dispatch(loadPaymentMethodList())

    writeNativeLog('goToPaymentFunction: Enviando total da compra para o segundo display')
    showOnSecondDisplay(`Total: ${formatMoney(totalFinal)}`, 'center', 'lg')
    writeNativeLog('goToPaymentFunction: Verificando promoções')
    await dispatch(applyPromotions(PROMOTION_TRIGGER_ON_GO_TO_PAYMENT))
  }
}

/** VIP, club and wholesale prices. What they replace is kept, so that going back to the items takes them off. */
function applyBenefits(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(reopenPaidPreSales())
    dispatch(dropQuotedPromotions())
    await dispatch(spreadPaymentMethodAdjustments(null))
    dispatch(applyVipPrices())
    writeNativeLog('goToPaymentFunction: Salvando estado da venda antes de aplicar promoções')
    dispatch(keepSaleBeforePromotions())

    const clubTexts = await dispatch(applyClubDiscounts())
    writeNativeLog('goToPaymentFunction: Verificando preço atacado nos produtos')
    const wholesaleTexts = await dispatch(applyWholesalePrices())
    const texts = uniqueValues([...clubTexts, ...wholesaleTexts])
    if (texts.length === 0) return
    const { promotionSumary } = getState().SceneSale
    const summary = [...promotionSumary[PROMOTION_TRIGGER_ON_GO_TO_PAYMENT], ...texts]
    dispatch(
      updateSaleReducer({ promotionSumary: { ...promotionSumary, [PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]: summary } }),
    )
  }
}

/** An order that was paid in full was opened with its promotions and its fee. The bill has grown since, or the money went back. */
function reopenPaidPreSales(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (!sale.selectedPreSale) return
    const feeComesAgain = sale.surchargeWaived || shouldAutoApply10Percent(settings, sale.preSaleType, true)
    const productList = sale.productList.flatMap(line => (line.idpresale ? reopenLines([line], feeComesAgain) : line))
    dispatch(updateSaleReducer({ productList }))
  }
}

/** A quotation's promotions are for whoever buys all of it. */
function dropQuotedPromotions(): AppThunk {
  return (dispatch, getState) => {
    const { productList, removedProductList, budgetOringinId } = getState().SceneSale
    const isLeftOut = (line: SaleProduct) => line.cancelled && line.iddocument === budgetOringinId
    if (!budgetOringinId || ![...productList, ...removedProductList].some(isLeftOut)) return
    const bought = productList.map(line => (line.total_vip_discount ? line : withoutPromotions(line)))
    dispatch(updateSaleReducer({ productList: bought, promotionApplyedIds: [] }))
  }
}

function applyClubDiscounts(): AppThunk<Promise<string[]>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    if (!HelperSettings.crescevendas?.active || !SceneSale.customerCpfCnpjPromotion) return []
    writeNativeLog('goToPaymentFunction: Enviando documento inicial para o CresceVendas')
    try {
      return await dispatch(applyCresceVendasDiscounts())
    } catch (error) {
      // The customer pays without the club's discounts rather than not at all.
      writeNativeLog('goToPaymentFunction: Erro ao aplicar descontos do CresceVendas', 'ERROR')
      console.error('Erro ao aplicar descontos do CresceVendas:', error)
      return []
    }
  }
}
