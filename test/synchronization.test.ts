import { afterEach, expect, test } from 'vitest'
import { findText } from './operator/findText'
import { openTerminal, type Terminal } from './terminal'

const JOURNEY_MS = 120_000
const F8 = 119

let terminal: Terminal | undefined
afterEach(async () => {
  await terminal?.close()
  terminal = undefined
})

test(
  'with the Portal out of reach, the key on the sale scene says so',
  async () => {
    terminal = await openTerminal({ settings: { hotkey: { SYNCHRONIZE: F8, OPEN_CASH_DRAWER: null } } })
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
        Reflect.get(window, 'db').close()
        const request = indexedDB.open('quenvar', version)
        request.onerror = () => reject(request.error)
        request.onsuccess = () => {
          resolve(request.result.version)
          request.result.close()
        }
      })
    expect(await terminal.evaluate(openNative, 560)).toBe(560)
    await terminal.restart().catch(() => {}) // it waits for a login that must not come
    await terminal.see('Atualize o Quenvar para continuar')
    expect(terminal.page.url()).not.toContain('/Login')
    expect(await terminal.evaluate(openNative)).toBe(560)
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
    await terminal.kill()
    expect(findText('segredo-demo-77', terminal.dataFolder)).toBe('')
  },
  JOURNEY_MS,
)
