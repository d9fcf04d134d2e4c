/** The counter with a touch screen: from the shelves to the payment with a finger, and the scanner beside it. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { Fingers } from './operator/Fingers'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106'
const LONG_PRESS_MS = 700

let terminal: Terminal
/**
 * Reads the state anew at each call, so a value kept from before an action doesn't follow the
 * sale.
 */
const sale = () => terminal.state('SceneSale')
/**
 * One triple per line of the sale, in the order of its list: quantity, name, and how it entered
 * ('scanner' or 'manual').
 */
const lines = async () =>
  (await sale()).productList.map(({ quantity, product_name, entry_method }) => [quantity, product_name, entry_method])
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/**
 * The terminal is handed over as a function because it is assigned only in beforeAll, after this
 * line has run.
 */
const fingers = new Fingers(() => terminal)
const touch = (text: string, milliseconds?: number) => fingers.touch(text, milliseconds)

/** A finger on a tile that something else covers. */
async function touchThrough(text: string): Promise<void> {
  // Only the place is taken from the tile, 20 pixels inside its top left corner. The tap then goes
  // to those coordinates, so whatever lies on top receives it. A name that no tile shows makes the
  // evaluation throw.
  const { x, y } = await terminal.evaluate(text => {
    const tiles = [...document.querySelectorAll('.ProductTile')]
    const { left, top } = (tiles.find(tile => tile.textContent?.includes(text)) as Element).getBoundingClientRect()
    return { x: left + 20, y: top + 20 }
  }, text)
  await terminal.page.touchscreen.tap(x, y)
}

beforeAll(async () => {
  // All tests share this one terminal and its open sale. The expected counts of lines build on
  // each other (1, 2, 3, 4, 5, then 0 after payment), so the tests depend on their order and can't
  // be run singly.
  terminal = await openTerminal({
    operator: 'sup',
    settings: { general: { askCustomerNameOnStartSale: true } },
  })
}, 120_000)
afterAll(() => terminal?.close())

const readField = () =>
  terminal.evaluate(() => {
    const field = document.querySelector<HTMLInputElement>('#categorizedSelectionSearch')
    return { text: field?.value, hasFocus: document.activeElement === field }
  })

const readTiles = () =>
  terminal.evaluate(() => [...document.querySelectorAll('.ProductTile .name')].map(({ textContent }) => textContent))

test('a code scanned into the search field enters once; the customer has to have a name', async () => {
  expect(await readField()).toEqual({ text: '', hasFocus: true })
  // The code arrives before the customer has a name. It must neither get lost nor serve as the
  // name: the line appears only after a name is confirmed below.
  await terminal.scan(CAN)
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  // Enter on the empty name must leave the status where it is.
  await terminal.press('Enter')
  // The dialog's title says it already; the notice repeats it.
  await terminal.see(/Informe o nome do cliente.*Informe o nome do cliente/s)
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  await terminal.type('Ana')
  await terminal.press('Enter')
  await terminal.reachLines(1)
  expect(await lines()).toEqual([[1, 'REFRIGERANTE LATA', 'scanner']])
  await terminal.see(/Cliente\s+Ana/)
  expect(await readField()).toEqual({ text: '', hasFocus: true })
})

test('the first letter that is typed after a touch elsewhere is searched once', async () => {
  await terminal.page.mouse.click(900, 400)
  // With nothing focused, the first key has to bring the focus to the search field and still count
  // as text. Entered twice it would give 'nnect', lost it would give 'ect'.
  await terminal.evaluate(() => (document.activeElement as HTMLElement).blur())
  await terminal.type('nect')
  expect((await readField()).text).toBe('nect')
  await terminal.press('Escape')
  await terminal.see('Hortifruti')
})

test('the next search shows nothing of the last one, not even for a moment', async () => {
  await terminal.type('refri')
  await expect.poll(readTiles).toContain('REFRIGERANTE LATA')
  await terminal.press('Escape')
  await terminal.see('Hortifruti')
  // The handle keeps the Set alive inside the page, where the observer goes on filling it while
  // the test types. It is set up only after the categories are back, or tiles still left from
  // 'refri' would be collected too.
  const seen = await terminal.page.evaluateHandle(() => {
    const names = new Set<string | null>()
    const look = () => {
      for (const { textContent } of document.querySelectorAll('.ProductTile .name')) names.add(textContent)
    }
    // Runs after each batch of inserted or removed nodes, so it also catches a tile that is gone
    // again before a poll from outside could read it.
    new MutationObserver(look).observe(document.body, { childList: true, subtree: true })
    return names
  })
  await terminal.type('queijo')
  await expect.poll(readTiles).toContain('QUEIJO PRATO')
  expect(await seen.evaluate(names => [...names])).not.toContain('REFRIGERANTE LATA')
  await terminal.press('Escape')
  await terminal.see('Hortifruti')
})

