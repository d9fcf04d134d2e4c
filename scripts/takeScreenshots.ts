/** Opens the demo shops, uses each as its console says, and takes the README's pictures anew. */

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { waitForFrame } from '../test/operator/inPage'
import { Terminal } from '../test/terminal'
import { buildTerminal } from './buildTerminal'
import { DEMO_COMMANDS, type DemoCommandName } from './demoCommands'
import { openDemoStore } from './demoStore'
import { requireBrowser } from './requireBrowser'

const PICTURES = fileURLToPath(new URL('../docs', import.meta.url))
const BASKET = ['7896000110015', '7891000000304', '7896000110022', '7891000000106']
/** The bagging scale lets these pass without a weight. */
const LIGHT_BASKET = ['7896000110022', '7896000110015']
const ORDER_PATIENCE_MS = 90_000

/**
 * What a visit gets to work with: the terminal itself, the commands of the demo console, and a
 * camera that takes a picture's name without folder or ending.
 */
type Visit = {
  terminal: Terminal
  play: (command: DemoCommandName, value?: string) => unknown
  take: (picture: string) => Promise<void>
}

/**
 * The keys are names of demo shops, and without arguments all are visited in this order. Each
 * visit waits for what the screen shows before its next step, since a click or picture that comes
 * too early would meet the screen before.
 */
const VISITS: Record<string, (visit: Visit) => Promise<void>> = {
  async market({ terminal, play, take }) {
    await scanAll(terminal, BASKET)
    await terminal.type('45')
    await terminal.press('Enter')
    // The four scanned codes and the typed 45 make five lines.
    await terminal.reachLines(BASKET.length + 1)
    await terminal.click('Hortifruti')
    await terminal.see('Abacaxi')
    await take('counter')
    await terminal.click('Finalizar')
    await terminal.click('Pix')
    await terminal.click('Ok')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.click('Confirmar')
    // The picture in the dialog must be there before the console's `pix` command is played. The
    // sale's lines then go back to zero, which shows that the sale has ended.
    await terminal.page.waitForSelector('.modal img')
    await play('pix')
    await terminal.reachLines(0)
  },
  async restaurant({ terminal, play, take }) {
    for (const order of ['1001', '1003']) await play('pedido', order)
    await terminal.evaluate(() => window._history?.push('/Home'))
    await terminal.click('iFood')
    await terminal.see('1003', ORDER_PATIENCE_MS)
    // Waiting for each order's own total keeps the second click from falling on the first order:
    // 25,90 is confirmed, then 54,00 has to appear.
    for (const total of ['25,90', '54,00']) {
      await terminal.see(new RegExp(`Total do pedido:\\s+R\\$ ${total}`))
      await terminal.click('Confirmar pedido')
    }
    // The text must occur twice, once for each confirmed order; `[\s\S]+` lets line breaks stand
    // between them.
    await terminal.see(/Aguardando preparo[\s\S]+Aguardando preparo/, ORDER_PATIENCE_MS)
    await terminal.click('Pedido: 1001')
    await terminal.see('Detalhes do pedido: 1001')
    await take('delivery')
  },
  async waiter({ terminal, take }) {
    await terminal.see('3 produtos')
    await take('comandas')
  },
  async table({ terminal, take }) {
    // Products are clicked only once a pre-sale is selected. The item count after each click shows
    // that the product has arrived.
    await terminal.reach('SceneSale', sale => sale.selectedPreSale !== null)
    await terminal.click('HAMBURGUER')
    await terminal.see('1 item')
    await terminal.click('Batata Frita')
    await terminal.see('2 itens')
    await take('table')
  },
  async 'self-checkout'({ terminal, take }) {
    await terminal.click('Toque na tela')
    await terminal.see('Seu carrinho ainda está vazio')
    await scanAll(terminal, LIGHT_BASKET)
    await take('self-checkout')
  },
  async buffet({ terminal, play, take }) {
    await terminal.see(/coloque o prato/i)
    await play('peso', '812')
    await terminal.see(/retire seu ticket/i)
    await take('buffet')
  },
  async 'price-checker'({ terminal, take }) {
    await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
    await terminal.scan(BASKET[0])
    await terminal.see('18,90')
    await take('price-checker')
  },
}

requireBrowser()
const build = await buildTerminal()
const chosen = process.argv.slice(2)
for (const shop of chosen.length > 0 ? chosen : Object.keys(VISITS)) await visit(shop)

/**
 * Each visit has its own temporary data folder, shared by the store and the terminal, so no shop
 * meets the data of another.
 */
async function visit(shop: string): Promise<void> {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-'))
  const store = await openDemoStore(shop, dataFolder)
  const { portal, printer, card, scale } = store.partners
  if (!scale) throw new Error('As telas são tiradas no Linux.')
  const terminal = new Terminal({ dataFolder }, portal, { printer, card, scale }, build)
  try {
    await terminal.start()
    // `play` runs a command of the demo console against this store's partners; commands without a
    // value get an empty text.
    await VISITS[shop]({
      terminal,
      play: (command, value = '') => DEMO_COMMANDS[command].run(store.partners, value),
      async take(picture) {
        // The picture waits until the network has been quiet for 300 ms and the page has passed
        // waitForFrame, so that late images are not missing from it.
        await terminal.page.waitForNetworkIdle({ idleTime: 300 })
        await terminal.evaluate(waitForFrame)
        console.log(await terminal.screenshot(path.join(PICTURES, `${picture}.png`)))
      },
    })
  } finally {
    // Runs after a failed visit too. The terminal quits before the store it talks to closes, and
    // the folder goes last, when both are done with it.
    await terminal.quit()
    await store.close()
    rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/**
 * Scans one code at a time and waits for its line before the next. It counts from an empty sale:
 * after the second code it expects two lines in all, so earlier lines would upset the count.
 */
async function scanAll(terminal: Terminal, codes: string[]): Promise<void> {
  for (const [index, code] of codes.entries()) {
    await terminal.scan(code)
    await terminal.reachLines(index + 1)
  }
}
