/*
 * Drives what opens on top of the terminal's screen (the permission prompt, the amount entry, a
 * message, the on-screen keyboard) with keys, clicks and pasted text, and ends with the store's
 * colours. The tests share one terminal, so a layer left open or a setting sent by the portal
 * reaches the tests after it. The answer to a permission request travels through a data attribute
 * of the body: askForPermission empties it, the callback in the page writes the user's id there,
 * and granted reads it back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { typeAtOnce } from './operator/keys'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({ cashierOpen: false })
}, 120_000)
// If the terminal failed to open, the variable is still undefined, and the hook must not add an
// error of its own.
afterAll(() => terminal?.close())

/** Asks for a permission that the operator lacks, without a key of his. */
async function askForPermission() {
  // The callback runs in the page and cannot reach the variables of the test. Emptying the
  // attribute first matters: an id left by an earlier test would end the wait for a new one at
  // once.
  await terminal.evaluate(() => {
    document.body.dataset.granted = ''
    window.askPermission?.('can_cancel_item', ({ iduser }) => {
      document.body.dataset.granted = iduser
    })
  })
  // Keys go to whatever has the focus, so nothing may be typed before the prompt's field has it.
  await terminal.page.waitForFunction(() => document.activeElement?.matches('.PermissionPrompt input'))
  await terminal.see('Permissão')
}
const granted = () => terminal.evaluate(() => document.body.dataset.granted)
/**
 * The expected id is looked up in the terminal's own user table by login, as the tests know the
 * login but not the id.
 */
const supervisor = async () =>
  (await terminal.rows('user')).find(({ identificator }) => identificator === 'sup')?.iduser

test('a supervisor lets the operator go on: login and password in one field', async () => {
  await askForPermission()
  await terminal.type('sup:9999')
  await terminal.press('Enter')
  await terminal.page.waitForFunction(() => document.body.dataset.granted)
  expect(await granted()).toBe(await supervisor())
})

test('a badge is enough, without Enter', async () => {
  await askForPermission()
  // The nine characters carry time stamps 0.2 ms apart, 1.6 ms from first to last, which is how
  // the terminal knows a scanner. The text has no "\r", so no Enter is sent.
  await typeAtOnce(terminal.page, 'CRACHA-07')
  await terminal.page.waitForFunction(() => document.body.dataset.granted)
  expect(await granted()).toBe(await supervisor())
  expect((await terminal.state('HelperAskPermission')).visible).toBe(false)
})

test('who left the store lets nobody go on', async () => {
  await askForPermission()
  await terminal.type('beto')
  await terminal.press('Enter')
  await terminal.type('7777')
  await terminal.press('Enter')
  await terminal.see('Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.')
  // Still the empty string that askForPermission wrote: the refusal is already on the screen, and
  // the callback has handed over no id.
  expect(await granted()).toBe('')
  await terminal.press('Escape')
  expect((await terminal.state('HelperAskPermission')).visible).toBe(false)
})

test('Escape gives up before a field has the focus; after a refusal the next supervisor types at once', async () => {
  // Unlike askForPermission, this does not wait for the focus. That wait would let the field take
  // it first, and Escape would no longer be tried at the early moment.
  const ask = () => terminal.evaluate(() => window.askPermission?.('can_cancel_item'))
  await ask()
  await terminal.press('Escape')
  expect((await terminal.state('HelperAskPermission')).visible).toBe(false)

  await askForPermission()
  await terminal.type('ana')
  await terminal.press('Enter')
  await terminal.type('1234')
  await terminal.press('Enter')
  await terminal.see('Sem permissão para essa ação.')
  // Nothing is clicked or cleared after the refusal: the prompt itself must have emptied its field
  // and be asking for a login again, or "sup" would land in the wrong place.
  await terminal.type('sup')
  await terminal.press('Enter')
  await terminal.type('9999')
  await terminal.press('Enter')
  await terminal.page.waitForFunction(() => document.body.dataset.granted)
  expect(await granted()).toBe(await supervisor())
})

