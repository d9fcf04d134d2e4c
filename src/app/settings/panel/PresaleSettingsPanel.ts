/*
 * Describes the presale settings, with most labels written as templates that are filled with the
 * store's own word for a presale. A label function receives the panel context, reads the term from
 * the settings, picks the matching Portuguese gender and escapes the result. The fields are split
 * into screen, seller, order and device groups, narrowed by sale model, platform and other presale
 * settings. The card title is built the same way, so it follows the configured term too.
 */
import { escapeHtml, isMasculineWord } from '@/helper/Function/text'
import { all, atCounter, either, isOn, onDesktop, sells, takesOrders } from '@/settings/field/conditions'
import { check, hint, type SettingsPanel, select, text, when } from '@/settings/field/fields'
import type { PanelContext } from '@/settings/field/PanelContext'
import * as is from '@/type/sale'
import { hasSellerControl, SellerControlHint } from './SellerControlHint'

/** Puts the store's word for a presale in place of {term}, and chooses in {o/a} the form that goes with its gender. */
function fillTerm(template: string, { settings }: PanelContext): string {
  // A missing term becomes an empty string, so the text is still produced, with nothing where the
  // word would stand.
  const term = String(settings.presale.term ?? '')
  // With the term "comanda" judged feminine, "{os/as} {term}s" becomes "as comandas": the first
  // braces yield their second half, the next yield the term, and the "s" outside is kept as plain
  // text. Halves may contain spaces, as in "{o próximo/a próxima}", but neither may be empty.
  // Using a function as the replacement also means a "$" in the term is inserted literally.
  return template.replace(/\{(?:term|([^/}]+)\/([^}]+))\}/g, (_, masculine?: string, feminine = '') => {
    // The capture groups stay undefined when the match is "{term}" itself, which is what tells it
    // apart from a gender pair.
    if (masculine === undefined) return term
    return isMasculineWord(term) ? masculine : feminine
  })
}

/** A label with the term in it, which is text from outside. */
const withTerm = (template: string) => (context: PanelContext) => escapeHtml(fillTerm(template, context))

/**
 * The waiter's sale model is not treated as part of `atCounter` in the lists below, so fields
 * wanted in both places combine the two conditions.
 */
const isCollector = sells(is.SALEMODEL_PRESALECOLLECTOR)
/**
 * Used twice in the order group: for the production item restriction, and as the extra requirement
 * before self-checkout gets the consumption and priority questions.
 */
const generatesPreSales = isOn('presale.generatePreSaleOnFinalizeSale')

/**
 * Closing on an empty Enter needs both the traditional sale model and a screen kept exclusively
 * for presales, so changing either one removes the option.
 */
const SCREEN = [
  ...when(atCounter, [
    select(
      'presale.managerPreSalesLayout',
      'Layout da tela de gerenciamento',
      context => [
        ['card', fillTerm('Exibir {o/a}s {term}s em formato de cartões', context)],
        ['list', fillTerm('Exibir {o/a}s {term}s em lista', context)],
      ],
      { isWide: true },
    ),
    check('presale.keepOnlyPreSaleWorking', withTerm('Manter tela de vendas exclusiva para {term}s.')),
  ]),
  check(
    'presale.closeOnEmptyEnter',
    withTerm('Enter com o campo vazio fecha {o/a} {term} (grava e volta para informar {o próximo/a próxima}).'),
    { isShown: all(sells(is.SALEMODEL_TRADITIONAL), isOn('presale.keepOnlyPreSaleWorking')) },
  ),
  check('presale.showOnlyOpenedPreSales', withTerm('Exibir apenas {os/as} {term}s que estão em aberto.'), {
    isShown: isCollector,
  }),
]

/**
 * The outer condition admits counter and waiter terminals, then single fields narrow it again: two
 * are for the counter and the password is for the waiter model. The tick boxes are enabled only
 * with seller control, and the shared hint closes the group.
 */
const SELLERS = when(either(atCounter, isCollector), [
  check('presale.askUserSeller', withTerm('Perguntar o vendedor ao iniciar {um novo/uma nova} {term}.'), {
    isEnabled: hasSellerControl,
  }),
  check(
    'presale.neverAskSellerAtCashier',
    withTerm('Não perguntar o vendedor no caixa ao abrir {o/a} {term} (o vendedor vem do garçom ou do cadastro).'),
    { isEnabled: hasSellerControl, isShown: atCounter },
  ),
  check(
    'presale.askUserSellerEveryOpening',
    withTerm(
      'Perguntar o vendedor sempre que abrir {o/a} {term}, mesmo que já tenha vendedor (o vendedor principal não muda; vale para os itens lançados).',
    ),
    { isEnabled: hasSellerControl, isShown: atCounter },
  ),
  check(
    'presale.requireSellerPassword',
    withTerm('Exigir a senha do vendedor ao identificá-lo {no/na} {term} (terminal compartilhado).'),
    { isEnabled: hasSellerControl, isShown: isCollector },
  ),
  SellerControlHint,
])

