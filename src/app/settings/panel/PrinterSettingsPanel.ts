/*
 * Describes the printer settings, where the printer model and connection decide which later fields
 * apply. Several fields write the same key: `printer.address` can be a system printer, port,
 * network address or manufacturer, and `printer.columns` has two editors. Exclusive conditions
 * choose between them, and `also` callbacks keep dependent values consistent when the model or
 * connection changes. Apart from the activation box, the groups are wrapped in a condition on
 * `printer.active`.
 */
import { all, either, isOn, isOneOf, not, onAndroid, onDesktop, sells } from '@/settings/field/conditions'
import {
  button,
  check,
  number,
  plainOptions,
  type SelectOption,
  type SettingsPanel,
  select,
  text,
  when,
} from '@/settings/field/fields'
import * as is from '@/type/sale'
import { testCashDrawer, testPrinter } from './testPrinter'

const isThermal = isOneOf('printer.model', 'escpos', 'escdaruma')
const isInkjet = isOneOf('printer.model', 'inkjet')
/**
 * Leaves out the `screen` model, so copies, the print test and the question before printing are
 * not offered for on-screen output.
 */
const usesPaper = either(isThermal, isInkjet)
/**
 * Written as an exclusion, so it also holds for a model value outside the known list, unlike
 * `isThermal`.
 */
const drawsHighlights = not(isOneOf('printer.model', 'inkjet', 'screen'))
/**
 * Builds a condition for one connection type; the address fields each use a different type, which
 * keeps them from appearing together.
 */
const connectsBy = (connection: string) => isOneOf('printer.connection', connection)
/**
 * These three manufacturer keys take a freely typed column count. With `escpos`, `manufacturer`
 * and `gpos` the number field appears; changing `gpos` to `sunmi` brings back the fixed list.
 */
const hasOwnWidth = all(isThermal, connectsBy('manufacturer'), isOneOf('printer.address', 'gpos', 'gs300', 'sk210'))

const MODELS: SelectOption[] = [
  ['screen', 'Exibir em tela'],
  ['escpos', 'ESC/POS'],
  ['escdaruma', 'ESC/Daruma'],
  ['inkjet', 'Jato de tinta', onDesktop],
]

/**
 * Bluetooth is offered on Android and wherever the platform is not a desktop, while the system and
 * local port entries need a desktop.
 */
const CONNECTIONS: SelectOption[] = [
  ['system', 'Sistema operacional', onDesktop],
  ['localport', 'Porta local', onDesktop],
  ['bluetooth', 'Bluetooth', either(onAndroid, not(onDesktop))],
  ['network', 'Rede local'],
  ['manufacturer', 'Fabricante', onAndroid],
]

/**
 * The generated entries run from `com1` to `com10`, as the index starts at 0 and is raised by one.
 * The return type on the callback makes TypeScript check each array as an option tuple with its
 * condition.
 */
const PORTS: SelectOption[] = [
  ['', ''],
  ['m10', 'M10', onAndroid],
  ['sunmi', 'Sunmi', onAndroid],
  ...Array.from({ length: 10 }, (_, index): SelectOption => [`com${index + 1}`, `COM${index + 1}`, not(onAndroid)]),
]

/**
 * `gpos`, `gs300` and `sk210` are also listed in `hasOwnWidth`, so renaming one of these values
 * means changing both places.
 */
const MANUFACTURERS: SelectOption[] = [
  ['', ''],
  ['clover', 'Clover POS'],
  ['m10', 'Elgin M10'],
  ['m11', 'Elgin M11'],
  ['gpos', 'Gertec GPOS'],
  ['gs300', 'Gertec GS300'],
  ['sk210', 'Gertec SK210'],
  ['sunmi', 'TecToy Sunmi'],
]

/**
 * The order follows the dependencies: the model decides whether a connection can be chosen, and
 * the connection decides which editor is used for the address.
 */
