import { USER_PERMISSIONS } from '../../src/app/type/database'
import type { SettingsPatch } from '../../src/app/type/HelperSettings'
import { DEMO_CRESCEVENDAS } from '../../standins/portal/outside/clubs'
import { DEMO_PIX_TOKEN } from '../../standins/portal/outside/pixProvider'
import { threeForTwo } from '../../test/operator/threeForTwo'
import type { TerminalOptions } from '../../test/terminal'
import { listRecords, type Shop } from './shops'
import { METHODS, type Method } from './Tally'

const EVERY_PERMISSION = Object.fromEntries(USER_PERMISSIONS.map(permission => [permission, 1]))

const PAYGO = { tefmodel: 'paygo', acquirer: 'REDE' }
/** The methods that the demo store lacks. */
const MORE_METHODS: Partial<Record<Method, object>> = {
  'debito-paygo': { type: 'debit-card', ...PAYGO },
  'credito-paygo': { type: 'credit-card', ...PAYGO },
  'pix-qr': { type: 'pix', mercadopago: 1 },
}

/** What every day's shop has switched on, for all that happens in it. Its operators need no supervisor. */
const BUSY_STORE = {
  saleModel: 'SALEMODEL_TRADITIONAL',
  pace: 5,
  settings: {
    general: { accumulateProductQuantity: false, promotionMissingAlertQuantity: 0, allowOfflinePresalePayment: true },
    crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
    presale: { active: true },
    saleReturn: { active: true, enableCashReturn: true },
    // A grocery's orders come through the Portal, so both checkouts see them. Neither bills them at its closing: it does not
    // learn which ones the other has billed, and nothing would keep it from billing them again.
    ifood: { active: true, operationType: 'grocery' },
    food99: { active: true, autoConfirm: true, generateDocumentsOnCloseCashier: true },
    mercadopago: { active: true, accessToken: DEMO_PIX_TOKEN },
  },
  records: {
    promotion: [threeForTwo('refrigerante-lata')],
    // Each is counted at the closing.
    paymentmethod: (Object.keys(METHODS) as Method[]).map(reference => ({
      reference,
      name: METHODS[reference],
      cashierclose: 1,
      ...MORE_METHODS[reference],
    })),
    user: ['ana', 'caio'].map(reference => ({ reference, ...EVERY_PERMISSION })),
  },
} satisfies TerminalOptions

/** The shop's two checkouts; each has its own operator and TEF client. */
export function openCheckouts(shop: Shop): { options: TerminalOptions; cards: readonly Method[] }[] {
  const records = { ...BUSY_STORE.records, ...listRecords(shop) }
  const settings = addSettings(BUSY_STORE.settings, shop.settings)
  const store = { ...BUSY_STORE, records, settings }
  const paygo = addSettings(settings, { tef: { active: true, model: 'paygo' } })
  return [
    { options: { ...store, operator: 'ana', card: true }, cards: ['debito', 'credito'] },
    {
      options: { ...store, operator: 'caio', card: 'paygo', settings: paygo },
      cards: ['debito-paygo', 'credito-paygo'],
    },
  ]
}

type Sections = NonNullable<TerminalOptions['settings']>

function addSettings(settings: Sections, more: Sections | SettingsPatch): Sections {
  const added = Object.entries(more).map(([section, values]) => [section, { ...settings[section], ...values }])
  return { ...settings, ...Object.fromEntries(added) }
}