test('a built-in scanner sells past the search field', async () => {
  // The code comes as an event on the window, with no keystrokes, so it reaches the sale without
  // passing through the focused field.
  await terminal.evaluate(code => {
    window.dispatchEvent(Object.assign(new Event('codeReadEvent'), { code }))
  }, '7896000110015')
  await terminal.reachLines(2)
  expect((await lines()).at(-1)).toEqual([1, 'Café Torrado 500 g', 'scanner'])
})

test('whoever goes on scanning behind an unknown code hears that nothing more enters', async () => {
  await terminal.scan('7899999999999')
  await terminal.see('PRODUTO NÃO ENCONTRADO')
  await pause(400)
  // The notice about the unknown product is still open. This known code must be counted as one
  // reading not entered instead of being sold behind the notice.
  await terminal.scan(CAN)
  await terminal.see('1 leitura(s) não lançada(s) na venda')
  await pause(1800) // so long does a status without a way out stay unreported
  await terminal.click('Ok')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // Still the can and the coffee: neither the unknown code nor the one scanned behind it became a
  // line.
  expect(await lines()).toHaveLength(2)
})

test('a finger that scrolls sells nothing, one that stays asks the quantity, which goes into no hidden field', async () => {
  await touch('Bebidas')
  await terminal.see('Energético 250 ml')
  // The swipe starts on a product tile, so the same finger could be taken for a touch that sells.
  // The scroll position proves that it moved the list.
  await fingers.swipeFrom('Energético 250 ml')
  await pause(300)
  expect(await fingers.readScroll()).toBeGreaterThan(50)
  // Touching the open category again closes it, which brings the other categories back for the
  // next touch.
  await touch('Bebidas')
  await touch('Diversos')
  await fingers.swipeFrom('Carvão 3 kg') // all its products fit the screen: nothing scrolls
  await pause(300)
  expect(await lines()).toHaveLength(2)
  await touch('Diversos')
  await touch('Bebidas')

  // Held this long, the tile opens the keypad for the quantity instead of selling one piece at
  // once.
  await touch('Energético 250 ml', LONG_PRESS_MS)
  await terminal.reach('HelperValueGetter', ({ visible }) => visible)
  expect((await readField()).hasFocus).toBe(false)
  // Lands on what covers the tile. It must neither sell the can nor give the focus back to the
  // search field, where the 3 would end up.
  await touchThrough('REFRIGERANTE LATA')
  await terminal.type('3')
  expect((await readField()).text).toBe('')
  await terminal.press('Enter')
  await terminal.reachLines(3)
  // A single line with quantity 3, so the typed digit reached the keypad.
  expect((await lines()).at(-1)).toEqual([3, 'Energético 250 ml', 'manual'])
})

test('a price consultation shows each product that is scanned, and sells none', async () => {
  await touch('Consultar preço')
  await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
  for (const [code, name] of [
    [CAN, 'REFRIGERANTE LATA'],
    ['7896000110015', 'Café Torrado 500 g'],
  ] as const) {
    await terminal.scan(code)
    // Compares the whole list of tiles, so the product consulted before has to be gone when the
    // next one shows.
    await expect.poll(readTiles).toEqual([name])
  }
  await touch('Cancelar ação')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await lines()).toHaveLength(3)
})

test('on a vertical screen the products and the sale take turns', async () => {
  const { page } = terminal
  // Kept to restore the screen at the end, since the following tests use the same page.
  const size = page.viewport()
  await page.setViewport({ width: 1080, height: 1920 })
  await touch('Resumo da Venda')
  // The 3 counts lines, not pieces: the quantities so far are 1 + 1 + 3 = 5.
  expect(await terminal.text()).toMatch(/Resumo da Venda\s+3/)
  expect(await terminal.text()).toContain('Café Torrado 500 g')
  // Scanned codes enter here too.
  await terminal.scan(CAN)
  await terminal.reachLines(4)
  await touch('Seleção de produtos')
  await terminal.see('Hortifruti')
  await page.setViewport(size)
  // What is scanned into a screen that still turns is torn.
  await expect.poll(() => terminal.text()).not.toContain('Seleção de produtos')
})

test('a product scanned over the keypad of a price is no price', async () => {
  await terminal.scan('104')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_PRICE')
  await pause(400)
  // The keypad for the price of 104 is open and takes digits. The thirteen digits of this code
  // must not become an amount, so its value has to stay empty.
  await terminal.scan(CAN)
  await pause(1000) // the sale waits a moment for the answer, then gives the product up
  await terminal.see('não lançada(s) na venda')
  expect(await terminal.state('HelperValueGetter')).toMatchObject({ visible: true, value: '' })
  // Gives up product 104 as well, so the sale keeps its four lines.
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await lines()).toHaveLength(4)
})

