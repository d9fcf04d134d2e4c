/*
 * Gives the text of hotkey buttons, in Portuguese and fitted to what the sale is doing. A table
 * holds either a fixed text or a function for an action; the lookup returns the fixed ones
 * straight away and, for the others, builds a context from the sale, the settings and the shop's
 * presale word with its gender. Where status, presale and operation compete, the order of the
 * checks inside a function decides which one names the button. A separate lookup supplies the
 * number of presales for the manager buttons. Everything is only read from the state, so a label
 * is right just for the state passed in.
 */
import type { AppState } from '@/core/store'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
import { isDesktopShell } from '@/helper/Function/platform'
import { isMasculineWord } from '@/helper/Function/text'
import { isDeliveryFeeMode, parsePortalFlag } from '@/order/rules/orderSettings'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import type { KeyAction } from '@/type/keyActions'
import {
  OPERATION_BUDGET,
  OPERATION_SALE_RETURN,
  PRESALETYPE_DELIVERY,
  PRESALETYPE_WAIT,
  STATUS_CUSTOMER_PAYING_BILL,
  STATUS_MANAGING_PRESALE,
  STATUS_MOVING_CASHIER,
  STATUS_SHOWING_PRODUCT_NOT_FOUND,
  STATUS_VIEWING_CASHIER_HISTORY,
  STATUS_VIEWING_CUSTOMER_STATEMENT,
  STATUS_WAITING_FOR_BALANCE_READING,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_QRCODE_PAYMENT,
} from '@/type/sale'

/** What a label can depend on. The term is this shop's word for a presale: "comanda", "mesa", … */
interface LabelContext {
  sale: AppState['SceneSale']
  settings: AppState['HelperSettings']
  term: string
  /** Chooses between the masculine and the feminine word that goes with the term. */
  agree: (masculine: string, feminine: string) => string
}

/**
 * The keys are optional, so the type checker doesn't complain about an action without a label; its
 * button then shows the bare action name.
 */
