/*
 * Describes the covenant settings card as data: a flat list of tick boxes and one number field,
 * handed to the panel object as a single group. The panel's own condition needs both a setup that
 * takes payments and `covenant.active`.
 */
import { all, isOn, sells, takesPayments } from '@/settings/field/conditions'
import { check, number, type SettingsPanel, when } from '@/settings/field/fields'
import * as is from '@/type/sale'

/**
 * Self-checkout options hang on two conditions: the pair needs the self-checkout sale model, and
 * the PIN option also needs `covenant.enableOnSelfCheckout`.
 */
const FIELDS = [
  check('covenant.printBalanceOnSale', 'Imprimir saldo restante do convênio no cupom de venda.'),
  check('covenant.printCustomerIdentification', 'Imprimir CPF/CNPJ do cliente no comprovante.'),
  check('covenant.printCustomerAddressOnSale', 'Imprimir endereço do cliente no cupom da venda.'),
  number('covenant.salePrintCopies', 'Vias de impressão nas vendas em convênio', {
    whole: true,
    placeholder: 'Padrão da impressora',
  }),
  ...when(sells(is.SALEMODEL_SELFCHECKOUT), [
    check('covenant.enableOnSelfCheckout', 'Habilitar pagamento em convênio no autoatendimento.'),
    check('covenant.requirePinOnSelfCheckout', 'Exigir senha do cliente para pagar em convênio no autoatendimento.', {
      isShown: isOn('covenant.enableOnSelfCheckout'),
    }),
  ]),
]

export const CovenantSettingsPanel: SettingsPanel = {
  key: 'covenant',
  title: 'Convênio de clientes',
  icon: 'handshake',
  isShown: all(takesPayments, isOn('covenant.active')),
  cards: [{ title: 'Convênio de clientes', groups: [FIELDS] }],
}