// The Android case stands last because its change to UIEvent stays on the page: a case after it
// would run with the changed value too.
test.each([{ pace: 130 }, { pace: 300 }, { pace: 130, isAndroid: true }])(
  'who touches a category twice pays for no product under it: %o',
  async ({ pace, isAndroid }) => {
    if (isAndroid) {
      // There the browser counts each touch as a first one.
      await terminal.evaluate(() => void Object.defineProperty(UIEvent.prototype, 'detail', { value: 1 }))
    }
    // The place is looked up once, before the first touch. That touch opens the category, and the
    // next two fall on the same spot, where a product may lie by then.
    const category = await fingers.find('Lanches')
    await fingers.touchByHeart([category, category, category], pace)
    await terminal.see('COMBO LANCHE')
    await pause(500)
    expect(await lines()).toHaveLength(4)
    // Closes the category again, so that the next case also starts from the list of categories.
    await touch('Lanches')
    await terminal.see('Hortifruti')
  },
)

test('while a notice lies on the keypad, no zero of an amount is lost', async () => {
  const size = terminal.page.viewport()
  await terminal.page.setViewport({ width: 1024, height: 768 })
  // Answers the zoom that was set before, so the test can put it back at its end.
  const setZoom = (zoom: string) =>
    terminal.evaluate(zoom => {
      const before = document.body.style.zoom
      document.body.style.zoom = zoom
      return before
    }, zoom)
  const zoom = await setZoom('1')
  await touch('Finalizar')
  await touch('Dinheiro')
  await terminal.reach('HelperValueGetter', ({ visible }) => visible)
  // Found before the scan, while no notice lies over the keypad yet.
  const five = await fingers.find('5')
  await terminal.scan(CAN)
  await terminal.see('não lançada(s) na venda')
  // The point for the zero lies 8 pixels above the lower edge of its key. As y grows downwards, a
  // notice whose top edge has a smaller y reaches over that point.
  const { zero, isCovered } = await terminal.evaluate(() => {
    const key = [...document.querySelectorAll('.keypad button')].find(({ textContent }) => textContent === '0')
    const { left, bottom } = (key as Element).getBoundingClientRect()
    const zero = { x: left + 20, y: bottom - 8 }
    const notice = document.querySelector('.Toastify__toast') as Element
    return { zero, isCovered: notice.getBoundingClientRect().top < zero.y }
  })
  // Without this check the test would also pass on a layout where the notice never touches the
  // key.
  expect(isCovered).toBe(true)
  await fingers.touchByHeart([five, zero, zero, zero])
  // The digits fill the amount from the cents: 5, 0, 0, 0 makes 50.00. One lost zero would leave
  // 5.00.
  expect((await terminal.state('HelperValueGetter')).value).toBe('50.00')
  // The first Escape leaves the amount, the second the choice of payment. The sale stays open with
  // its four lines for the next test.
  for (const _step of ['amount', 'payment']) await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await setZoom(zoom)
  await terminal.page.setViewport(size)
})

test('a sale is made by touch alone, from the category to the change', async () => {
  await touch('Bebidas')
  await terminal.see('Energético 250 ml')
  await touch('Bebidas') // the name of the open category leads back
  await touch('Padaria')
  await touch('Pão de Forma 500 g')
  await terminal.reachLines(5)
  await touch('Finalizar')
  await touch('Dinheiro')
  await terminal.reach('HelperValueGetter', ({ visible }) => visible)
  // 1 and four zeros make 100.00, more than the sale costs, so there is change to show.
  for (const key of ['1', '0', '0', '0', '0', 'Confirmar']) await touch(key)
  await terminal.see('Troco')
  await touch('Confirmar')
  await terminal.reachLines(0)
  // The payment broken off in the test before left no document behind.
  expect(await terminal.rows('document')).toHaveLength(1)
})

test('Tab walks round a dialog, back as well, and rests on nothing that shows no focus', async () => {
  // Sets the status directly in the store to open the dialog, without the way an operator would
  // take. The void keeps the result of dispatch from being sent back out of the page.
  await terminal.evaluate(data => void window.dispatch?.({ type: 'SCENE_SALE', data }), {
    saleStatus: 'STATUS_SEARCHING_CUSTOMER',
  })
  await terminal.see('Pesquisa de cliente')
  // Notes where the focus rests after each Tab, by the first line of its text. An input has no
  // inner text and is noted as 'campo'. Shift stays down for the whole walk back.
  const walk = async (steps: number, isBack: boolean) => {
    const stops: string[] = []
    if (isBack) await terminal.page.keyboard.down('Shift')
    for (let step = 0; step < steps; step += 1) {
      await terminal.press('Tab')
      stops.push(await terminal.evaluate(() => (document.activeElement as HTMLElement).innerText || 'campo'))
    }
    if (isBack) await terminal.page.keyboard.up('Shift')
    return stops.map(stop => stop.split('\n')[0])
  }
  const forth = await walk(4, false)
  // The dialog has two stops, so four steps go round it twice. A stop on the page behind it would
  // appear here as another text.
  expect(forth).toEqual(['Voltar', 'campo', 'Voltar', 'campo'])
  expect(await walk(2, true)).toEqual(['Voltar', 'campo'])
  await terminal.press('Escape')
})
