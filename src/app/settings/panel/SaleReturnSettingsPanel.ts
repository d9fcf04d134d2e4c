/*
 * Declares the panel for sale returns: one switch, and three settings that are tied to it through
 * when. The panel as a whole has a condition of its own: takesPayments must hold and the sale
 * model must not be the self-checkout.
 */
import { all, isOn, not, sells, takesPayments } from '@/settings/field/conditions'
import { check, type SettingsPanel, select, when } from '@/settings/field/fields'
import * as is from '@/type/sale'

/**
 * The dependent fields are spread into the same flat list, so they share one group with their
 * switch.
 */
const FIELDS = [
  check('saleReturn.active', 'Ativar módulo de devolução de vendas.'),
  ...when(isOn('saleReturn.active'), [
    select(
      'saleReturn.exchangeVoucherUseMode',
      'Aplicação do vale-troca',
      [
        ['value', 'Informar o valor do vale-troca'],
        ['document', 'Informar cupom de devolução'],
      ],
      { isWide: true },
    ),
    check('saleReturn.searchDocumentsOnPortal', 'Consultar vendas para devolução no Portal.'),
    check('saleReturn.enableCashReturn', 'Permitir devolução em dinheiro (alternativa ao vale-troca).'),
  ]),
]

export const SaleReturnSettingsPanel: SettingsPanel = {
  key: 'saleReturn',
  title: 'Devolução de vendas',
  icon: 'rotate-left',
  isShown: all(takesPayments, not(sells(is.SALEMODEL_SELFCHECKOUT))),
  cards: [{ title: 'Devolução de vendas', groups: [FIELDS] }],
}