test('an amount can be pasted, and a link in a message leads nowhere', async () => {
  const show = (action: { type: string; data?: object; payload?: unknown }) =>
    terminal.evaluate(action => void window.dispatch?.(action), action)
  const paste = async () => {
    await terminal.page.keyboard.down('Control')
    await terminal.page.keyboard.press('v')
    await terminal.page.keyboard.up('Control')
  }
  // The pasted text is in Brazilian notation: the dot of the thousands is dropped and the comma
  // becomes the decimal point, so the state holds "1234.56".
  await terminal.evaluate(() => navigator.clipboard.writeText('1.234,56'))
  await show({ type: 'HELPER_VALUEGETTER', data: { visible: true, pristine: true, decimal: 2, autoClose: true } })
  await paste()
  await terminal.reach('HelperValueGetter', ({ value }) => value === '1234.56')
  await terminal.press('Escape')

  const text = 'Veja <a href="https://127.0.0.1/">aqui</a>'
  await show({ type: 'HELPER_DIALOG_PUSH', payload: { text, buttons: [{ text: 'Ok' }], dialogId: 'link' } })
  await terminal.page.click('.modal a')
  // A middle click is tried as well because a browser opens a link in a new tab with it, a
  // different path from the plain click.
  await terminal.page.click('.modal a', { button: 'middle' })
  // Leaving the page takes a moment. Without the pause the text could still be found just before a
  // navigation replaced it.
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(await terminal.text()).toContain('Veja aqui')
  // Takes the message away again, so that it does not lie over the screen in the tests that
  // follow.
  await show({ type: 'HELPER_DIALOG_SHIFT' })
})

test('the on-screen keyboard goes on with what was typed', async () => {
  await terminal.portal.settings({ general: { activeVirtualKeyboard: true } })
  await terminal.synchronize()
  await askForPermission()
  await terminal.type('su')
  // Two letters come from the real keys and the third from the screen. A keyboard that kept only
  // its own input would leave "p" in the field instead of "sup".
  await (await terminal.page.waitForSelector('[data-skbtn="p"]'))?.click()
  expect((await terminal.state('HelperAskPermission')).login).toBe('sup')
  await terminal.press('Escape')
  expect((await terminal.state('HelperKeyboard')).visible).toBe(false)
})

test('a button above the on-screen keyboard answers the first touch', async () => {
  await askForPermission()
  // The on-screen keyboard is there because the test before this one switched it on in the
  // portal's settings.
  for (const key of ['s', 'u', 'p']) await terminal.click(key)
  await terminal.page.click('.PermissionPrompt input[type=password]')
  for (const key of '9999') await terminal.click(key)
  // Clicked just once: if that touch did no more than close the keyboard, no id would arrive and
  // the wait below would time out.
  await terminal.click('Confirmar')
  await terminal.page.waitForFunction(() => document.body.dataset.granted)
  expect(await granted()).toBe(await supervisor())
})

test("the store's colour is the terminal's, as soon as the Portal says so", async () => {
  // Reads the inline style of the root element only. An empty string therefore means that the
  // property was not set there, even if a stylesheet gives it a value.
  const property = (name: string) =>
    terminal.evaluate(name => document.documentElement.style.getPropertyValue(name), name)
  await terminal.portal.settings({
    store: { terminalBranding: true, brandColor: '#d32f2f', brandSecondaryColor: '#fff' },
  })
  await terminal.synchronize()
  expect(await property('--qv-brand')).toBe('#d32f2f')
  expect(await property('--qv-surface')).toBe('')

  await terminal.portal.settings({ general: { theme: 'highContrast' } })
  await terminal.synchronize()
  expect(await property('--qv-on-primary')).toBe('#ffffff')
  expect(await property('--qv-on-secondary')).toBe('#000000')
  expect(await terminal.evaluate(() => document.documentElement.dataset.theme)).toBe('highContrast')
})