const LABELS: { readonly [Action in KeyAction]?: string | ((context: LabelContext) => string) } = {
  // The voucher text needs both the change status and the permission to print; without the
  // permission, the change status falls through to the general text.
  CONFIRM: ({ sale, term, agree }) => {
    if (sale.saleStatus === STATUS_WAITING_PAYMENT_CHANGE && sale.allowPrintPaymentChange) return 'Imprimir vale-troco'
    if (sale.saleStatus === STATUS_MANAGING_PRESALE) return `Carregar ${term} ${agree('selecionado', 'selecionada')}`
    return 'Confirmar ação'
  },
  // On the product-not-found notice the button says confirm, because there `handleSaleKeyPress`
  // reacts to CANCEL alone: it closes the notice and returns to the earlier status.
  CANCEL: ({ sale }) => {
    switch (sale.saleStatus) {
      case STATUS_WAITING_PAYMENT_METHOD:
        return 'Voltar aos produtos'
      case STATUS_MANAGING_PRESALE:
      case STATUS_CUSTOMER_PAYING_BILL:
        return 'Voltar para vendas'
      case STATUS_SHOWING_PRODUCT_NOT_FOUND:
        return 'Confirmar'
      default:
        return 'Cancelar ação'
    }
  },
  CLEAR: 'Limpar texto',
  MOVE_UP: 'Mover para cima',
  MOVE_DOWN: 'Mover para baixo',
  MOVE_LEFT: 'Mover para esquerda',
  MOVE_RIGHT: 'Mover para direita',
  BACK_TO_HOME: 'Voltar ao menu',

  MULTIPLY_PRODUCT: 'Multiplicar produto',
  SELL_BY_TOTAL_VALUE: 'Valor do item',
  // The same action takes back a payment once the sale is in a payment status, and a product
  // before that.
  CANCEL_PRODUCT: ({ sale }) => (isPaymentStatus(sale.saleStatus) ? 'Cancelar pagamento' : 'Cancelar produto'),
  EDIT_PRODUCT: 'Editar produto',
  PRODUCT_DISCOUNT: 'Desconto por item',
  PRODUCT_SURCHARGE: 'Acréscimo por item',
  // Names what a press switches to, not the present source: while the scale is being read, it
  // offers typing.
  TOGGLE_WEIGHT_SOURCE: ({ sale }) =>
    sale.saleStatus === STATUS_WAITING_FOR_BALANCE_READING ? 'Digitar peso' : 'Ler na balança',
  CONSULT_PRICE: 'Consultar preço',
  SEARCH_PRODUCT_BY_NAME: 'Buscar produto por nome',
  INFORM_PRODUCT_NOTE: 'Observação no produto',
  RETURNABLE_DISCOUNT: 'Desconto em vasilhame',

  // The surcharge doubles as the delivery fee, depending on the settings together with the type of
  // the presale.
  APPLY_SURCHARGE: ({ sale, settings }) =>
    isDeliveryFeeMode(settings, sale.preSaleType) ? 'Taxa de entrega' : 'Aplicar acréscimo',
  APPLY_DISCOUNT: 'Aplicar desconto',
  TEN_PERCENT_SURCHARGE: '10% de acréscimo',
  WAIVE_TEN_PERCENT_SURCHARGE: ({ sale }) => {
    // While presales are being managed, the button is about the highlighted presale, whose flag
    // comes as a portal value and has to be parsed; otherwise it is about the open sale, which
    // keeps its own flag.
    const isWaived =
      sale.saleStatus === STATUS_MANAGING_PRESALE
        ? parsePortalFlag(sale.selectedPreSale?.surchargewaived)
        : sale.surchargeWaived
    return isWaived ? 'Cobrar 10%' : 'Retirar 10%'
  },
  // Names the other mode: while a value in reais is being entered, it offers the percentage;
  // anything else offers reais.
  TOGGLE_VALUE_PERCENT: ({ sale }) =>
    sale.typeOfValueEntered === 'value' ? 'Informar valor em percentual' : 'Informar valor em reais',

  FINISH_SALE: ({ sale }) => {
    if (sale.operation === OPERATION_BUDGET) return 'Finalizar orçamento'
    return sale.operation === OPERATION_SALE_RETURN ? 'Finalizar devolução' : 'Finalizar venda'
  },
  // Delivery comes first, whatever is loaded for payment. Then the number of loaded presales
  // decides: one gives "Cancelar e voltar", two with the feminine term "comanda" give "Cancelar
  // alterações nas comandas", and none leaves the choice to the operation.
  CANCEL_OPEN_SALE: ({ sale, term, agree }) => {
    if (sale.preSaleType === PRESALETYPE_DELIVERY) return 'Cancelar pedido'
    if (sale.preSaleListForPayment.length === 1) return 'Cancelar e voltar'
    if (sale.preSaleListForPayment.length > 1) return `Cancelar alterações ${agree('nos', 'nas')} ${term}s`
    return sale.operation === OPERATION_BUDGET ? 'Cancelar orçamento atual' : 'Cancelar venda atual'
  },
  CANCEL_SALE: ({ sale, term }) => {
    // A selected presale wins over the operation: the button then deletes that presale, not the
    // previous sale or budget.
    if (sale.selectedPreSale) return `Excluír ${term}`
    return sale.operation === OPERATION_BUDGET ? 'Cancelar orçamento anterior' : 'Cancelar venda anterior'
  },
  REPRINT_SALE: ({ sale, term, agree }) => {
    // These three statuses keep their text even with a presale selected, so they have to be
    // checked before it.
    switch (sale.saleStatus) {
      case STATUS_MOVING_CASHIER:
        return 'Histórico de movimentos'
      case STATUS_MANAGING_PRESALE:
        return `Imprimir ${term} ${agree('selecionado', 'selecionada')}`
      case STATUS_WAITING_PAYMENT_METHOD:
        return 'Imprimir para pagamento'
    }
    // From here on, a selected presale hides the status: while a QR code payment is waited for,
    // the button says "Imprimir para pagamento" if a presale is selected, and "Imprimir QR-Code"
    // only if none is.
    if (sale.selectedPreSale) return 'Imprimir para pagamento'
    switch (sale.saleStatus) {
      case STATUS_VIEWING_CASHIER_HISTORY:
        return 'Reimprimir movimentação'
      case STATUS_WAITING_QRCODE_PAYMENT:
        return 'Imprimir QR-Code'
      case STATUS_CUSTOMER_PAYING_BILL:
        return 'Visualizar extrato'
      case STATUS_VIEWING_CUSTOMER_STATEMENT:
        return 'Imprimir extrato'
      default:
        return 'Reimprimir venda'
    }
  },
  SEND_TO_PRODUCTION: 'Enviar ao preparo',
  LOCATE_LAST_SALE: 'Localizar última venda',
  RECOVER_CANCELLED_SALE: 'Recuperar venda cancelada',
  START_SALE_RETURN: 'Iniciar devolução',
  CHOOSE_EXCHANGE_VOUCHER: 'Devolução: gerar vale-troca',
  CHOOSE_CASH_REFUND: 'Devolução: devolver em dinheiro',
  TOGGLE_RETURN_PRODUCT: 'Devolução: marcar/desmarcar produto',
  LOAD_SERVICE_ORDER: 'Carregar OS',
  INFORM_NOTE: ({ sale }) =>
    sale.selectedPreSale || sale.preSaleType === PRESALETYPE_DELIVERY ? 'Observação no pedido' : 'Observações',
  INFORM_CPF: 'Informar CPF',
  INFORM_CPF_PROMOTION: 'CPF para promoção',
  INFORM_CPF_FIDELITY: 'CPF fidelidade/VIP',
  INFORM_EMAIL: 'Enviar por e-mail',
  // The check wants a state with both slices, so they are put together again under their state
  // names. A sale that is already an NF-e gets the way back to the coupon.
  REQUEST_NFE: ({ sale, settings }) =>
    isNfeSale({ SceneSale: sale, HelperSettings: settings }) ? 'Voltar para cupom' : 'NF-e',
  INFORM_SELLER: 'Informar vendedor',

  SWITCH_TO_BUDGET: ({ sale }) =>
    sale.operation === OPERATION_BUDGET ? 'Alterar para venda' : 'Alterar para orçamento',
  BILL_BUDGET: 'Efetivar orçamento',

  // In the manager a press starts a new presale even with one highlighted, so the status is
  // checked before the selection. In the sale, a selected presale means that another one joins it.
  START_PRESALE: ({ sale, term, agree }) => {
    if (sale.saleStatus === STATUS_MANAGING_PRESALE) return `Iniciar ${agree('novo', 'nova')} ${term}`
    return sale.selectedPreSale ? `Incluir ${agree('outro', 'outra')} ${term}` : `Iniciar ou carregar ${term}`
  },
  SAVE_PRESALE: ({ sale, term, agree }) => {
    // A sale without a presale type is saved as a waiting sale, just like one already of that
    // type; only the remaining types use the shop's term.
    if (sale.preSaleType === null || sale.preSaleType === PRESALETYPE_WAIT) return 'Salvar venda em espera'
    if (sale.preSaleType === PRESALETYPE_DELIVERY) return 'Salvar dados do pedido'
    return `Salvar dados ${agree('do', 'da')} ${term}`
  },
  CONSULT_PRESALE: ({ term }) => `Consultar ${term}`,
  MANAGE_PRESALE_DEFAULT: ({ term }) => `Gerenciar ${term}s`,
  MANAGE_PRESALE_DELIVERY: 'Gerenciar Delivery',
  MANAGE_PRESALE_ERP: 'Pré-vendas no ERP',
  MANAGE_PRESALE_WAIT: 'Vendas em espera',

  CONSULT_CUSTOMER: 'Consultar cliente',
  CREATE_CUSTOMER: 'Cadastrar cliente',
  CUSTOMER_BILL_PAYMENT: 'Recebimento de cliente',
  CUSTOMER_ORDER: 'Encomendas com sinal',
  CUSTOMER_LAST_PURCHASES: 'Últimas compras',

  CASHIER_MOVEMENT: 'Movimentar caixa',
  DELETE_CASHIER_MOVEMENT: 'Excluir movimentação',
  OPEN_CASH_DRAWER: 'Abrir gaveta de dinheiro',
  SYNCHRONIZE: 'Sincronizar com a nuvem',
  OPEN_TEF_MENU: 'Abrir menu TEF',
  CARD_INVOICE_PAYMENT: 'Pagar fatura do cartão',
  CARD_BALANCE_INQUIRY: 'Consultar saldo do cartão',

  MENU_SALE: 'Menu: Iniciar vendas',
  MENU_LOGOUT: 'Menu: Sair',
  MENU_REPORT: 'Menu: Relatórios',
  MENU_SETTINGS: 'Menu: Configurações',
  MENU_ROTINE: 'Menu: Rotinas',
  MENU_OPEN_CASHIER: 'Menu: Abrir caixa',
  MENU_CLOSE_CASHIER: 'Menu: Fechar caixa',
  MENU_IFOOD: 'Menu: Iniciar iFood',
  MENU_FOOD99: 'Menu: Pedidos da 99Food',
  // Outside the desktop shell it returns the action's own name, the same result as an action
  // without a label, which marks it as not offered. It is a function so that the platform is asked
  // when the label is needed, not when the table is built.
  MENU_SHUTDOWN: () => (isDesktopShell() ? 'Menu: Fechar o PDV e desligar o computador' : 'MENU_SHUTDOWN'),
}

