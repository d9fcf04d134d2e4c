/*
 * Declares the panel for sales on hold. Two flags play a part: waitsale.activePortal belongs to
 * the condition for the panel, while waitsale.active is the switch on it.
 */
import { all, isOn, takesOrders } from '@/settings/field/conditions'
import { check, type SettingsPanel } from '@/settings/field/fields'

const FIELDS = [
  check('waitsale.active', 'Ativar módulo de vendas em espera.'),
  check('waitsale.filterListByDevice', 'Listar apenas as vendas em espera criadas por este terminal.', {
    isShown: isOn('waitsale.active'),
  }),
]

export const WaitsaleSettingsPanel: SettingsPanel = {
  key: 'waitsale',
  title: 'Vendas em espera',
  icon: 'hourglass-half',
  isShown: all(takesOrders, isOn('waitsale.activePortal')),
  cards: [{ title: 'Vendas em espera', groups: [FIELDS] }],
}
