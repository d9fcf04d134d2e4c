/*
 * Ties hotkey actions to the settings that switch them on, so that a caller can name what is
 * missing when an action is unavailable. The list pairs a feature's display name with a test on
 * the settings and with the actions that depend on it. The lookup takes an action, finds its entry
 * and runs the test against the settings handed in; nothing is kept between calls. An action that
 * stands in no entry depends on no feature here.
 */
import { hasScale } from '@/helper/Function/product/hasScale'
import { isPosServiceSaleEnabled } from '@/helper/Function/product/serviceKind'
import { isFidelityOrVipActive } from '@/helper/Function/settings/loyaltySettings'
import { sendsToKitchen } from '@/order/rules/orderSettings'
import { isPromotionClubActive } from '@/sale/state/salePredicates'
import {
  CARD_FUNCTION_BALANCE_INQUIRY,
  CARD_FUNCTION_INVOICE_PAYMENT,
  isCardFunctionAvailable,
} from '@/tef/cardOperations'
import type { HelperSettings } from '@/type/HelperSettings'
import type { KeyAction } from '@/type/keyActions'

/**
 * One entry covers the actions that share the same condition; an action with a stricter condition
 * needs an entry of its own.
 */
interface Feature {
  name: string
  /**
   * Only the truthiness of the result counts, so a test may return a raw setting, and an undefined
   * one reads as off.
   */
  isOn: (settings: HelperSettings) => unknown
  /**
   * An action belongs in one entry only: the lookup stops at the first match, and a second
   * condition further down would never be tested.
   */
  actions: readonly KeyAction[]
}

