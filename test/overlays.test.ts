import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({ cashierOpen: false })
}, 120_000)
afterAll(() => terminal?.close())

/** Asks for a permission that the operator lacks and waits until the prompt takes the typing. */
async function askForPermission() {
  await terminal.evaluate(() => {
    document.body.dataset.granted = ''
    window.askPermission?.('can_cancel_item', ({ iduser }) => {
      document.body.dataset.granted = iduser
    })
  })
  await terminal.page.waitForFunction(() => document.activeElement?.matches('.PermissionPrompt input'))
}
const granted = () => terminal.evaluate(() => document.body.dataset.granted)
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
  // On a busy machine the keys may come too slowly for a badge: then it is passed again, as at the counter.
  await expect
    .poll(
      async () => {
        await terminal.page.keyboard.press('End')
        for (const _ of 'CRACHA-07') await terminal.page.keyboard.press('Backspace')
        await new Promise(resolve => setTimeout(resolve, 400))
        await terminal.page.keyboard.type('CRACHA-07')
        await new Promise(resolve => setTimeout(resolve, 500))
        return granted()
      },
      { timeout: 15_000 },
    )
    .toBe(await supervisor())
  expect((await terminal.state('HelperAskPermission')).visible).toBe(false)
})

test('who left the store lets nobody go on', async () => {
  await askForPermission()
  await terminal.type('beto')
  await terminal.press('Enter')
  await terminal.type('7777')
  await terminal.press('Enter')
  await terminal.see('Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.')
  expect(await granted()).toBe('')
  await terminal.press('Escape')
  expect((await terminal.state('HelperAskPermission')).visible).toBe(false)
})

test("the store's colour is the terminal's, as soon as the Portal says so", async () => {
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
