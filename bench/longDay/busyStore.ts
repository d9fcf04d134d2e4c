import { USER_PERMISSIONS } from '../../src/app/type/database'
import { DEMO_CRESCEVENDAS } from '../../standins/portal/outside/clubs'
import type { TerminalOptions } from '../../test/terminal'
import { THREE_FOR_TWO } from '../monkey/subjects/promotions'

const EVERY_PERMISSION = Object.fromEntries(USER_PERMISSIONS.map(permission => [permission, 1]))

/** The store of the long day, with everything switched on. Its operators need no supervisor. */
export const BUSY_STORE: TerminalOptions = {
  saleModel: 'SALEMODEL_TRADITIONAL',
  card: true,
  pace: 5,
  settings: {
    general: { accumulateProductQuantity: false, promotionMissingAlertQuantity: 0 },
    crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
    presale: { active: true },
    saleReturn: { active: true, enableCashReturn: true },
    // A grocery's orders come through the Portal, so both checkouts see them.
    ifood: { active: true, operationType: 'grocery' },
    food99: { active: true, autoConfirm: true },
  },
  records: {
    promotion: [THREE_FOR_TWO],
    user: ['ana', 'caio'].map(reference => ({ reference, ...EVERY_PERMISSION })),
  },
}
