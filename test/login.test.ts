/** A new computer becomes a checkout of its store, and operators enter it. */

import { writeFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DEMO_REGISTRATION } from '../standins/portal'
import { changeSettings } from './operator/changeSettings'
import { Fingers } from './operator/Fingers'
import { readStored, storedFile } from './operator/readStored'
import { openTerminal, type Terminal } from './terminal'

/**
 * The tests build on each other: the first registers this terminal and stops at the login screen,
 * where each later one begins.
 */
let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({ registered: false })
}, 120_000)
afterAll(() => terminal?.close())

/**
 * Selecting what the field holds lets the new text replace it, as when terminal 7 becomes 8.
 */
const fill = async (label: string, text: string) => {
  await terminal.click(label)
  await terminal.evaluate(() => (document.activeElement as HTMLInputElement).select())
  await terminal.type(text)
}
const requests = async (path: string) => (await terminal.portal.calls(path)).length
/** Since when each download of products wanted the changes. */
const productDownloads = async () =>
  (await terminal.portal.calls('/synchronize/product')).map(({ fields }) => fields.synchronization ?? '')

test('a number in use is refused or taken over; without settings of its own the terminal starts with sound ones', async () => {
  // With a second store the terminal can't choose by itself, which the refusal below depends on.
  await terminal.portal.records('store', [{ reference: '2', fancyname: 'Mercado Modelo Filial' }])
  await fill('CNPJ da loja', DEMO_REGISTRATION.cnpj)
  await fill('Token de acesso', DEMO_REGISTRATION.token)
  await fill('Número do terminal', '7')
  await terminal.see('2 - Mercado Modelo Filial')
  expect((await terminal.state('SceneInitialSetting')).terminalNickname).toBe('Terminal 7')

  await terminal.click('Confirmar')
  await terminal.see('Selecione a loja em que este caixa será cadastrado.')
  // The wildcard covers the check of the number too: without a store, the portal is not even
  // asked.
  expect(await requests('/register*')).toBe(0)
  await terminal.click('Ok')

  await terminal.page.select('select', '2')
  // The angle brackets have to appear as plain text. The 21:05 of the portal is shown as 18:05,
  // three hours earlier, in the terminal's local time.
  const otherComputer = { inuse: true, nickname: 'Frente <1>', lastsale: '2026-12-24 21:05:00' }
  await terminal.portal.script({ path: '/register/check', body: otherComputer })
  await terminal.click('Confirmar')
  await terminal.see('(Frente <1>), que vendeu pela última vez em 24/12 18:05.')
  await terminal.click('Escolher outro número')
  await terminal.reach('SceneInitialSetting', ({ connectingServer }) => !connectingServer)
  // Without a wildcard this counts registrations alone: the number was checked, but not taken.
  expect(await requests('/register')).toBe(0)

  // The settings of the back office come later: these are the terminal's own.
  await terminal.portal.script({ path: '/settings', times: Number.POSITIVE_INFINITY, status: 304 })
  await fill('Número do terminal', '8')
  await terminal.click('Confirmar')
  await terminal.see('Login de acesso')
  // The chosen 8 carries over to the nickname and to both document series, and each series starts
  // at number 1.
  expect(await terminal.state('HelperSettings')).toMatchObject({
    system: { initialized: true, lastUpdateCommand: 20260011 },
    general: { terminalNumber: '8', terminalNickname: 'Terminal 8', applicationZoom: 0.9 },
    printer: { connection: 'localport', address: 'com1', columns: 48 },
    fiscal: { documentSeries55: '8', documentSeries65: '8', nextDocumentNumber55: 1, nextDocumentNumber65: 1 },
  })
  expect((await terminal.state('HelperSettings')).server.token).toBeFalsy()
  await terminal.portal.script()
}, 120_000)