/**
 * The consumption and priority questions apply at the counter unconditionally, but on
 * self-checkout only if finishing a sale also generates a presale.
 */
const ORDERS = [
  check('presale.filterListByDevice', withTerm('Listar apenas {os/as} {term}s criadas pelo dispositivo.')),
  check(
    'general.allowOfflinePresalePayment',
    withTerm('Permitir cobrar {os/as} {term}s sem conexão neste dispositivo (balcão de pagamento).'),
  ),
  check('presale.printUserAndTerminalOnPayment', 'Imprimir o operador e terminal no cupom de pagamento.'),
  check('presale.generatePreSaleOnFinalizeSale', withTerm('Gerar {term} autonumerad{o/a} ao finalizar uma venda.')),
  check('presale.generatePreSaleOnlyWithProductionItem', 'Apenas quando houver item de local de produção na venda.', {
    isShown: generatesPreSales,
  }),
  ...when(either(atCounter, all(sells(is.SALEMODEL_SELFCHECKOUT), generatesPreSales)), [
    check('presale.askConsumptionTypeOnSelfCheckout', 'Perguntar se o consumo é no local ou para viagem.'),
    check('presale.askPriorityType', 'Perguntar se o atendimento é normal ou prioritário.'),
  ]),
  check('presale.autoImportCustomerCpfCnpj', withTerm('Auto preencher o CPF/CNPJ do cliente ao carregar {term}.')),
]

/**
 * The turnstile fields and the micro terminal switch are limited to the desktop. The settings that
 * follow depend on the server switch alone, and the scale's serial parameters additionally on the
 * scale switch. Those parameters are stored as strings, including the numeric ones.
 */
const DEVICES = [
  ...when(onDesktop, [
    select('presale.ticketGateModel', 'Modelo da catraca de saída', [
      ['', ''],
      ['henry', 'Henry'],
    ]),
    text('presale.ticketGateDirName', 'Diretório de comunicação', { isShown: isOn('presale.ticketGateModel') }),
    check('presale.microTerminalServer', 'Ativar servidor para micro terminais.'),
  ]),
  ...when(isOn('presale.microTerminalServer'), [
    check('presale.microTerminalBalanceActive', 'Ativar balanças conectadas aos micros terminais.'),
    ...when(isOn('presale.microTerminalBalanceActive'), [
      select('presale.microTerminalBalanceBaudRate', 'Baud rate', [
        ['1200', '1200 bps'],
        ['2400', '2400 bps'],
        ['4800', '4800 bps'],
        ['9600', '9600 bps'],
        ['19200', '19200 bps'],
        ['38400', '38400 bps'],
        ['57600', '57600 bps'],
        ['115200', '115200 bps'],
      ]),
      select('presale.microTerminalBalanceDataBits', 'Data bits', [
        ['5', '5 bits'],
        ['6', '6 bits'],
        ['7', '7 bits'],
        ['8', '8 bits'],
      ]),
      select('presale.microTerminalBalanceParity', 'Paridade', [
        ['0', 'Nenhum'],
        ['1', 'Ímpar'],
        ['2', 'Par'],
        ['3', 'Marca'],
        ['4', 'Espaço'],
      ]),
      select('presale.microTerminalBalanceStopBits', 'Stop bits', [
        ['1', '1 bit'],
        ['2', '2 bits'],
      ]),
    ]),
    hint(context => `IP atual: ${escapeHtml(context.ipAddress ?? '(sem rede)')}`),
  ]),
]

/**
 * The fixed title names the panel, while the card title comes from the store's term. `SELLERS` is
 * passed as a group directly because the conditional list is its whole content.
 */
export const PresaleSettingsPanel: SettingsPanel = {
  key: 'presale',
  title: 'Pré-venda',
  icon: 'check-to-slot',
  isShown: all(takesOrders, isOn('presale.active')),
  cards: [{ title: withTerm('{term}'), groups: [SCREEN, SELLERS, ORDERS, DEVICES] }],
}
