import { randomBytes } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { readPendingCrashes } from '../shell/crash'
import { createEnvironment } from '../shell/environment'
import { findFreePort } from '../standins/findFreePort'
import { canBuildDisplayLibrary, installDisplayLibrary } from '../standins/keyboardDisplay/installDisplayLibrary'
import { connectMicroTerminal, ENTER } from '../standins/microTerminal/connectMicroTerminal'
import { connectPriceChecker } from '../standins/priceChecker/connectPriceChecker'
import { openTerminal, type Terminal } from './terminal'

const PATIENCE = { timeout: 20_000 }
let terminal: Terminal
let ports: { priceChecker: number; microTerminal: number }

beforeAll(async () => {
  ports = { priceChecker: await findFreePort(), microTerminal: await findFreePort() }
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    shellOptions: [`--micro-terminal-port=${ports.microTerminal}`],
    settings: {
      balance: { active: true, protocol: 'demand' },
      presale: { active: true, microTerminalServer: true },
      priceCheckerTerminal: { serverActive: true, port: ports.priceChecker },
    },
  })
})
afterAll(() => terminal?.close())

async function enter(code: string): Promise<void> {
  await terminal.type(code)
  await terminal.press('Enter')
}

/** A synchronization that is already under way has read the old settings: it is asked for until the new ones are there. */
async function changeSettings(settings: Record<string, Record<string, unknown>>): Promise<void> {
  const fetchSettings = async () => {
    await terminal.portal.settings(settings)
    await terminal.synchronize()
    return terminal.state('HelperSettings')
  }
  await expect.poll(fetchSettings, { ...PATIENCE, interval: 500 }).toMatchObject(settings)
}

const getLines = async () => (await terminal.state('SceneSale')).productList

test('cheese is weighed once the scale has settled', async () => {
  terminal.scale.answer('\x0201.000\r', '\x0201.200\r')
  await enter('45')
  await terminal.reachLines(1)
  await enter('101')
  await terminal.reachLines(2)
  expect(await getLines()).toMatchObject([{ quantity: 1.2, product_unit: 'KG' }, { quantity: 1 }])
  expect(terminal.scale.countRequests()).toBeGreaterThanOrEqual(5)
  await terminal.see('47,88')
})

test('Esc gives the sale back from a silent scale; what is put down after its code is weighed', async () => {
  terminal.scale.fallSilent()
  await enter('45')
  await terminal.reachStatus('STATUS_WAITING_FOR_BALANCE_READING')
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  terminal.scale.put(0)
  await enter('45')
  await terminal.reachStatus('STATUS_WAITING_FOR_BALANCE_READING')
  terminal.scale.put(350)
  await terminal.reachLines(3)
  expect((await getLines()).map(({ quantity }) => quantity)).toContain(0.35)
})

test('what does not fit the scale is weighed elsewhere, and its weight typed by heart', async () => {
  terminal.scale.put(0)
  await terminal.hands.typeOn('45 Enter F6 1750 Enter 101 Enter', 150)
  await terminal.reachLines(5)
  expect((await getLines()).map(({ quantity }) => quantity)).toContain(1.75)
  // The next product's code is no weight.
  await terminal.hands.typeOn('45 Enter 101 Enter', 150)
  await terminal.see('O que foi digitado não entrou')
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await getLines()).toHaveLength(5)
})

test('a waiter puts two cans on a comanda', async () => {
  const device = await connectMicroTerminal(ports.microTerminal)
  onTestFinished(device.close)
  await device.see('Informe a comanda:')
  device.type(`7${ENTER}`)
  await device.see('Informe a produto:')
  device.type(`2*101${ENTER}`)
  await device.see('Confirma o produto?\n2*REFRIGERANTE LATA')
  device.type(ENTER)
  await device.see('Produto confirmado!')
  const calls = await terminal.portal.calls('/presale/product/insert')
  const productdata = { quantity: 2, price: 4.5, entry_method: 'typed' }
  expect(calls).toMatchObject([{ fields: { identificator: '7', productdata } }])
})

