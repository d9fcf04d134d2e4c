/*
 * Describes the budget settings as one group of fields that open in steps. The module's switch
 * reveals the rest, and at a self-checkout a second switch, for budgets alone, has to be on before
 * the details appear.
 */
import { either, isOn, not, sells, takesPayments } from '@/settings/field/conditions'
import { check, number, type SettingsPanel, select, when } from '@/settings/field/fields'
import * as is from '@/type/sale'

const isSelfCheckout = sells(is.SALEMODEL_SELFCHECKOUT)

/**
 * The start mode is left out at a self-checkout even when the other details show. The two numbers
 * have different floors: 0 typed as the next budget number is stored as 1, while 0 printed copies
 * is kept.
 */
const FIELDS = [
  check('budget.active', 'Ativar módulo de orçamentos.'),
  ...when(isOn('budget.active'), [
    check('budget.keepOnlyBudgetWorking', 'Manter tela de vendas exclusiva para orçamentos.', {
      isShown: isSelfCheckout,
    }),
    ...when(either(not(isSelfCheckout), isOn('budget.keepOnlyBudgetWorking')), [
      select(
        'budget.startOperation',
        'Iniciar cada venda como',
        [
          ['last', 'Último modo usado (padrão)'],
          ['sale', 'Sempre venda'],
          ['budget', 'Sempre orçamento'],
        ],
        { whenMissing: 'last', isShown: not(isSelfCheckout) },
      ),
      check('budget.printBudgetNumber', 'Imprimir número do orçamento no cupom.'),
      check('budget.printPayments', 'Imprimir formas de pagamento e troco no cupom do orçamento.', {
        onByDefault: true,
        isShown: isOn('budget.enablePayment'),
      }),
      number('budget.nextBudgetNumber', 'Nº do próximo orçamento', { whole: true, atLeast: 1 }),
      number('budget.printViasNumber', 'Nº de vias para impressão', { whole: true, atLeast: 0 }),
    ]),
  ]),
]

export const BudgetSettingsPanel: SettingsPanel = {
  key: 'budget',
  title: 'Orçamento',
  icon: 'clipboard-list-check',
  isShown: takesPayments,
  cards: [{ title: 'Orçamento', groups: [FIELDS] }],
}
