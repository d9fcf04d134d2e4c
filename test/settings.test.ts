/*
 * Works through the settings scene as a supervisor does and compares three things: what the page
 * shows, the working copy being edited, and the settings that are stored. The helpers open the
 * scene from the menu, find fields by their label and leave by a button that either discards or
 * saves. Each test returns to the menu, where the next one begins, so one terminal is enough for
 * all of them. The last two also follow the identity of the terminal through files on the disk, a
 * restart and a complete wipe, and the wipe has to stay last.
 */
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startScale } from '../standins/scale'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
/**
 * Started while the module loads, because the settings in beforeAll contain its path.
 */
const securityScale = startScale()

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    cashierOpen: false,
    settings: {
      general: { enableSecurityBalance: true, applicationZoom: 1 },
      balance: { active: true },
      securityBalance: { active: true, port: securityScale.path },
      presale: { active: true },
    },
  })
})
afterAll(async () => {
  securityScale.close()
  await terminal.close()
})

/**
 * What is being edited and not yet stored. The next function reads what is in force, so comparing
 * the two shows whether a change was saved.
 */
const workingCopy = async () => (await terminal.state('SceneSettings')).values
const saved = () => terminal.state('HelperSettings')

async function openSettings() {
  await terminal.click('Ajustes')
  await terminal.see('Ajustes do sistema')
}

/**
 * "Voltar" drops the changes, "Gravar alterações" stores them. Both lead to the menu, which
 * openSettings needs to start from.
 */
async function leave(button: string) {
  await terminal.click(button)
  await terminal.see('Sincronizar tudo')
}

/**
 * Repeats inside the page until the field exists and really has the focus. Of several labels with
 * the same text the last one in the page counts. The text of an input is selected as well, so that
 * typing replaces it.
 */
async function focus(label: string) {
  await terminal.page.waitForFunction(
    text => {
      const field = [...document.querySelectorAll('label')].findLast(label => label.innerText === text)?.control
      field?.focus()
      if (field instanceof HTMLInputElement) field.select()
      return field && document.activeElement === field
    },
    {},
    label,
  )
}

async function fill(label: string, text: string) {
  await focus(label)
  // The whole text is selected by now, so a single Backspace empties the field.
  await terminal.press('Backspace')
  await terminal.type(text)
}

/** Picks the option that begins with this text; answers all that were on offer. */
async function choose(label: string, text: string): Promise<string[]> {
  await focus(label)
  return terminal.evaluate(wanted => {
    const select = document.activeElement as HTMLSelectElement
    const options = [...select.options].map(option => option.text)
    // Takes the first match: "Mercado Modelo" finds the shop of that name before "Mercado Modelo
    // Filial". Setting the index from a script fires no event, so the change event has to be sent
    // by hand for the page to notice.
    select.selectedIndex = options.findIndex(option => option.startsWith(wanted))
    select.dispatchEvent(new Event('change', { bubbles: true }))
    return options
  }, text)
}

test('the search leaves the matching fields; theme and zoom go back when nothing is saved', async () => {
  await openSettings()
  await terminal.type('cpf xyz')
  await terminal.see('Nenhum ajuste encontrado para "cpf xyz".')
  await terminal.click('Limpar a pesquisa')
  await terminal.type('pneu')
  await terminal.see('Nenhum ajuste encontrado para "pneu".')
  await terminal.click('Limpar a pesquisa')
  await terminal.see('Série da NF-e')
  await terminal.click('Controle de caixa')
  const marked = () => terminal.page.$eval('.SettingsMenu [aria-current=true]', entry => entry.textContent)
  // The position is divided by the zoom, so that it does not depend on the zoom in force. A
  // precision of -1 accepts less than 5 pixels of difference from 108.
  const top = () =>
    terminal.page.$eval('[data-panel=cashier]', panel =>
      Math.round(panel.getBoundingClientRect().top / panel.currentCSSZoom),
    )
  await expect.poll(top, { timeout: 10_000 }).toBeCloseTo(108, -1)
  await expect.poll(marked).toBe('Controle de caixa')
  await choose('Tema do aplicativo', 'Escuro')
  await focus('Zoom do aplicativo')
  // One step to the left takes the zoom from 1 to 0.95. It shows on the page at once, before
  // anything is saved.
  await terminal.press('ArrowLeft')
  const look = () => terminal.evaluate(() => [document.documentElement.dataset.theme, document.body.style.zoom])
  await expect.poll(look).toEqual(['dark', '0.95'])
  await leave('Voltar')
  await expect.poll(look).toEqual(['light', '1'])
})