test('a price checker is answered, whatever other devices send', async () => {
  for (const port of Object.values(ports)) {
    const stranger = await connectPriceChecker(port)
    stranger.send(randomBytes(1_000_000).toString('latin1'))
    onTestFinished(stranger.close)
  }
  const device = await connectPriceChecker(ports.priceChecker)
  onTestFinished(device.close)
  expect([await device.read(), await device.ask('#tc506')]).toEqual(['#ok', '#alwayslive'])
  expect(await device.ask('#7896000110022')).toBe(`#${'Refrigerante Cola 2 L'.padEnd(80)}|R$ 9,49`)
  expect(await device.ask('#00045')).toBe(`#${'QUEIJO PRATO'.padEnd(80)}|R$ 39,90`)
})

test('a label that the scale contradicts asks for the supervisor and nothing else', async () => {
  await changeSettings({ general: { enableBalanceLabelWeightCheck: true } })
  terminal.scale.put(800)
  await terminal.scan('2000045005006')
  await terminal.see('Peso não confere. Etiqueta: 0,500 kg. Balança: 0,800 kg.')
  await terminal.screenshot('label-weight-mismatch.png')
  await terminal.click('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await getLines()).toHaveLength(5)
})

async function crash(): Promise<void> {
  // A page that is dead may never answer.
  const readLoadTime = () =>
    Promise.race([terminal.evaluate(() => performance.timeOrigin).catch(() => 0), sleep(500, 0)])
  const lastLoad = await terminal.evaluate(() => performance.timeOrigin)
  await terminal.killScreen()
  await expect.poll(readLoadTime, PATIENCE).toBeGreaterThan(lastLoad)
  await terminal.resume()
}

test.for([
  { name: 'reload', interrupt: () => terminal.reload(), grams: 125 },
  { name: 'crash', interrupt: crash, grams: 250 },
])('after a $name in the middle of a reading, it goes on and the servers open again', async ({ interrupt, grams }) => {
  terminal.scale.fallSilent()
  await enter('45')
  await terminal.reachStatus('STATUS_WAITING_FOR_BALANCE_READING')
  await interrupt()

  const [pad, checker] = [
    await connectMicroTerminal(ports.microTerminal),
    await connectPriceChecker(ports.priceChecker),
  ]
  onTestFinished(pad.close)
  onTestFinished(checker.close)
  await pad.see('Informe a comanda:')
  expect(await checker.read()).toBe('#ok')
  terminal.scale.put(grams)
  await terminal.reach('SceneSale', ({ productList }) => productList.some(({ quantity }) => quantity === grams / 1000))
})

test.runIf(canBuildDisplayLibrary)('the keyboard shows the last item, and its death costs no sale', async () => {
  const environment = createEnvironment({ dataFolder: terminal.dataFolder, log: console })
  const library = installDisplayLibrary(environment.programDataFolder)
  await changeSettings({ general: { keyboardModel: 'smak' } })
  await enter('101')
  await terminal.see('REFRIGERANTE LATA')
  await expect.poll(library.shown, PATIENCE).toContain('[1x REFRIGERANTE LATA]')

  library.unplug()
  const lines = (await getLines()).length
  await enter('103')
  await expect.poll(() => readPendingCrashes(environment)[0], PATIENCE).toMatchObject({ serviceName: 'keyboard-smak' })
  await terminal.reachLines(lines + 1)
})

test('on the touch screen a dialog asks for the product on the scale', async () => {
  await changeSettings({ general: { saleModel: 'SALEMODEL_CATEGORIZED' } })
  await terminal.page.waitForSelector('.CategoryTile')
  terminal.scale.fallSilent()
  await enter('45')
  await terminal.see('Ponha o produto sobre a balança.')
  await terminal.screenshot('scale-reading.png')
  await terminal.click('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})
