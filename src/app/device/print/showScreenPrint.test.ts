// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import type { DocumentRecord } from '@/type/database'
import * as is from '@/type/sale'
import { printContent } from './printContent'
import { renderEmailPrint, renderScreenPrint } from './renderPrintout'
import { showScreenPrint } from './showScreenPrint'

/**
 * Has to fit the pattern of renderScreenPrint from start to end; a line that differs from it is
 * escaped as text.
 */
const image = '<img style="width: 50%" alt="QR Code" src="data:image/png;base64,AAAA"><br>'
const attached = '<img src="cid:qrcode" width="150">'
const attack = '<img src=x onerror=steal()>'

test('of a printout, only the image of its own QR code is markup', () => {
  // With 8 columns the foreign tag is cut to "<img src" and then escaped, so the cut can't split
  // an entity. The QR code line is longer than that but passes whole, and the final line break
  // leaves an empty last line.
  expect(renderScreenPrint(`a  b\n${attack}\n${image}\n`, 8)).toBe(`a&nbsp;&nbsp;b<br/>&lt;img src<br/>${image}<br/>`)
  // E-mail has no column limit, so the foreign line is escaped at full length.
  expect(renderEmailPrint(`${attack}\n${attached}`)).toBe(`&lt;img src=x onerror=steal()&gt;<br/>${attached}`)
})

async function openCounterWithScreen() {
  location.hash = '#/Sale'
  const counter = await openKeyboard({ settings: { printer: { active: true, model: 'screen' } } })
  const print = (text: string) => printContent(counter.getState(), counter.dispatch, text)
  return { ...counter, print }
}

test('a receipt shown in the middle of a sale gives it back, also after its e-mail was thought better of', async () => {
  const { fill, print, press, sale } = await openCounterWithScreen()
  await fill({ productList: [makeLine()], saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  const before = {
    saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
    nextSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
  } as const
  await fill(before)
  await print('SANGRIA')
  // A second paper replaces the first while that is still open. The status to return to must stay
  // that of the sale, not the one of showing a paper.
  await print('COMANDA 12')
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_SCREEN_PRINTER, printerScreenContent: 'COMANDA 12' })

  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_EMAIL })
  // Escape leaves the e-mail question and Enter then closes the paper, which brings back the
  // interrupted question along with the status due after it.
  await press('Escape')
  await press('Enter')
  expect(sale()).toMatchObject({ ...before, lastSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD, totalItems: 10 })
})

test('the coupon of a finished sale waits for the change, and ends the sale', async () => {
  const { fill, print, press, sale } = await openCounterWithScreen()
  await fill({ productList: [makeLine()], idDocument: 'S', saleStatus: is.STATUS_WAITING_PAYMENT_CHANGE })
  await print('CUPOM')
  // While the change is on display the status stays as it is, and the coupon is only kept in the
  // store until its turn comes.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_CHANGE, printerScreenContent: 'CUPOM' })
  await fill({ saleStatus: is.STATUS_WAITING_SCREEN_PRINTER })
  await press('Enter')
  // Ending the sale takes longer than the key press, hence the polling.
  await expect.poll(sale).toMatchObject({ idDocument: null, productList: [] })
})

test('the coupon on the screen can be sent by e-mail, and is not taken for the paper shown after it', async () => {
  const { dispatch, press, sale, print } = await openCounterWithScreen()
  // Called directly because printContent passes on the text alone, and this coupon needs its
  // document.
  dispatch(showScreenPrint('CUPOM', { iddocument: 'S' } as DocumentRecord))
  await press('F9')
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_CUSTOMER_EMAIL)
  await press('Escape')
  await press('Enter')
  await print('SANGRIA')
  // The document must be cleared with the new paper, or an e-mail asked for now would concern the
  // earlier coupon.
  expect(sale()).toMatchObject({ printerScreenContent: 'SANGRIA', printerScreenDocument: null })
})

test('outside the sale a paper opens by itself', async () => {
  const { getState, print } = await openCounterWithScreen()
  location.hash = '#/CashierOpenClose'
  await print('FECHAMENTO')
  // The list must hold exactly one dialog, and the sale's own state stays without a paper.
  expect(getState().HelperDialog.dialogs).toMatchObject([{ text: expect.stringContaining('FECHAMENTO') }])
  expect(getState().SceneSale.printerScreenContent).toBeNull()
})
