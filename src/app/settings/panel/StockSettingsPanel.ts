/*
 * Declares the stock panel. It has no switch of its own: stock.active is only read here, as part
 * of isShown, and neither of the fields changes it.
 */
import { all, isOn, sells, takesOrders } from '@/settings/field/conditions'
import { check, type SettingsPanel } from '@/settings/field/fields'
import * as is from '@/type/sale'

const FIELDS = [
  check('stock.showStockOnProductConsult', 'Exibir saldo de estoque na consulta de produto.', {
    isShown: sells(is.SALEMODEL_TRADITIONAL),
  }),
  check('stock.preventOutOfStockSale', 'Bloquear produtos com falta de estoque.'),
]

export const StockSettingsPanel: SettingsPanel = {
  key: 'stock',
  title: 'Estoque',
  icon: 'boxes-stacked',
  isShown: all(takesOrders, isOn('stock.active')),
  cards: [{ title: 'Estoque', groups: [FIELDS] }],
}