/** The actions that do nothing until a feature of the settings is on. */
function listFeatures(): Feature[] {
  return [
    { name: 'Balança', isOn: hasScale, actions: ['TOGGLE_WEIGHT_SOURCE'] },
    {
      name: 'Controle de vasilhame',
      isOn: ({ general }) => general.activeReturnableControl,
      actions: ['RETURNABLE_DISCOUNT'],
    },
    { name: 'Envio de pedidos ao preparo', isOn: sendsToKitchen, actions: ['SEND_TO_PRODUCTION'] },
    {
      name: 'Localizar última venda',
      isOn: ({ general }) => general.enableLocateLastSale,
      actions: ['LOCATE_LAST_SALE'],
    },
    {
      name: 'Recuperar venda cancelada',
      isOn: ({ general }) => general.enableRecoverCancelledSale,
      actions: ['RECOVER_CANCELLED_SALE'],
    },
    {
      name: 'Devolução de vendas',
      isOn: ({ saleReturn }) => saleReturn.active,
      actions: ['START_SALE_RETURN', 'TOGGLE_RETURN_PRODUCT'],
    },
    {
      name: 'Devolução em dinheiro',
      // Needs returns as a whole and the cash option. With returns active but cash off, starting a
      // return has no missing feature, while the cash refund reports this name.
      isOn: ({ saleReturn }) => saleReturn.active && saleReturn.enableCashReturn,
      actions: ['CHOOSE_CASH_REFUND'],
    },
    { name: 'Venda de serviço (OS) no caixa', isOn: isPosServiceSaleEnabled, actions: ['LOAD_SERVICE_ORDER'] },
    {
      name: 'Observação na venda',
      // Either setting is enough: with delivery active, notes work even where the document note is
      // off.
      isOn: ({ general, delivery }) => general.enableDocumentNote || delivery.active,
      actions: ['INFORM_NOTE'],
    },
    {
      name: 'Clube de promoções (CresceVendas, Verantis ou Scanntech com CPF separado)',
      isOn: isPromotionClubActive,
      actions: ['INFORM_CPF_PROMOTION'],
    },
    {
      name: 'Fidelidade de clientes e preço VIP',
      isOn: isFidelityOrVipActive,
      actions: ['INFORM_CPF_FIDELITY'],
    },
    {
      name: 'NF-e a pedido do cliente (Ajustes > Fiscal)',
      // The two flags treat a missing value differently: fiscal must be exactly true, while the
      // button counts as on unless it is explicitly false.
      isOn: ({ fiscal }) => fiscal.active === true && fiscal.nfeOnDemandButton !== false,
      actions: ['REQUEST_NFE'],
    },
    {
      name: 'Controle de vendedores',
      isOn: ({ general }) => general.activeSellerControl,
      actions: ['INFORM_SELLER'],
    },
    { name: 'Orçamento', isOn: ({ budget }) => budget.active, actions: ['SWITCH_TO_BUDGET', 'BILL_BUDGET'] },
    {
      name: 'Pré-vendas',
      isOn: ({ presale }) => presale.active,
      actions: ['START_PRESALE', 'MANAGE_PRESALE_DEFAULT'],
    },
    { name: 'Delivery', isOn: ({ delivery }) => delivery.active, actions: ['MANAGE_PRESALE_DELIVERY'] },
    {
      name: 'Pré-vendas no ERP',
      // Looks at the external control alone, so this action can be on while the shop's own
      // presales are off.
      isOn: ({ presale }) => presale.externalControl,
      actions: ['MANAGE_PRESALE_ERP'],
    },
    {
      name: 'Vendas em espera',
      isOn: ({ waitsale }) => waitsale.active && waitsale.activePortal,
      actions: ['MANAGE_PRESALE_WAIT'],
    },
    { name: 'Convênio de clientes', isOn: ({ covenant }) => covenant.active, actions: ['CREATE_CUSTOMER'] },
    {
      name: 'Financeiro e Convênio de clientes',
      // Settings without a finance section count as off. Both parts are required, and the name
      // mentions both because the result doesn't tell which one is missing.
      isOn: ({ finance, covenant }) => finance?.active && covenant.active,
      actions: ['CUSTOMER_BILL_PAYMENT'],
    },
    { name: 'Encomendas com sinal', isOn: ({ customerOrder }) => customerOrder.active, actions: ['CUSTOMER_ORDER'] },
    {
      name: 'Controle de caixa',
      isOn: ({ cashier }) => cashier.active,
      actions: ['CASHIER_MOVEMENT', 'DELETE_CASHIER_MOVEMENT'],
    },
    {
      name: 'Controle de caixa',
      // Shares its name with the entry above but also needs the portal flag: with only the cashier
      // active, movements work and these two menu actions still report the feature as missing.
      isOn: ({ cashier }) => cashier.active && cashier.activePortal,
      actions: ['MENU_OPEN_CASHIER', 'MENU_CLOSE_CASHIER'],
    },
    {
      name: 'Abertura da gaveta a qualquer momento',
      isOn: ({ printer }) => printer.allowDrawerOpening,
      actions: ['OPEN_CASH_DRAWER'],
    },
    { name: 'TEF', isOn: ({ tef }) => tef.active, actions: ['OPEN_TEF_MENU'] },
    {
      name: 'Pagamento de fatura no TEF',
      isOn: settings => isCardFunctionAvailable(settings, CARD_FUNCTION_INVOICE_PAYMENT),
      actions: ['CARD_INVOICE_PAYMENT'],
    },
    {
      name: 'Consulta de saldo no TEF',
      isOn: settings => isCardFunctionAvailable(settings, CARD_FUNCTION_BALANCE_INQUIRY),
      actions: ['CARD_BALANCE_INQUIRY'],
    },
    { name: 'iFood', isOn: ({ ifood }) => ifood.active, actions: ['MENU_IFOOD'] },
    { name: '99Food', isOn: ({ food99 }) => food99.active, actions: ['MENU_FOOD99'] },
  ]
}

/** The name of the switched-off feature that the action needs, or null. */
export function getHotkeyMissingFeature(action: KeyAction, settings: HelperSettings | null | undefined): string | null {
  // Null has three causes: the action needs no feature, its feature is on, or there are no
  // settings yet to judge by. The settings are checked before the test runs, because the tests
  // read into their sections without a guard.
  const feature = listFeatures().find(({ actions }) => actions.includes(action))
  return settings && feature && !feature.isOn(settings) ? feature.name : null
}