const DEVICE = [
  select('printer.model', 'Tipo de impressão', MODELS, {
    // The connection field is shown for thermal printers only, so an inkjet has to be moved to
    // `system` here. Otherwise an earlier `network` choice would remain, and the address field
    // would ask for an IP instead of listing system printers.
    also: model => (model === 'inkjet' ? { printer: { connection: 'system' } } : {}),
  }),
  number('printer.columns', 'Colunas', { whole: true, isShown: hasOwnWidth }),
  select('printer.columns', 'Colunas', plainOptions('', '32', '38', '48', '56'), { isShown: not(hasOwnWidth) }),
  select('printer.connection', 'Modo de comunicação', CONNECTIONS, {
    isShown: isThermal,
    // The address changes meaning with the connection, so it is cleared on every change; a network
    // address left behind would otherwise be read as a port or printer name.
    also: () => ({ printer: { address: '' } }),
  }),
  ...when(usesPaper, [
    select('printer.address', 'Impressora', context => plainOptions('', ...context.systemPrinters), {
      isShown: connectsBy('system'),
    }),
    select('printer.address', 'Impressora', [['', 'Primeira conectada']], {
      isShown: connectsBy('bluetooth'),
      // Permanently disabled, as its one option stands for the first connected printer. Its empty
      // value matches the address left after a change of connection.
      isEnabled: () => false,
    }),
    select('printer.address', 'Porta', PORTS, { isShown: connectsBy('localport') }),
    text('printer.address', 'Endereço de IP', { isShown: connectsBy('network') }),
    select('printer.address', 'Fabricante', MANUFACTURERS, { isShown: connectsBy('manufacturer') }),
  ]),
  number('printer.fontSize', 'Tamanho da fonte', { isShown: isInkjet }),
  ...when(isThermal, [
    number('printer.maginBeforeCut', 'Margem antes do corte automático', {
      note: 'Linhas em branco no fim do cupom. A impressora já avança o papel até a lâmina sozinha, use apenas para folga extra.',
    }),
    number('printer.maginAfterCut', 'Margem depois do corte automático', {
      note: 'Linhas avançadas depois do corte, já no próximo cupom. Não recupera nada do cupom cortado.',
    }),
    number('printer.lineSpacing', 'Espaçamento entre as linhas', { whole: true }),
  ]),
  number('printer.salePrintCopies', 'Vias de impressão', { whole: true, isShown: usesPaper }),
]

/**
 * Printing the PLU instead of the EAN depends on the product code being printed at all, since it
 * only changes which code appears.
 */
const RECEIPT = [
  check('printer.askBeforePrinting', 'Perguntar se deve imprimir no final da venda.', { isShown: usesPaper }),
  check('printer.printStoreCnpj', 'Imprimir CNPJ da loja no cabeçalho.'),
  check('printer.printStorePhone', 'Imprimir telefone da loja no cabeçalho.'),
  check(
    'printer.highlightInvertedBackground',
    'Destacar o número da comanda/pedido com fundo preto (desligue se a impressora parar de imprimir logo após o cabeçalho).',
    { onByDefault: true, isShown: drawsHighlights },
  ),
  check(
    'printer.compactCustomerData',
    'Imprimir os dados do cliente do pedido/comanda em letra normal (cupom mais compacto).',
    { isShown: drawsHighlights },
  ),
  check('printer.completeProductName', 'Imprimir descrição completa dos produtos.'),
  check('printer.printProductCode', 'Imprimir código do produto.'),
  check('printer.printPluInsteadEan', 'Imprimir PLU do produto no lugar do EAN.', {
    isShown: isOn('printer.printProductCode'),
  }),
  check('printer.printProductComplements', 'Imprimir complementos do produto no cupom.', {
    isShown: isOn('presale.active'),
  }),
  check('printer.printProductDiscount', 'Imprimir desconto unitário dos produtos.'),
  check('printer.printProductNote', 'Imprimir observação dos produtos.'),
]

/**
 * The whole group needs a thermal model, and the drawer output choice needs `escpos` in
 * particular, so `escdaruma` keeps the other drawer options without it. A configuration that has
 * no stored pin is treated as `auto`.
 */
