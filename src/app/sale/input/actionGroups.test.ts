/*
 * Looks for buttons that are shown but do nothing. Each sale status is crossed with a set of
 * sample sales, getAvailableActionGroups says what the action bar would offer there, and each
 * offered action goes through pressInStatus with a mocked dispatch. What is dispatched is only
 * recorded, not run, so the state stays as built for the next action. Dead buttons are gathered in
 * a set and compared once at the end, so a single run names them together.
 */
import { expect, test, vi } from 'vitest'
import { type AppState, createAppStore } from '@/core/store'
import type { KeyAction } from '@/type/keyActions'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { STATUSES } from '@/type/statuses'
import { getAvailableActionGroups } from './actionGroups'
import { BUTTON_PRESS } from './keyPress'
import { pressInStatus } from './statusKeys/pressInStatus'

const LINE = { idproduct: 'arroz', product_name: 'ARROZ', quantity: 1, price: 10 }
const PAYMENT = { idpaymentmethod: 'dinheiro', total_payment: 1 }
const PRESALE = { idpresale: 'comanda-12', identificator: '12' }

/** Sales as they stand at the counter. */
const SALES: Record<string, object> = {
  'an empty sale': {},
  'a sale that has a customer alone': { customerCpfCnpj: '248.153.602-94' },
  'a sale': { productList: [LINE], paymentQrCodeAddress: '00020126' },
  'a sale paid in part': { productList: [LINE], paymentList: [PAYMENT] },
  'a budget': { productList: [LINE], operation: is.OPERATION_BUDGET },
  'a service order': { productList: [LINE], serviceOrder: { idserviceorder: 'os-7' } },
  ...Object.fromEntries(
    [is.PRESALETYPE_DEFAULT, is.PRESALETYPE_DELIVERY, is.PRESALETYPE_ERP, is.PRESALETYPE_WAIT].map(preSaleType => [
      `an order of the type ${preSaleType}`,
      { productList: [LINE], preSaleType, selectedPreSale: PRESALE, preSaleListForPayment: [PRESALE] },
    ]),
  ),
}

/** A store that uses everything, but for what keeps the rest of the counter away. */
function switchEverythingOn(
  settings: AppState['HelperSettings'],
  except: readonly string[],
): AppState['HelperSettings'] {
  // Works one level deep: booleans directly inside a section are set, while arrays, top-level
  // values and anything nested further keep their defaults. A name in `except` reads
  // `section.key`, and such a flag is forced to false, not left at its default.
  const switchOn = ([name, section]: [string, unknown]) => [
    name,
    section && typeof section === 'object' && !Array.isArray(section)
      ? Object.fromEntries(
          Object.entries(section).map(([key, value]) => [
            key,
            typeof value === 'boolean' ? !except.includes(`${name}.${key}`) : value,
          ]),
        )
      : section,
  ]
  return Object.fromEntries(Object.entries(settings).map(entry => switchOn(entry as [string, unknown])))
}

/** Whether the button's press has the present status do anything. */
async function isAnswered(state: AppState, action: KeyAction): Promise<boolean> {
  // A new mock for each action, so that a call made by an earlier button cannot count for this
  // one.
  const dispatch = vi.fn()
  const press = pressInStatus({ ...BUTTON_PRESS, actions: [action] })
  await press(dispatch, () => state, undefined)
  return dispatch.mock.calls.length > 0
}

// Both exceptions hide buttons when they are on: keepOnlyPreSaleWorking drops the beginnings of an
// empty sale, and scanntech.active drops the surcharges in payment. Leaving them off lets more
// buttons be checked.
test.each([
  { name: 'a store that uses everything', except: ['presale.keepOnlyPreSaleWorking', 'scanntech.active'] },
  {
    name: 'a store whose comandas come from its ERP',
    except: ['presale.keepOnlyPreSaleWorking', 'scanntech.active', 'presale.active'],
  },
])('every button of the action bar does something: $name', async ({ except }) => {
  const base = createAppStore().getState()
  const HelperSettings = switchEverythingOn(base.HelperSettings, except)
  const dead = new Set<string>()
  for (const saleStatus of Object.keys(STATUSES) as is.SaleStatus[]) {
    // The notice of an unknown code is closed before the status has the key.
    if (saleStatus === is.STATUS_SHOWING_PRODUCT_NOT_FOUND) continue
    for (const [name, sale] of Object.entries(SALES)) {
      const state: AppState = {
        ...base,
        HelperSettings,
        SceneSale: { ...base.SceneSale, ...sale, saleStatus } as SceneSaleState,
      }
      for (const action of getAvailableActionGroups(state).flat()) {
        // Enter may find nothing typed or chosen yet, and a customer's bill is received between two sales.
        if (['CONFIRM', 'CUSTOMER_BILL_PAYMENT'].includes(action)) continue
        if (!(await isAnswered(state, action))) dead.add(`${saleStatus}: ${action} in ${name}`)
      }
    }
  }
  // Comparing the list itself, not its size, puts the status, action and sale of each dead button
  // into the failure message.
  expect([...dead]).toEqual([])
})
