/** A shop without a printer: coupons appear on the screen. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7898000000013'

let terminal: Terminal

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

test('the coupon is read on the screen, with its QR code, and Enter serves the next customer', async () => {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await terminal.see('DINHEIRO')
  await terminal.press('Enter')
  await terminal.see('INFORME O VALOR')
  await terminal.press('Enter')
  await terminal.see('Cafe Torrado')
  await terminal.see('NOTA FISCAL DE CONSUMIDOR ELETRONICA')
  await terminal.screenshot('coupon-on-screen.png')
  const qrCode = await terminal.evaluate(() => {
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