test('numbers are stored as they were typed, and the wheel scrolls the page', async () => {
  await openSettings()
  await fill('Limite de troco (R$)', '2,50')
  await terminal.click('Nº da próxima NFC-e')
  await fill('Nº da próxima NFC-e', '57')
  const scrolled = () => terminal.evaluate(() => document.querySelector('.Scene')?.scrollTop ?? 0)
  const before = await scrolled()
  // Turns the wheel upwards while a number field is in use. The page must scroll, and the 57 must
  // still be 57 when it is stored.
  await terminal.page.mouse.wheel({ deltaY: -120 })
  await expect.poll(scrolled, { timeout: 10_000 }).toBeLessThan(before)
  await leave('Gravar alterações')
  expect(await saved()).toMatchObject({ general: { paymentChangeLimit: 2.5 }, fiscal: { nextDocumentNumber65: 57 } })
})

test('printer and drawer are tested with settings that are not saved', async () => {
  // Kept for the comparison at the end: the tests print with the edited values, but the stored
  // ones must not change.
  const { printer } = await saved()
  await openSettings()
  await choose('Colunas', '32')
  await terminal.click('Testar impressão')
  // The first job must have arrived before the drawer is tested, as the jobs are told apart by
  // their order.
  await expect.poll(() => terminal.printer.jobs(), { timeout: 10_000 }).toHaveLength(1)
  await choose('Saída da gaveta na impressora', 'As duas')
  await terminal.click('Testar gaveta')
  await expect.poll(() => terminal.printer.jobs(), { timeout: 10_000 }).toHaveLength(2)

  // latin1 turns each byte into one character, so the raw bytes can be compared as text.
  const [page = '', pulse] = (await terminal.printer.jobs()).map(job => Buffer.from(job.bytes).toString('latin1'))
  // The title has 18 characters. Centred in the 32 columns chosen above it gets (32 - 18) / 2 = 7
  // spaces.
  expect(page).toContain(`\x01${' '.repeat(7)}Teste de impressao`)
  // Splitting gives one part more than there are matches: 3 parts mean that the sequence occurs
  // twice, 2 that the address occurs once.
  expect(page.split('\x1d\x6b\x46\x16')).toHaveLength(3)
  expect(page.split('/qrcode?p=')).toHaveLength(2)
  // The same command twice, for outlet 0 and outlet 1, as "As duas" asks for.
  expect(pulse).toBe('\x1b\x70\x00\x32\x32\x1b\x70\x01\x32\x32')
  await expect
    .poll(async () => JSON.stringify(await terminal.rows('suspiciousaction')))
    .toMatch(/printer-settings-test.*both/)
  await leave('Voltar')
  expect((await saved()).printer).toEqual(printer)
})

test('after a cancelled test of one scale, the other one shows its own weight', async () => {
  await openSettings()
  await choose('Modelo da tela de vendas', 'Auto-atendimento')
  // The buttons have the same text, so they are told apart by their position in the page.
  const pressTest = async (index: number) => {
    await (await terminal.page.$$('button::-p-text(Testar comunicação)'))[index]?.evaluate(button =>
      (button as HTMLElement).click(),
    )
    await terminal.see('Ponha um produto na balança')
  }
  await pressTest(0)
  await terminal.click('Cancelar')
  // The cancelled test must be over before the next begins, or its state could be taken for that
  // of the second.
  await terminal.reach('SceneSettings', ({ scaleTest }) => scaleTest === null)
  await pressTest(1)
  // Both scales now hold a weight. If the first test were still listening, 0,750 could appear
  // instead of 1,250.
  terminal.scale.put(750)
  securityScale.put(1250)
  await terminal.see('Peso capturado: 1,250')
  await terminal.click('Ok')
  await leave('Voltar')
})

