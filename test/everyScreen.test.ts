/**
 * What both counters, the login, the menu and the settings show can be read and touched on every screen, at every zoom and
 * in every shop's colours.
 */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { lookAtEachScreen } from './operator/lookAtEachScreen'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106'
/** A sale may reach R$ 200.000,00. */
const LARGEST = 199_334.52

let terminal: Terminal
/**
 * A soft expectation records a failure and lets the test go on, so one run can report several bad
 * screens. `state` is the message that tells them apart; an empty list means nothing was found
 * wrong.
 */
const expectClear = async (state: string) => expect.soft(await lookAtEachScreen(terminal), state).toEqual([])
/**
 * Writes straight into the page's sale state. The function runs in the page and cannot see this
 * file's variables, so the data travels as an argument.
 */
const changeSale = (data: object) =>
  terminal.evaluate(data => void window.dispatch?.({ type: 'SCENE_SALE', data }), data as Record<string, unknown>)

beforeAll(async () => {
  // Without an operator the terminal stops at the login, which the first test needs to see.
  terminal = await openTerminal({
    operator: null,
    saleModel: 'SALEMODEL_TRADITIONAL',
    settings: { general: { removeAppAnimations: true } },
  })
}, 120_000)
// If opening failed there is no terminal, and the `?.` keeps this from adding a second error.
afterAll(() => terminal?.close())

// Has to run first: it uses the login screen and ends by starting again with an operator, which
// the sales below rely on.
test('login, menu and settings', async () => {
  await terminal.see('Esqueci minha senha')
  await expectClear('login')
  await terminal.type('sup')
  await terminal.press('Enter')
  await terminal.type('9999')
  await terminal.press('Enter')
  await terminal.see('Sincronizar tudo')
  await expectClear('menu')
  await terminal.click('Ajustes')
  await terminal.see('Gravar alterações')
  await expectClear('settings')
  await terminal.quit()
  await terminal.start({ operator: 'sup' })
}, 180_000)

// Both models run on the same terminal, one after the other, so a run has to leave the counter
// empty for the next.
test.each(['SALEMODEL_TRADITIONAL', 'SALEMODEL_CATEGORIZED'])(
  'a sale of %s, from the free counter to the payment',
  async saleModel => {
    await changeSettings(terminal, { general: { saleModel } })
    await expectClear('free')
    await terminal.scan(CAN)
    await terminal.reachLines(1)
    // One can is scanned and only the shown total is raised, which gives the widest amount without
    // selling that much.
    await changeSale({ totalFinal: LARGEST })
    await expectClear('sale')
    await terminal.action('CANCEL_OPEN_SALE')
    await terminal.reachStatus('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
    await expectClear('question')
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    // Sets the status directly instead of going through a button, then waits for the title so that
    // the right screen is looked at.
    await changeSale({ saleStatus: 'STATUS_SEARCHING_CUSTOMER' })
    await terminal.see('Pesquisa de cliente')
    await expectClear('customer search')
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    await terminal.action('FINISH_SALE')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await changeSale({ totalItems: LARGEST, totalRemaining: LARGEST })
    await expectClear('payment')
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    await terminal.action('CANCEL_OPEN_SALE')
    await terminal.reachStatus('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
    await terminal.press('Enter')
    // The sale is gone only when its lines are; the next model starts from the free counter.
    await terminal.reachLines(0)
  },
  240_000,
)
