/*
 * Describes the 99Food card, whose fields open up in two stages. The grant flag
 * `food99.activePortal` decides whether the activation box is enabled, and `food99.active` then
 * brings in the remaining options. A closing notice is worded from the store's confirmation
 * setting.
 */
import { isOn, isOneOf, not, takesOrders } from '@/settings/field/conditions'
import { alert, check, type SettingsPanel, when } from '@/settings/field/fields'

/**
 * Used directly to enable the activation box and negated to show the warning, so the box is locked
 * exactly when the warning explains why.
 */
const isGranted = isOneOf('food99.activePortal', true)

const CONFIRMED_IN_THE_CLOUD =
  'A confirmação do pedido na 99 é feita pela nuvem (Portal); configure na loja, no Portal. A forma de pagamento e o produto padrão da 99Food também são definidos no Portal.'
/**
 * The leading space matters, as this sentence is appended straight after the full stop of the
 * previous text.
 */
const CONFIRMED_BY_HAND =
  ' A confirmação automática está desligada na loja: os pedidos novos aguardam a confirmação do operador na tela de pedidos.'

/**
 * The notice compares `autoConfirm` with `false` strictly, so a missing value leaves out the
 * manual confirmation sentence instead of claiming it is switched off.
 */
const FIELDS = [
  check('food99.active', 'Ativar integração com a 99Food neste terminal.', { isEnabled: isGranted }),
  alert(
    'Ative a integração com a 99Food no Portal, no cadastro da loja, e sincronize este terminal para liberar a opção acima.',
    {
      title: 'Integração não ativada no Portal',
      color: 'warning',
      icon: 'warning',
      isShown: not(isGranted),
    },
  ),
  ...when(isOn('food99.active'), [
    check('food99.autoPrintOrderOnReceive', 'Imprimir o pedido automaticamente ao receber.'),
    check('food99.sumDiscountsOnSale', 'Subtrair os descontos da loja no total da venda.', { onByDefault: true }),
    check('food99.searchProductByGtin', 'Buscar produto pelo código de barras (GTIN) antes do PLU.'),
    check(
      'food99.generateDocumentsOnCloseCashier',
      'Gerar vendas pendentes da 99Food no fechamento do caixa (cupom fiscal; orçamento se o caixa trabalha só com orçamento).',
      { isShown: isOn('cashier.active') },
    ),
    alert(({ settings }) => CONFIRMED_IN_THE_CLOUD + (settings.food99.autoConfirm === false ? CONFIRMED_BY_HAND : ''), {
      title: 'Pedidos recebidos pela nuvem',
      color: 'info',
      icon: 'cloud-arrow-down',
    }),
  ]),
]

export const Food99SettingsPanel: SettingsPanel = {
  key: 'food99',
  title: '99Food',
  icon: 'motorcycle',
  isShown: takesOrders,
  worksWithoutSection: true,
  cards: [{ title: '99Food', groups: [FIELDS] }],
}