test('a copy brings the ticked sections', async () => {
  const before = await saved()
  await openSettings()
  await terminal.click('Abrir modo avançado')
  await terminal.click('Copiar de outro')
  await focus('Terminal a ser copiado')
  expect(await choose('Loja', 'Mercado Modelo')).toEqual([
    'Todas as lojas',
    'Loja sem nome',
    'Mercado Modelo',
    'Mercado Modelo Filial',
  ])
  await choose('Terminal a ser copiado', 'Caixa 2')
  // The first two boxes are left as they are; the clicks go one after the other.
  for (const box of (await terminal.page.$$('.modal .form-check')).slice(2)) await box.click()
  await terminal.click('Confirmar cópia')
  await terminal.see('Configurações copiadas com sucesso!')
  // The copy reaches the working copy only. The general section differs from the own one in the
  // scene after login, and the hotkeys stay as they were.
  expect(await workingCopy()).toMatchObject({
    general: { ...before.general, sceneAfterLogin: '/Sale' },
    printer: { columns: '38' },
    hotkey: before.hotkey,
  })
  await leave('Voltar')
  expect((await saved()).general).toEqual(before.general)
})

test('a key is bound by keyboard alone, and does nothing more while it is held', async () => {
  await openSettings()
  await terminal.click('Definir teclas de atalho')
  await (await terminal.page.waitForSelector('.HotkeyRow:nth-of-type(4) .binding'))?.focus()
  await terminal.press('Enter')
  await terminal.see('Pressione a tecla desejada para a ação')
  // A second keydown without a keyup is what a held key sends. The first one binds Enter, and the
  // repeat must not press a button in the dialog that follows.
  for (let repeats = 0; repeats < 2; repeats += 1) await terminal.page.keyboard.down('Enter')
  await terminal.page.keyboard.up('Enter')
  await terminal.see('A tecla Enter também está em:')
  expect(await terminal.state('SceneSettings')).toMatchObject({
    activeHotkey: null,
    showHotkeys: true,
    values: { hotkey: { CLEAR: 13 } },
  })
  await (await terminal.page.$('.modal-footer .btn'))?.click()
  await leave('Voltar')
})

test('a new identity holds though its upload failed, also after a save and a restart', async () => {
  const before = (await saved()).server
  await openSettings()
  // Only the next call to this path fails, so a later attempt can go through.
  await terminal.portal.script({ path: '/device/settings', times: 1, status: 500 })
  await terminal.click('Abrir modo avançado')
  await terminal.click('Gerar nova identificação')
  await terminal.click('Confirmar')
  await terminal.see('Nova identificação gerada')
  await terminal.click('Ok')
  await leave('Gravar alterações')
  // After the restart the identity can come only from what was stored.
  await terminal.restart()
  await terminal.synchronize()

  const { deviceId, serialNumber } = (await saved()).server
  expect(deviceId).not.toBe(before.deviceId)
  expect(await terminal.portal.calls('/device/renew-identity')).toMatchObject([
    { fields: { serialnumber: serialNumber } },
  ])
  expect((await terminal.portal.calls('/settings')).at(-1)?.fields.iddevice).toBe(deviceId)
  // The serial number is kept in two places on the disk, and both must hold the new one.
  expect(readData('home/Quenvar/device.uuid')).toBe(serialNumber)
  expect(readData(STORED_SERIAL_NUMBER)).toBe(serialNumber)
})

/**
 * Used by the test above as well. That works because the tests run after the whole module has been
 * loaded.
 */
const STORED_SERIAL_NUMBER = 'profile/Default/terminal-storage/device-uuid.txt'
const readData = (file: string) => readFileSync(path.join(terminal.dataFolder, file), 'utf8')

test('"Todos os dados" leaves a terminal that was never set up, with its serial number', async () => {
  const { serialNumber } = (await saved()).server
  const hasMirror = () => existsSync(path.join(terminal.dataFolder, 'home/Quenvar/settings.json'))
  expect(hasMirror()).toBe(true)
  await openSettings()
  for (const button of ['Abrir modo avançado', 'Limpar memória', 'Todos os dados']) await terminal.click(button)
  await terminal.see('Deseja realmente limpar')
  // Listens before the click; the browser might otherwise be gone before anyone waits for it.
  const closed = new Promise(resolve => terminal.page.browser().once('disconnected', resolve))
  await terminal.click('Confirmar').catch(() => 'The window may close before the click is acknowledged.')
  await closed
  await terminal.reattach()
  await terminal.see('CNPJ da loja')
  expect(await terminal.rows('product')).toEqual([])
  // The mirror of the settings is deleted, while the serial number survives in the storage of the
  // profile.
  expect(hasMirror()).toBe(false)
  expect(readData(STORED_SERIAL_NUMBER)).toBe(serialNumber)
})
