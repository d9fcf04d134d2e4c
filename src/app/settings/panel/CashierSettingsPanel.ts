/*
 * Describes the cash control settings: the rules at the till, what the closing report prints, and
 * how many best sellers it lists. The three groups are written without the module's switch, and
 * the panel at the end adds that condition to each of their fields. Boxes that are on by default
 * need care in conditions, because a missing value means ticked for them.
 */
import { all, isOn, isOneOf, not, onDesktop, takesPayments } from '@/settings/field/conditions'
import { check, type SettingsPanel, select, when } from '@/settings/field/fields'

/**
 * The two boxes about printing two copies store a count and not a boolean: ticked stores 2,
 * unticked stores 1. With nothing stored they show as unticked. The password box follows the
 * correction box, so it is hidden while corrections are off.
 */
const RULES = [
  check('cashier.blockMovementOutWithoutCashAvailable', 'Bloquear retirada de dinheiro se não houver saldo.'),
  check(
    'cashier.askMovementConfirmation',
    'Pedir confirmação ao registrar entrada ou saída de dinheiro (mostra o tipo e o valor em destaque antes de gravar).',
  ),
  check(
    'cashier.showBalanceOnBleed',
    'Mostrar o saldo do caixa ao fazer sangria (exibe o valor de cada forma de pagamento antes de confirmar a retirada).',
  ),
  check('cashier.blockCancelSaleOutsideOpenedCashier', 'Bloquear cancelamento de venda fora do caixa aberto atual.'),
  check('cashier.mergeSaleAndBudget', 'Somar dados de vendas e orçamentos no fechamento.'),
  check('cashier.enableOperatorChange', 'Habilitar troca de operador com caixa aberto.'),
  check('cashier.askShutdownAfterClose', 'Perguntar se deseja desligar o computador depois de fechar o caixa.', {
    isShown: onDesktop,
  }),
  check('cashier.enableCloseCorrection', 'Ativar possibilidade de corrigir fechamento.'),
  check('cashier.askOperatorPasswordForCorrection', 'Pedir senha do operador para corrigir fechamento.', {
    isShown: isOn('cashier.enableCloseCorrection'),
  }),
  check('cashier.printViasNumberForClosing', 'Imprimir duas vias ao efetuar o fechamento.', { stores: [2, 1] }),
  check(
    'cashier.autoPrintOnClose',
    'Imprimir automaticamente ao fechar ou corrigir o caixa. A reimpressão manual pelo relatório de caixa continua disponível mesmo desativada.',
    { onByDefault: true },
  ),
  check('cashier.printViasNumberForBleed', 'Imprimir duas vias ao efetuar uma sangria.', { stores: [2, 1] }),
]

/**
 * The detail boxes depend on the movement box not being false, and not on it being on. That box is
 * ticked by default: with nothing stored, the test for false fails, its negation holds and the
 * details show. A plain truthiness test would hide them beneath a ticked box.
 */
const CLOSING_REPORT = [
  check(
    'cashier.printSaleTotals',
    'Imprimir <b>total bruto, subtotal, total final e diferença total</b> no fechamento.',
    { onByDefault: true },
  ),
  check(
    'cashier.printTefPaymentMethods',
    'Imprimir o resumo das formas de pagamento com <b>TEF</b> (valores que vêm do SiTef) no fechamento.',
    { onByDefault: true },
  ),
  check('cashier.printMovementDetails', 'Imprimir o <b>detalhe das movimentações</b> no fechamento.', {
    onByDefault: true,
  }),
  ...when(not(isOneOf('cashier.printMovementDetails', false)), [
    check('cashier.printDetailedBleed', 'Imprimir detalhe das <b>sangrias</b> no fechamento.'),
    check('cashier.printDetailedReinforcement', 'Imprimir detalhe dos <b>reforços</b> no fechamento.'),
    check('cashier.printDetailedExpense', 'Imprimir detalhe dos <b>pagametos</b> no fechamento.'),
    check('cashier.printDetailedIncome', 'Imprimir detalhe dos <b>recebimentos</b> no fechamento.'),
  ]),
  check(
    'cashier.printDetailedPaymentMethods',
    'Imprimir detalhe de <b>cada finalização</b> no fechamento (agrupado por forma de pagamento).',
  ),
]

/**
 * The limits are stored as text, like the values of the other choices. The entry for all products
 * is a limit too, '1000', while '0' leaves the list out of the closing report.
 */
const BEST_SELLERS = [
  select(
    'cashier.printProductsLimit',
    'Limite de produtos na impressão do fechamento',
    [
      ['0', 'Não imprimir produtos mais vendidos'],
      ['10', '10 produtos mais vendidos'],
      ['20', '20 produtos mais vendidos'],
      ['50', '50 produtos mais vendidos'],
      ['100', '100 produtos mais vendidos'],
      ['1000', 'Todos os produtos vendidos'],
    ],
    { isWide: true },
  ),
]

/**
 * Two switches are at work. The panel itself needs 'cashier.activePortal', which has no field
 * here, and a terminal that takes payments. 'cashier.active' is the first box and stays outside
 * the mapped groups, so it can be ticked again after being cleared. Fields with a condition of
 * their own keep it: the shutdown question needs both the desktop and the active module.
 */
export const CashierSettingsPanel: SettingsPanel = {
  key: 'cashier',
  title: 'Controle de caixa',
  icon: 'cash-register',
  isShown: all(takesPayments, isOn('cashier.activePortal')),
  cards: [
    {
      title: 'Controle de caixa',
      groups: [
        [check('cashier.active', 'Ativar módulo de controle de caixa.')],
        ...[RULES, CLOSING_REPORT, BEST_SELLERS].map(group => when(isOn('cashier.active'), group)),
      ],
    },
  ],
}
