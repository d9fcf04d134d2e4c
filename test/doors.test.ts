/** Ways in that must be shut, and ways out that must be there. */

import { cpSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { md5Hex } from '../src/app/helper/Function/digests'
import { DEMO_REGISTRATION } from '../standins/portal'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({ registered: false })
}, 120_000)
afterAll(() => terminal?.close())

const requests = async (path: string) => (await terminal.portal.calls(path)).length
const fill = async (label: string, text: string) => {
  await terminal.click(label)
  await terminal.evaluate(() => (document.activeElement as HTMLInputElement).select())
  await terminal.type(text)
}

async function sendToBrowser<Result>(method: string, data?: object): Promise<Result> {
  const session = await terminal.page.browser().target().createCDPSession()
  return session.send(method as never, data as never)
}
const listTargets = async () =>
  (
    await sendToBrowser<{ targetInfos: { targetId: string; url: string }[] }>('Target.getTargets', {
      filter: [{ type: 'page' }, { type: 'other' }],
    })
  ).targetInfos
const countTools = async () => (await listTargets()).filter(({ url }) => url.startsWith('devtools:')).length

async function pressControlI() {
  await terminal.page.keyboard.down('Control')
  await terminal.page.keyboard.press('i')
  await terminal.page.keyboard.up('Control')
}

test('a mistyped token gives one dialog, and a form without a number registers nothing', async () => {
  await fill('CNPJ da loja', DEMO_REGISTRATION.cnpj)
  await fill('Token de acesso', '000000000000')
  await terminal.press('Tab')
  await terminal.see('houve uma falha ao verificar as lojas')
  await terminal.click('Ok')
  await fill('Token de acesso', DEMO_REGISTRATION.token)
  await terminal.press('Tab')
  await terminal.reach('SceneInitialSetting', form => form.storeReferenceList.length > 0 && !form.connectingServer)
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
  await terminal.click('Confirmar')
  await terminal.see('Informe o número do terminal.')
  await terminal.click('Ok')
  await fill('Número do terminal', '4')
  expect([await requests('/store/references'), await requests('/register*')]).toEqual([2, 0])

  await terminal.portal.settings({ general: { activeVirtualKeyboard: true } })
  await terminal.click('Confirmar')
  await terminal.see('Lembrar usuário')
  await terminal.reach('HelperSettings', settings => settings.general.activeVirtualKeyboard === true)
})

test('a touch on a check box or a label counts while the on-screen keyboard is up', async () => {
  await terminal.click('Senha')
  await terminal.page.waitForSelector('.with-keyboard .hg-button')
  await terminal.click('Lembrar usuário')
  await terminal.reach('SceneLogin', form => form.rememberLogin)
  await terminal.click('Usuário de acesso')
  await expect
    .poll(() => terminal.evaluate(() => (document.activeElement as HTMLInputElement).labels?.[0]?.textContent))
    .toContain('Usuário de acesso')
})

test('tools that the shell did not open are closed; its own open for a technical user who has logged in since this start', async () => {
  const page = (await listTargets()).find(({ url }) => url.includes('terminal.localhost'))
  const { targetId } = await sendToBrowser<{ targetId: string }>('Target.openDevTools', { targetId: page?.targetId })
  await expect.poll(async () => (await listTargets()).map(target => target.targetId)).not.toContain(targetId)

  await fill('Usuário', 'sup:9999')
  await terminal.press('Enter')
  await terminal.see('Sincronizar')
  await pressControlI()
  await expect.poll(countTools).toBe(1)
  await terminal.synchronize()
  expect(await countTools()).toBe(1)

  await terminal.quit()
  await terminal.start({ operator: null })
  await pressControlI()
  await terminal.click('Senha')
  await terminal.page.waitForSelector('.with-keyboard .hg-button')
  expect(await countTools()).toBe(0)
})

test('an uncaught error is reported with its place in the source', async () => {
  await terminal.evaluate(() => {
    const broken = new KeyboardEvent('keydown')
    Object.defineProperty(broken, 'key', { value: undefined })
    window.dispatchEvent(broken)
  })
  await expect
    .poll(async () => JSON.stringify(await terminal.portal.calls('/logerror')))
    .toMatch(/src\/app\/core\/keyboard\/\w+\.ts:\d+/)
})

test('neither an answer of the Portal nor a password is left on the disk, and that message only where secrets are hidden', async () => {
  await terminal.quit()
  const files = readdirSync(terminal.dataFolder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => path.join(entry.parentPath, entry.name))
  const holding = (text: string) => files.filter(file => readFileSync(file).includes(text))
  expect(holding('[PAGE] TypeError')).toHaveLength(1)
  expect([
    ...holding('Cannot read properties').filter(file => !/(terminal|failure)\.log$/.test(file)),
    ...holding('/api/device/store/references'),
    ...holding('/api/device/settings'),
    ...holding(md5Hex('9999')),
  ]).toEqual([])
})

describe('at the counter', () => {
  let shop: Terminal
  const getData = () => path.join(shop.dataFolder, 'profile/Default')

  beforeAll(async () => {
    await terminal.quit()
    shop = await openTerminal({ platform: 'win32', saleModel: 'SALEMODEL_TRADITIONAL' })
  }, 180_000)
  afterAll(() => shop?.close())

  test('a card, a badge or a password that is read as a product is told to nobody, unlike a code', async () => {
    const secrets = [';4111111111111111=25121010000012300000?', 'CRACHA-07', 'sup:9999']
    for (const text of [...secrets, '7899999999994']) {
      await shop.scan(text)
      await shop.reachStatus('STATUS_SHOWING_PRODUCT_NOT_FOUND')
      await shop.press('Escape')
      await shop.reachStatus('STATUS_WAITING_PRODUCT')
    }
    await shop.synchronize()
    const sent = JSON.stringify(await shop.portal.calls())
    expect(sent).toContain('7899999999994')
    for (const secret of ['41111111', 'CRACHA-07', '9999"']) expect(sent).not.toContain(secret)
  })

  test('data that a hand put back give no number twice', async () => {
    const copy = path.join(shop.dataFolder, 'copy')
    const sellOffline = async () => {
      await shop.portal.script({ path: '/*', times: Number.POSITIVE_INFINITY, drop: true })
      await shop.scan('7891000000304')
      await shop.see('ARROZ 5KG')
      await shop.action('FINISH_SALE')
      await shop.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
      await shop.press('Enter')
      await shop.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
      await shop.press('Enter')
      await shop.reachStatus('STATUS_WAITING_PRODUCT')
      return Math.max(...(await shop.rows('document')).map(({ document_number }) => Number(document_number)))
    }
    await shop.quit()
    cpSync(getData(), copy, { recursive: true })
    await shop.start()
    const lastNumber = await sellOffline()
    await shop.quit()
    rmSync(getData(), { recursive: true })
    cpSync(copy, getData(), { recursive: true })
    await shop.start()
    expect(await sellOffline()).toBe(lastNumber + 1)
  }, 180_000)
})
