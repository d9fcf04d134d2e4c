/** A shop without a printer: coupons appear on the screen. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

/**
 * The same 13 digits are registered as an ean13 code for the product "cafe" below, so a scan of
 * them finds a product.
 */
const COFFEE = '7898000000013'

let terminal: Terminal

// One terminal serves the three tests, which must run in order. The second reprints the sale that
// the first one paid and leaves a line in the cart, and the third pays for that line.
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    settings: { printer: { active: true, model: 'screen' } },
    records: {
      product: [{ reference: 'cafe', name: 'Café Torrado 500g', price: 12.5, unit: 'UN' }],
      productcode: [{ reference: 'cafe-ean', idproduct: 'cafe', codetype: 'ean13', code: COFFEE }],
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * Needs a sale with a line in it. The first Enter takes DINHEIRO, the second accepts the amount as
 * offered. It returns with the coupon still on the screen, so the caller has to close it.
 */
async function payInCash() {
  await terminal.action('FINISH_SALE')
  await terminal.see('DINHEIRO')
  await terminal.press('Enter')
  await terminal.see('INFORME O VALOR')
  await terminal.press('Enter')
  await terminal.see('NOTA FISCAL DE CONSUMIDOR ELETRONICA')
}

async function closePrintout() {
  await terminal.press('Enter')
  // Waits until the dialog list is empty, so that the next key goes to the scene behind and not to
  // the printout.
  await terminal.reach('HelperDialog', ({ dialogs }) => dialogs.length === 0)
}

test('the coupon is read on the screen, with its QR code, and Enter serves the next customer', async () => {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await payInCash()
  // The product is registered as "Café", but the coupon shows it without the accent.
  await terminal.see('Cafe Torrado')
  await terminal.screenshot('coupon-on-screen.png')
  const qrCode = await terminal.evaluate(() => {
    // naturalWidth stays 0 for an image that did not load, while width is the size on the screen.
    // A missing image gives false for both.
    const image = document.querySelector<HTMLImageElement>('.ScreenPrinterModal img')
    return { isDrawn: (image?.naturalWidth ?? 0) > 0, isWide: (image?.width ?? 0) > 150 }
  })
  expect(qrCode).toEqual({ isDrawn: true, isWide: true })
  await terminal.press('Enter')
  await terminal.reach(
    'SceneSale',
    ({ saleStatus, idDocument }) => saleStatus === 'STATUS_WAITING_PRODUCT' && !idDocument,
  )
})

test('a coupon printed again is shown as well, and gives the sale back', async () => {
  await terminal.action('REPRINT_SALE')
  await terminal.see('cliente não informado')
  await terminal.press('Enter')
  await terminal.see('NOTA FISCAL DE CONSUMIDOR ELETRONICA')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
})

test('so are the papers of the cashier, wherever he stands', async () => {
  await payInCash()
  await terminal.press('Enter')
  await terminal.reachLines(0)
  await terminal.click('Voltar ao menu')
  await terminal.see(/deseja retornar ao menu/i)
  await terminal.press('Enter')
  await terminal.see(/fechar caixa/i)
  await terminal.press('f')
  await terminal.see('Fechamento de caixa')
  await terminal.press('F2')
  // Typed keys go to whatever has the focus, so the input must have it first.
  await terminal.page.waitForSelector('.CashCalculatorDialog input:focus')
  await terminal.type('1')
  await terminal.press('F9')
  await terminal.see('CONTAGEM - FECHAMENTO')
  await terminal.screenshot('count-on-screen.png')
  await closePrintout()
  await terminal.press('Escape')
  // Three fields are confirmed in turn; the empty text leaves the first one as it stands.
  for (const amount of ['', '0', '0']) {
    await terminal.type(amount)
    await terminal.press('Enter')
  }
  await terminal.click('Confirmar fechamento')
  await terminal.see('Login de acesso')
  await terminal.see('FECHAMENTO DE CAIXA')
  await terminal.screenshot('closing-on-screen.png')
  await terminal.press('End')
  expect(await terminal.evaluate(() => document.querySelector('.QueuedDialog .modal-body')?.scrollTop)).not.toBe(0)
  await closePrintout()
}, 60_000)