const KNIFE_AND_DRAWER = when(isThermal, [
  check('printer.guillotine', 'Acionar corte automático no final da impressão.'),
  check('printer.allowDrawerOpening', 'Permitir abrir gaveta de dinheiro a qualquer momento.'),
  check(
    'printer.openDrawerOnPartialPayment',
    'Abrir a gaveta ao lançar pagamento em dinheiro antes de finalizar a venda (pagamento dividido).',
  ),
  select(
    'printer.drawerPin',
    'Saída da gaveta na impressora',
    [
      ['auto', 'Automático (recomendado)'],
      ['2', 'Principal (pino 2)'],
      ['5', 'Secundária (pino 5)'],
      ['both', 'As duas'],
    ],
    {
      whenMissing: 'auto',
      note: 'Se a gaveta não abrir pelo atalho, troque a saída e use Testar gaveta.',
      isShown: isOneOf('printer.model', 'escpos'),
    },
  ),
])

/**
 * The withdrawal slip and the exchange coupon each open their own sub-options. One exchange coupon
 * per unit is offered only while products are printed on it, so hiding the products removes that
 * choice.
 */
const OTHER_PRINTOUTS = [
  check('presale.activeRemotePrinter', 'Ativar impressão nos locais de produção a partir desse terminal.', {
    isShown: isOn('presale.active'),
  }),
  check('printer.printWithdrawVia', 'Imprimir via de retirada de produto ao finalizar a venda.'),
  ...when(isOn('printer.printWithdrawVia'), [
    check('printer.withdrawalPasswordEnabled', 'Imprimir senha sequencial de retirada na via.'),
    check('printer.askIfPrintWithdrawVia', 'Perguntar se deve imprimir a via de retirada.'),
    check('printer.individualizeProductsOnWithdrawVia', 'Imprimir uma via de retirada para cada unidade dos produtos.'),
  ]),
  check('printer.printExchangeCoupon', 'Imprimir cupom de troca ao finalizar a venda.'),
  ...when(isOn('printer.printExchangeCoupon'), [
    check('printer.askIfPrintExchangeCoupon', 'Perguntar se deve imprimir o cupom de troca.'),
    check('printer.hideProductsOnExchangeCoupon', 'Não imprimir os produtos no cupom de troca.'),
    check(
      'printer.individualizeProductsOnExchangeCoupon',
      'Imprimir um cupom de troca para cada unidade dos produtos.',
      { isShown: not(isOn('printer.hideProductsOnExchangeCoupon')) },
    ),
  ]),
]

const TESTS = [
  button(({ scene }) => (scene.printerTestLoading ? 'Enviando teste...' : 'Testar impressão'), testPrinter, {
    icon: 'print',
    isShown: usesPaper,
    // The two tests use separate loading flags, so the state of one does not mark the other button
    // as busy.
    isBusy: ({ scene }) => scene.printerTestLoading,
  }),
  button(({ scene }) => (scene.cashDrawerTestLoading ? 'Abrindo gaveta...' : 'Testar gaveta'), testCashDrawer, {
    icon: 'cash-register',
    isShown: isThermal,
    isBusy: ({ scene }) => scene.cashDrawerTestLoading,
  }),
]

/**
 * Shared by the device fields and the four groups mapped below, so one setting governs them
 * together.
 */
const isActive = isOn('printer.active')

/**
 * The activation box stays outside the condition; placed inside, it would vanish once unticked and
 * printing could not be turned on again. The device fields are spread in beside it to form the
 * first group, while the remaining lists are wrapped one by one and stay separate groups.
 */
export const PrinterSettingsPanel: SettingsPanel = {
  key: 'printer',
  title: 'Impressora',
  icon: 'print',
  isShown: not(sells(is.SALEMODEL_PRICECHECKER)),
  cards: [
    {
      title: 'Impressora',
      groups: [
        [check('printer.active', 'Ativar impressão dos documentos.'), ...when(isActive, DEVICE)],
        ...[RECEIPT, KNIFE_AND_DRAWER, OTHER_PRINTOUTS, TESTS].map(group => when(isActive, group)),
      ],
    },
  ],
}