/** What the action's button says in the present state; the action's own name where it is not offered. */
export function getHotkeyLabel(action: KeyAction, state: AppState): string {
  const label = LABELS[action]
  // Fixed texts and missing entries leave here, before the term and its gender are worked out.
  if (typeof label !== 'function') return label ?? action
  const { SceneSale: sale, HelperSettings: settings } = state
  // The term depends on the type of the current presale as well as on the configured word, so it
  // is worked out anew for each label.
  const term = getPreSaleTerm(sale.preSaleType, settings.presale.term)
  // The gender is looked up only when a label calls this; labels without an agreeing word never
  // ask for it.
  const agree = (masculine: string, feminine: string) => (isMasculineWord(term) ? masculine : feminine)
  return label({ sale, settings, term, agree })
}

/** How many presales wait behind the button of a presale manager, or null. */
export function getPreSaleCounterForHotkey(action: KeyAction, { SceneSale }: AppState): number | null {
  // Null means that the action has no counter at all, which is different from a counter that
  // stands at 0.
  switch (action) {
    case 'MANAGE_PRESALE_DEFAULT':
      return SceneSale.preSaleCounterDefault
    case 'MANAGE_PRESALE_DELIVERY':
      return SceneSale.preSaleCounterDelivery
    case 'MANAGE_PRESALE_ERP':
      return SceneSale.preSaleCounterErp
    case 'MANAGE_PRESALE_WAIT':
      return SceneSale.preSaleCounterWait
    default:
      return null
  }
}