test('a technician enters as the operator, and the store hears of it', async () => {
  await fill('Usuário de acesso', 'ana')
  // The password field also takes another user's name and password, joined by a colon; a wrong
  // pair is refused like any wrong password.
  await fill('Senha de acesso', 'caio:5555')
  await terminal.press('Enter')
  await terminal.see('Usuário ou senha incorretos')
  // The cursor waits where the password is missing.
  await terminal.type('sup:9999')
  await terminal.press('Enter')
  // The password was that of sup, yet the session is Ana's, the user named in the first field.
  await terminal.see('Bem vindo, Ana Souza')

  const supervisor = (await terminal.rows('user')).find(({ identificator }) => identificator === 'sup')
  // Polled, as the report may reach the portal after the greeting shows. It must carry the id of
  // sup, whose password was used, since the session itself names Ana.
  await expect
    .poll(() => terminal.portal.records('suspiciousaction'))
    .toMatchObject([{ actiontype: 'technical-login', details: expect.stringContaining(String(supervisor?.iduser)) }])
  await terminal.press('s')
  await terminal.click('Sim, efetuar logout')
  await terminal.see('Login de acesso')
}, 120_000)

test('whoever has only a touch screen asks for a new password, thinks better of it and enters', async () => {
  const fingers = new Fingers(() => terminal)
  const size = terminal.page.viewport()
  await changeSettings(terminal, { general: { activeVirtualKeyboard: true, applicationZoom: 0.9 } })
  await terminal.page.setViewport({ width: 1024, height: 768 })
  await terminal.reload() // to the zoom that such a screen has
  await fingers.touch('Usuário de acesso')
  await fingers.touch('Esqueci minha senha', 80)
  await terminal.see('Recuperar senha')
  await fingers.touch('Voltar', 80)
  await terminal.see('Login de acesso')
  await fingers.type('an')
  const letter = await fingers.locate('[data-skbtn="a"]')
  // This is the last letter of "ana", still held down while another finger touches Enter. Both
  // touches have to count, or the name would stay "an".
  const otherThumb = await terminal.page.touchscreen.touchStart(letter.x, letter.y)
  await fingers.hold('[data-skbtn="{enter}"]', 80)
  await otherThumb.end()
  await fingers.type('1234')
  const enter = await fingers.locate('[data-skbtn="{enter}"]')
  // Touches 15 px below the middle of the key. The login closes the keyboard, and the same touch
  // must not go on to the button behind it.
  await terminal.hands.touch({ x: enter.x, y: enter.y + 15 }, 80)
  await terminal.see('Bem vindo, Ana Souza')
  // Behind the key stands "Sincronizar tudo", which asks first.
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
  await fingers.touch('Sair')
  await fingers.touch('Sim, efetuar logout')
  await terminal.see('Login de acesso')
  // The next test types on a real keyboard at the former size, so both changes are taken back.
  await changeSettings(terminal, { general: { activeVirtualKeyboard: false } })
  await terminal.page.setViewport(size)
}, 120_000)

test('who stays connected enters by himself, also when the database went back in time', async () => {
  // The user field takes name and password in one, and the password must not stay readable on the
  // screen.
  await fill('Usuário de acesso', 'ana:1234')
  expect(await terminal.text()).not.toContain('1234')
  await terminal.click('Manter conectado')
  await terminal.click('Entrar')
  await terminal.see('Bem vindo, Ana Souza')
  await expect.poll(() => readStored(terminal, 'lastUser')).toBe('ana')

  await terminal.synchronize()
  const before = await productDownloads()
  // A filled value means that this download asked for changes alone. It is the state from which
  // the restart has to fall back to a full one.
  expect(before.at(-1)).not.toBe('')
  // The file is changed while the application is closed, so that a running one can't write over
  // it.
  await terminal.quit()
  // The storage remembers a later moment than the database does.
  const later = Number(await readStored(terminal, 'lastSignal')) + 1000
  await writeFile(storedFile(terminal, 'lastSignal'), String(later))
  await terminal.start()
  await terminal.see('A base do caixa foi recuperada: os produtos estão sendo recarregados da nuvem.')
  await terminal.see('Bem vindo, Ana Souza')
  // The index points at the first download after the restart. Until that comes the value is
  // undefined, which is not the empty string of a full download, so the poll goes on.
  await expect.poll(async () => (await productDownloads())[before.length]).toBe('')
}, 120_000)
