/*
 * Drives a real terminal through a Portal that stops answering, a database of a higher version, a
 * kill and a wiped IndexedDB. Each test opens a terminal of its own into one shared variable and
 * the hook behind it closes that terminal, so the tests must run one after the other. Where the
 * Portal has to be out of reach, a script drops every path without limit, and only after the
 * terminal has opened, because registration and login need its answers.
 */
import { afterEach, expect, test } from 'vitest'
import { findText } from './operator/findText'
import { openTerminal, type Terminal } from './terminal'

const JOURNEY_MS = 120_000
const F8 = 119

let terminal: Terminal | undefined
// When `openTerminal` fails, it has closed its terminal itself and nothing was assigned. Clearing
// the variable keeps this hook from closing an earlier terminal again.
afterEach(async () => {
  await terminal?.close()
  terminal = undefined
})

test(
  'the key on the sale scene says how it went: well with unchanged settings, badly with the Portal out of reach',
  async () => {
    terminal = await openTerminal({ settings: { hotkey: { SYNCHRONIZE: F8, OPEN_CASH_DRAWER: null } } })
    await terminal.synchronize()
    await terminal.action('SYNCHRONIZE')
    await terminal.see('Sincronização concluída.')
    // The first message has to be gone before the Portal is cut off, or the last check would find
    // the old success on the screen.
    await expect.poll(() => terminal?.text(), { timeout: 20_000 }).not.toContain('Sincronização concluída.')

    await terminal.portal.script({ path: '/*', times: Number.POSITIVE_INFINITY, drop: true })
    await terminal.action('SYNCHRONIZE')
    await terminal.see(/Sincronizando com a nuvem\.\.\./i)
    await terminal.see('Não foi possível concluir a sincronização. Verifique a conexão.')
    expect(await terminal.text()).not.toContain('Sincronização concluída.')
  },
  JOURNEY_MS,
)

test(
  "a newer program's database is neither opened nor changed",
  async () => {
    terminal = await openTerminal({ operator: null })
    const openNative = (version?: number) =>
      new Promise<number>((resolve, reject) => {
        // An open connection would block the upgrade to a higher version, so the page's own goes
        // first.
        Reflect.get(window, 'db').close()
        const request = indexedDB.open('quenvar', version)
        request.onerror = () => reject(request.error)
        request.onsuccess = () => {
          resolve(request.result.version)
          request.result.close()
        }
      })
    expect(await terminal.evaluate(openNative, 570)).toBe(570)
    await terminal.restart().catch(() => {}) // it waits for a login that must not come
    await terminal.see('Atualize o Quenvar para continuar')
    for (let search = 0; search < 2; search += 1) await terminal.click('Tentar de novo')
    await terminal.see('Não foi possível baixar a atualização.')
    expect(terminal.page.url()).not.toContain('/Login')
    // Without a version the database opens at the one it has: still 570 means that the program
    // left it alone.
    expect(await terminal.evaluate(openNative)).toBe(570)
  },
  JOURNEY_MS,
)

test(
  'the password of the fiscal certificate is nowhere on the disk',
  async () => {
    terminal = await openTerminal({ operator: null })
    await terminal.portal.settings({ fiscal: { certificatePassword: 'segredo-demo-77' } })
    await terminal.synchronize()
    await terminal.synchronize()
    // The data folder outlives the kill and goes only with `close`, so the search must come before
    // the hook.
    await terminal.kill()
    expect(findText('segredo-demo-77', terminal.dataFolder)).toBe('')
  },
  JOURNEY_MS,
)

test(
  'a database that breaks while the terminal sells comes back with the sale that the Portal does not have yet',
  async () => {
    terminal = await openTerminal({ platform: 'win32', settings: { system: { enableBackupRecovery: true } } })
    await terminal.portal.script({ path: '/*', times: Number.POSITIVE_INFINITY, drop: true })
    await terminal.scan('7891000000304')
    await terminal.see('ARROZ 5KG')
    await terminal.action('FINISH_SALE')
    await terminal.click('DINHEIRO')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.press('Enter')
    await terminal.see('Venda finalizada com sucesso!')
    const [sale] = await terminal.rows('document')
    const countSnapshots = () => terminal?.evaluate(async () => (await window.__backup?.list())?.length)
    await expect.poll(countSnapshots).toBe(2)

    // What the browser does with a database that it finds damaged.
    const browser = await terminal.page.createCDPSession()
    const { origin } = new URL(terminal.page.url())
    await browser.send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' })
    await terminal.see('Recuperando dados', 60_000)
    await terminal.reattach()
    await expect.poll(() => terminal?.page.url()).toMatch(/Login|Home|Sale/)
    // The list must match in length too: exactly one sale, with the id it had before the wipe.
    expect(await terminal.rows('document')).toMatchObject([{ iddocument: sale?.iddocument, synchronization: 1 }])
  },
  JOURNEY_MS,
)
