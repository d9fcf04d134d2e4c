import { afterAll, beforeAll, expect, test } from 'vitest'
import { startFontService } from '../standins/fonts/startFontService'
import { changeSettings } from './operator/changeSettings'
import { openTerminal, type Terminal } from './terminal'

const PATIENCE = { timeout: 30_000 }
const COFFEE = '7896000110015'
const PICTURE = btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><circle cx="2" cy="1.5" r="1" fill="teal"/></svg>',
)
let terminal: Terminal
let fonts: Awaited<ReturnType<typeof startFontService>>

beforeAll(async () => {
  // The fonts come first, because their addresses are handed to the terminal as it starts.
  fonts = await startFontService()
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    shellOptions: fonts.addresses.map(address => `--fonts=${address}`),
    settings: { balance: { active: true, selfServiceProductCode: '800', selfServiceTareGrams: 300 } },
  })
})
afterAll(async () => {
  await terminal?.close()
  fonts.close()
})

const sellAs = (saleModel: string) => changeSettings(terminal, { general: { saleModel } })

test('the screen saver sells nothing and ends at Esc', async () => {
  const images = ['a', 'b'].map(id => ({ id, update: '1' }))
  const rows = images.map(({ id }) => ({ idstorescreensaverimage: id, mime: 'image/svg+xml', content: PICTURE }))
  // The pictures must be in the Portal before the settings name them by id.
  await terminal.portal.records('screensaverimage', rows)
  // 0.05 minutes is three seconds without a touch.
  await changeSettings(terminal, { screenSaver: { active: true, idleMinutes: 0.05, images } })
  await terminal.page.waitForSelector('.ScreenSaverOverlay img')
  // Scanned while the screen saver covers the counter; the empty product list below shows that it
  // sold nothing.
  await terminal.scan(COFFEE)
  await terminal.screenshot('screen-saver.png')
  expect(await terminal.state('HelperScreenSaver')).toEqual({ active: true })
  await terminal.press('Escape')
  await terminal.reach('HelperScreenSaver', ({ active }) => !active)
  expect(await terminal.state('SceneSale')).toMatchObject({ productList: [], saleStatus: 'STATUS_WAITING_PRODUCT' })
  // Left on, it would come up again during the tests that follow.
  await changeSettings(terminal, { screenSaver: { active: false } })
})

test('the price checker shows a price, and forgets it', async () => {
  await sellAs('SALEMODEL_PRICECHECKER')
  await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
  // Leaves a lasting mark on the body if the empty-result message shows even for a moment, which a
  // later look could miss. It has to be watching before the scan.
  await terminal.evaluate(() => {
    const watch = () => document.querySelector('.SearchList .empty') && document.body.setAttribute('data-denied', '')
    new MutationObserver(watch).observe(document.body, { childList: true, subtree: true })
  })
  await terminal.scan(COFFEE)
  const readPanel = () => terminal.page.$eval('.PriceCheckerProductPanel', panel => panel.textContent)
  await expect.poll(readPanel, PATIENCE).toContain('R$ 18,90')
  expect(await terminal.page.$('[data-denied]')).toBeNull()
  await terminal.screenshot('price-checker.png')
  // The pizza is priced through its flavour, so the panel gives a starting price. The new price
  // reaches the terminal with the synchronisation.
  await terminal.portal.records('pizzaflavorprice', [{ reference: 'pizza-grande-mussarela', price: 33 }])
  await terminal.synchronize()
  await terminal.type('pizza grande')
  await terminal.reach('SceneSale', sale => sale.searchProductResult.length === 1)
  await terminal.press('Enter')
  await expect.poll(readPanel, PATIENCE).toContain('A partir de R$\u00a033,00')
  // The panel empties by itself, with no key pressed.
  await expect.poll(readPanel, PATIENCE).toBe('')
})

