/*
 * Describes the iFood card, where ticking the activation box starts an activation routine and the
 * other options depend on `ifood.active`. The grocery operation type splits the rest: other stores
 * get an authorization code field and an expiry warning, while grocery stores get a notice that
 * authorization is handled in the portal.
 */
import { all, isOn, isOneOf, not, takesOrders } from '@/settings/field/conditions'
import { alert, check, type SettingsPanel, text, when } from '@/settings/field/fields'
import { changeSetting } from '@/settings/workingCopy'
import { activateIFood } from './activateIFood'

/**
 * Separates the two authorization routes. The code field and the expiry alert use its negation, so
 * neither is offered to a grocery store.
 */
const isGrocery = isOneOf('ifood.operationType', 'grocery')

const FIELDS = [
  check('ifood.active', 'Ativar integração com o iFood nesse terminal.', {
    // The two directions differ: unticking writes `false` to the setting straight away, whereas
    // ticking hands over to `activateIFood` and writes nothing at this point.
    change: isTicked => (isTicked ? activateIFood() : changeSetting('ifood.active', false)),
    // Follows the scene's loading flag, so the box reads as busy while an authorization request is
    // in progress.
    isBusy: ({ scene }) => scene.ifoodAuthorizationLoading,
  }),
  ...when(isOn('ifood.active'), [
    text('ifood.authorizationCode', 'Código de autorização', { secret: true, isShown: not(isGrocery) }),
    check('ifood.autoPrintOrderOnConfirm', 'Imprimir automaticamente ao confirmar o pedido no iFood.'),
    check('ifood.sumDiscountsOnSale', 'Subtrair os descontos do iFood no total da venda.'),
    check('ifood.searchProductByGtin', 'Pesquisar produto pelo EAN antes do PLU.'),
    check(
      'ifood.generateDocumentsOnCloseCashier',
      'Gerar vendas pendentes do iFood no fechamento do caixa (cupom fiscal; orçamento se o caixa trabalha só com orçamento).',
      { isShown: isOn('cashier.active') },
    ),
    alert(
      'Este terminal não está recebendo pedidos do iFood. Desmarque e marque novamente a opção acima para gerar uma nova autorização e cole o código no campo "Código de autorização".',
      {
        title: 'Autorização do iFood inválida',
        color: 'danger',
        icon: 'warning',
        isShown: all(not(isGrocery), isOn('ifood.authorizationExpired')),
      },
    ),
    alert(
      'Os pedidos são recebidos pelo Portal e enviados a este terminal. A autorização da loja no iFood é feita no Portal, no cadastro da loja.',
      {
        title: 'Loja no iFood Mercado',
        color: 'info',
        icon: 'cloud-arrow-down',
        isShown: isGrocery,
      },
    ),
    alert('Deixar mais de 1 terminal ativo causará mal funcionamento da integração.', {
      title: 'Ative em apenas 1 terminal!',
      color: 'warning',
      icon: 'warning',
      iconAfter: 'warning',
    }),
  ]),
]

export const IFoodSettingsPanel: SettingsPanel = {
  key: 'ifood',
  title: 'iFood',
  icon: 'pot-food',
  isShown: takesOrders,
  cards: [{ title: 'iFood', groups: [FIELDS] }],
}