test('a plate gets one ticket, which a cashier sells', async () => {
  await sellAs('SALEMODEL_SELFSERVICESCALE')
  await terminal.see(/balança indisponível[\s\S]*"valor total"/i)
  // The total takes five digits from the eighth on, counted from 1. In 2000800030670 these are
  // 03067, or R$ 30,67, and the last 0 is the check digit.
  const balance = { codeQuantityStart: null, codeQuantityLength: null, codeTotalStart: 8, codeTotalLength: 5 }
  await changeSettings(terminal, { balance })
  await terminal.click('Tentar novamente')
  // Less the 300 g tare this is 49 g, and the station goes on asking for a plate.
  terminal.scale.put(349)
  await terminal.see(/coloque o prato na balança\s+preço do kg: R\$ 59,90/i)
  // 812 g less 300 g leaves 512 g, and 0,512 x 59,90 = 30,6688 is rounded to 30,67.
  terminal.scale.put(812)
  await terminal.see(/retire seu ticket\s+R\$ 30,67\s+Peso líquido: 0,512 kg/i)
  await terminal.screenshot('plate.png')
  terminal.scale.put(0)
  await terminal.see(/coloque o prato/i)
  // Looks for the printed barcode itself. One plate may give one ticket, however long it stays on
  // the scale.
  const tickets = (await terminal.printer.jobs()).filter(({ bytes }) => bytes.includes('\x1d\x6b\x43\x0d2000800030670'))
  expect(tickets).toHaveLength(1)

  await sellAs('SALEMODEL_TRADITIONAL')
  await terminal.see(/informe o produto/i)
  await terminal.scan('2000800030670')
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 30.67)
  // Drops the scanned ticket without paying, so the next test begins with no sale open.
  await terminal.evaluate(() => (window as unknown as { resetSaleState: () => void }).resetSaleState())
})

test('guests order at their table, move to another and ask for the bill', async () => {
  await changeSettings(terminal, {
    general: { saleModel: 'SALEMODEL_CATALOG' },
    presale: { active: true, term: 'mesa', fixedPresaleIdentificator: '40', activePlaceControl: true },
    catalog: { colorBackground: '#101820', fontDefault: 'Playfair Display' },
  })
  const reachTable = (table: string) =>
    terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === table)
  await reachTable('40')
  // Being listed is not enough: the font must have finished loading in the page.
  const hasFont = () => [...document.fonts].some(font => font.family.includes('Playfair') && font.status === 'loaded')
  await expect.poll(() => terminal.evaluate(hasFont), PATIENCE).toBe(true)
  // The full list is compared, so the font was asked for once, in the two weights, and nothing
  // else was fetched.
  expect(fonts.requests).toEqual(['/css2?family=Playfair+Display:wght@400;700&display=swap'])
  await changeSettings(terminal, { catalog: { fontDefault: 'poppins ' } })

  const readMarked = () => terminal.page.$eval('.CatalogCategoryRail [aria-current=true]', item => item.textContent)
  await terminal.click('DIVERSOS')
  await expect.poll(readMarked, PATIENCE).toBe('Diversos')
  // The wheel acts on what lies under the pointer, so the pointer is moved over the menu first.
  await terminal.page.mouse.move(700, 400)
  // The menu may still glide to the category that was touched, and takes no wheel meanwhile.
  const scrollUp = () => terminal.page.mouse.wheel({ deltaY: -100_000 }).then(readMarked)
  await expect.poll(scrollUp, PATIENCE).toBe('Bebidas')

  await terminal.click('REFRIGERANTE LATA')
  await terminal.click('REFRIGERANTE LATA')
  await terminal.see(/2 itens\s+R\$ 9,00/)
  await terminal.screenshot('catalogue.png')
  await terminal.click('Meu pedido')
  // Six touches take the count from 1 to 7. R$ 9,00 / 7 is cut to 1,28; six people pay 7,68 and
  // the last one 1,32.
  for (let people = 1; people < 7; people += 1) await terminal.click('Mais pessoas')
  await terminal.see(/R\$ 1,28 por pessoa\s+A última pessoa fica com R\$ 1,32/)
  await terminal.screenshot('catalogue-order.png')
  await terminal.click('Continuar pedindo')

  await terminal.page.hover('.CatalogLayout .logo')
  await terminal.page.mouse.down()
  // The button is held down until the permission is asked for; letting go sooner would make it an
  // ordinary click.
  await terminal.reach('HelperAskPermission', ({ visible }) => visible)
  await terminal.page.mouse.up()
  await terminal.see('Permissão')
  await terminal.type('sup')
  await terminal.press('Tab')
  await terminal.type('9999')
  await terminal.press('Enter')
  await terminal.click('Alterar mesa')
  await terminal.type('41')
  await terminal.press('Enter')
  await reachTable('41')
  await terminal.see('0 itens')
  const findTable = async (table: string) =>
    (await terminal.portal.records('presale')).find(row => row.identificator === table)
  // The order stays with the table it was made at: 40 keeps its two cans while 41 starts with
  // none.
  expect(await findTable('40')).toMatchObject({ totalquantity: 2 })

  await terminal.click('REFRIGERANTE LATA')
  await terminal.see('1 item')
  await terminal.click('Meu pedido')
  await terminal.click('Fechar mesa')
  await terminal.see('Chamamos o garçom para fechar a mesa.')
  expect(await findTable('41')).toMatchObject({ totalquantity: 1, status: 'closed', servicerequesttype: 'payment' })
  // Once the bill is asked for, no product card can be touched any more.
  expect(await terminal.page.$('.CatalogCard:enabled')).toBeNull()
})
