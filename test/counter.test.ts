/** The traditional counter, worked from the keyboard without looking. */

import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { typeAtOnce } from './operator/keys'
import { openTerminal, type Terminal } from './terminal'

/**
 * The prices matter to the totals below: two coffees make 37.80, and coffee with cola 28.39.
 * Another price in the test data changes the expected amounts and the change given.
 */
const COFFEE = '7896000110015' // 18,90
const COLA = '7896000110022' // 9,49
/** Keys that come sooner after each other belong together. */
const REACH_FOR_SCANNER_MS = 350
const WITHOUT_CASHIER = { cashier: { active: false, activePortal: false } }

/**
 * Set anew by each openCounter call, so the helpers below speak to the terminal that was opened
 * last.
 */
let terminal: Terminal
const sale = () => terminal.state('SceneSale')
const lines = async () =>
  (await sale()).productList.map(({ quantity, product_name, entry_method }) => [quantity, product_name, entry_method])
/**
 * The title is awaited first, because the change dialog appears some time after the payment key.
 * The text returned contains markup, which is why callers look for an amount between a blank and
 * "<": ' 0,51<' cannot match 10,51 or 0,515.
 */
const readChange = async () => {
  await terminal.reach('HelperDialog', ({ dialogs }) => dialogs[0]?.title === 'Troco')
  return (await terminal.state('HelperDialog')).dialogs[0]?.text
}
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
/**
 * What the operator reads in the input panel, with its line breaks; undefined if the panel is not
 * on the screen.
 */
const band = () => terminal.evaluate(() => document.querySelector<HTMLElement>('.InteractivePanel')?.innerText)

/**
 * Needs a sale with at least one product. The first Enter takes the payment method as it is
 * preselected, and the digits are cents: 1000 is R$ 10,00. It does not wait after the last Enter,
 * so callers go on with readChange.
 */
async function payWithTenReais(): Promise<void> {
  await terminal.press('F1')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type('1000')
  await terminal.press('Enter')
}

/**
 * Opens a terminal and leaves it in an empty sale that waits for a product. Codes scanned before
 * the synchronization has finished might not be known yet, hence the wait between opening and
 * starting the sale.
 */
async function openCounter(options: Parameters<typeof openTerminal>[0] = {}) {
  // Options override the defaults, but settings come after the spread and are merged one level
  // deep. A caller who adds general settings keeps the cashier switched off; one who passes a
  // cashier group replaces that group whole.
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    cashierOpen: false,
    ...options,
    settings: { ...WITHOUT_CASHIER, ...options.settings },
  })
  // The codes come after the products.
  await terminal.reach('HelperSynchronizer', ({ productTotal, synchronizingProduct }) =>
    Boolean(productTotal && !synchronizingProduct),
  )
  await terminal.click('Iniciar venda')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
}

describe('an operator with every permission', () => {
  beforeAll(() => openCounter(), 120_000)
  // The question mark covers an opening that failed before there was a terminal to close.
  afterAll(() => terminal?.close())
  // The tests share one terminal, so whatever a test leaves in the sale is cancelled here. A paid
  // sale has already emptied the list and needs nothing. Text left in the input is not cleared
  // here; a test must do that itself.
  afterEach(async () => {
    if ((await sale()).productList.length === 0) return
    await terminal.action('CANCEL_OPEN_SALE')
    await terminal.press('Enter')
    await terminal.reachLines(0)
  })

  test('the bar offers what an empty sale and one with a product can become', async () => {
    // Each button is read as its key label and its caption joined by a blank. The invisible
    // direction mark is taken out, as it would break the comparison, and trim removes the blank
    // that an empty label leaves.
    const buttons = () =>
      terminal.evaluate(() =>
        [...document.querySelectorAll<HTMLElement>('.SaleActionBar button')].map(({ children }) =>
          [...children]
            .map(({ textContent }) => textContent?.replace('\u200e', ''))
            .join(' ')
            .trim(),
        ),
      )
    expect(await buttons()).toEqual([
      'F12 Voltar ao menu',
      'F10 Consultar preço',
      'F2 Reimprimir venda',
      'F4 Cancelar venda anterior',
      'F9 Informar CPF',
      'n NF-e',
      'Sincronizar com a nuvem',
    ])
    await terminal.scan(COFFEE)
    await terminal.reachLines(1)
    // F4 changes its meaning with the first product: before it cancels the previous sale, now the
    // current one. Reprinting, synchronizing and the way back to the menu are gone while a sale is
    // open.
    expect(await buttons()).toEqual([
      'F10 Consultar preço',
      'F5 Desconto por item',
      'F3 Cancelar produto',
      'F4 Cancelar venda atual',
      'F9 Informar CPF',
      'n NF-e',
      'F1 Finalizar venda',
    ])
    // Leaving the discount selection with Escape must cost the sale nothing: the line is still
    // there afterwards.
    await terminal.press('F5')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION')
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    expect((await sale()).productList).toHaveLength(1)
  })

  test('a scanner that sends its code twice sells one unit; the next pass sells another', async () => {
    // Keeps this scan apart from the same coffee scanned in the test before, which could otherwise
    // count as a repetition.
    await pause(600)
    await terminal.scan(COFFEE)
    // Same code with no pause: it is ignored and the operator is told. After the 600 ms below the
    // same code is a new unit, so three readings give two lines and 2 x 18.90 = 37.80.
    await terminal.scan(COFFEE)
    await terminal.see('Leitura repetida do leitor ignorada. Passe o produto de novo se for outra unidade.')
    await pause(600)
    await terminal.scan(COFFEE)
    await terminal.reachLines(2)
    expect(await lines()).toEqual([
      [1, 'Café Torrado 500 g', 'scanner'],
      [1, 'Café Torrado 500 g', 'scanner'],
    ])
    expect((await sale()).totalFinal).toBe(37.8)
    // No digit of an ignored reading may stay behind in the input, where it would be put before
    // the next code.
    expect((await sale()).interactiveHumanIn).toBe('')
    const reports = await terminal.portal.calls('logerror')
    // An ignored repetition is normal work and must not reach the Portal as a scan error.
    expect(reports.filter(({ fields }) => fields.errortype === 'terminal-scan-diagnostic')).toEqual([])
  })

  test('fifty codes at scanner speed enter once each, in their order', async () => {
    const codes = (await terminal.rows<{ codetype: string; code: string; idproduct: string }>('productcode'))
      .filter(
        ({ codetype, idproduct }) =>
          codetype === 'ean13' && /^(cafe|cola|agua|arroz|feijao|acucar|leite)/.test(idproduct),
      )
      .slice(0, 5)
    // Stops here if the test data has too few codes; otherwise the scans below would send empty
    // text.
    expect(codes).toHaveLength(5)
    // Five codes in rotation, ten rounds: index 7 takes codes[2]. An entry comes back after four
    // others, so the rule against repeated readings does not hide a lost or doubled code.
    const scanned = Array.from({ length: 50 }, (_, index) => codes[index % codes.length])
    for (const entry of scanned) await terminal.scan(entry?.code ?? '')
    await terminal.reachLines(50)
    // Comparing the whole sequence finds a swapped pair too, which the count of 50 alone would let
    // pass.
    expect((await sale()).productList.map(({ idproduct }) => idproduct)).toEqual(scanned.map(entry => entry?.idproduct))
  })

  test('what is scanned while a weight is asked does not enter, and the operator hears of it', async () => {
    // Both events are sent in one call inside the page, so the cola arrives directly behind 123,
    // the banana that asks for its weight. Two separate calls would leave time between them.
    await terminal.evaluate(cola => {
      for (const code of ['123', cola]) window.dispatchEvent(Object.assign(new Event('codeReadEvent'), { code }))
    }, COLA)
    await terminal.see(
      '1 leitura(s) não lançada(s) na venda (a tela parou pedindo um dado ao operador). Passe o(s) produto(s) novamente.',
    )
    // The last three digits are grams: 1234 becomes 1.234 kg, and 1.234 x 5.99 = 7.39166 is
    // charged as 7.39. The single line shows that the cola was not entered later on its own.
    await terminal.type('1234')
    expect(await band()).toBe('1,234 x R$ 5,99\nBanana Prata')
    await terminal.press('Enter')
    await terminal.reachLines(1)
    expect((await sale()).productList[0]).toMatchObject({ quantity: 1.234, product_unit: 'KG' })
    expect((await sale()).totalFinal).toBe(7.39)
  })

  test('a scale label multiplies, warns when it comes twice, and is refused with a wrong check digit', async () => {
    // The label carries 00850 before its check digit, that is 0.850 kg. Multiplied by 3 it gives
    // 2.55 kg, and 2.55 x 5.99 = 15.2745 is charged as 15.27.
    await terminal.type('3')
    await terminal.press('NumpadMultiply')
    await terminal.scan('2000123008509')
    await terminal.reachLines(1)
    expect(await lines()).toEqual([[2.55, 'Banana Prata', 'scale_label']])
    expect((await sale()).totalFinal).toBe(15.27)

    // With the pause the second reading is not dropped as a scanner repetition and gets as far as
    // the warning about a label already in the sale.
    await pause(600)
    await terminal.scan('2000123008509')
    await terminal.see('Etiqueta já lançada nesta venda')
    // Enter closes the warning without adding the label, so the sale keeps its one line.
    await terminal.press('Enter')
    await terminal.reach('HelperDialog', ({ dialogs }) => dialogs.length === 0)
    expect((await sale()).productList).toHaveLength(1)

    // The same label with 8 in place of 9 as its last digit. The weighted sum of the first twelve
    // digits is 41, so 9 is needed to reach 50.
    await terminal.scan('2000123008508')
    const refusal =
      'Código de balança inválido (dígito verificador não confere): 2000123008508. Releia ou redigite a etiqueta.'
    await terminal.reach('SceneSale', ({ interactiveError }) => interactiveError === refusal)
    // Enter must not wipe the refusal, or an operator who presses it by habit would miss the
    // message. Escape is the key that clears it.
    await terminal.press('Enter')
    expect((await sale()).interactiveError).toBe(refusal)
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    expect((await sale()).interactiveError).toBe('')
  })

  test('a sale is paid, survives a power cut on the way, and the next code is typed over the change', async () => {
    await terminal.scan(COFFEE)
    await terminal.scan(COLA)
    await terminal.reachLines(2)
    await terminal.press('F1')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await terminal.press('Enter')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.type('5000')
    expect(await band()).toBe('INFORME O VALOR R$ 50,00')

    // The power goes while an amount is typed but not confirmed. After the start the sale must be
    // back at the same step with both lines.
    await terminal.kill()
    await terminal.start()
    await terminal.click('Iniciar venda')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    expect((await sale()).productList).toHaveLength(2)
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await terminal.press('Enter')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.type('5000')
    await terminal.press('Enter')
    // 18.90 + 9.49 = 28.39, and 50.00 - 28.39 = 21.61.
    expect(await readChange()).toContain(' 21,61<')

    // A key pressed over the change closes the dialog and is kept as the first character of the
    // next input; it must not be swallowed.
    await terminal.type('7')
    await terminal.reach('SceneSale', ({ interactiveHumanIn }) => interactiveHumanIn === '7')
    expect(await band()).toBe('7')
    expect((await sale()).productList).toEqual([])
    expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
    // One document in the table: the interrupted payment left no second one. The tests before this
    // one cancel their sales, so a paid sale added above would change the count.
    expect(await terminal.rows('document')).toHaveLength(1)
    // Removes the 7, since afterEach returns early on an empty sale and the digit would precede
    // the next code.
    await terminal.press('Escape')
  })

  test('the next product may be scanned over the change: its whole code counts', async () => {
    await terminal.scan(COLA)
    await terminal.reachLines(1)
    await payWithTenReais()
    expect(await readChange()).toContain(' 0,51<')
    await terminal.scan(COFFEE)
    // Waits for the name and not for a count: the sale just paid also had one line, so
    // reachLines(1) could be satisfied too early.
    await terminal.reach('SceneSale', ({ productList }) => productList[0]?.product_name === 'Café Torrado 500 g')
    expect(await lines()).toEqual([[1, 'Café Torrado 500 g', 'scanner']])
  })
})

describe('an operator who may not cancel', () => {
  // With this setting the line to cancel is chosen by typing its number in the list, as
  // askToCancelLine does.
  beforeAll(() => openCounter({ operator: 'ana', settings: { general: { selectProductBySequential: true } } }), 120_000)
  afterAll(() => terminal?.close())

  // Goes as far as the request for permission, which this operator cannot grant. The focus is
  // awaited last, because supervisor or badge input typed before that would land elsewhere.
  const askToCancelLine = async (line: number, name: string) => {
    await terminal.press('F3')
    await terminal.reachStatus('STATUS_CANCELLING_PRODUCT')
    await terminal.type(String(line))
    await terminal.press('Enter')
    await terminal.see(`Cancelar o produto ${name}`)
    await terminal.page.waitForFunction(() => document.activeElement?.matches('.PermissionPrompt input'))
  }
  const reachCancelledLine = (line: number) =>
    terminal.reach('SceneSale', ({ productList }) => productList[line - 1]?.cancelled === true)

  test('a supervisor who types is asked once more; a badge is enough, and the audit names her', async () => {
    const supervisor = (await terminal.rows('user')).find(({ identificator }) => identificator === 'sup')?.iduser
    await terminal.scan(COFFEE)
    await terminal.scan(COLA)
    await terminal.reachLines(2)
    await askToCancelLine(2, 'Refrigerante Cola 2 L')
    await terminal.type('sup:9999')
    await terminal.press('Enter')
    // Typed credentials lead to one more question, answered with Enter. The badge further down
    // gets no Enter at all, and the line is cancelled directly.
    await terminal.reachStatus('STATUS_CONFIRMING_PRODUCT_CANCELATION')
    await terminal.press('Enter')
    await reachCancelledLine(2)
    expect((await sale()).totalFinal).toBe(18.9)

    const audits = (await terminal.rows<{ actiontype: string; details: string }>('suspiciousaction')).filter(
      ({ actiontype }) => actiontype === 'cancel-product',
    )
    // Checked before the second cancellation, which might add an entry of its own.
    expect(audits).toHaveLength(1)
    expect(JSON.stringify(audits[0]?.details)).toContain(String(supervisor))

    await askToCancelLine(1, 'Café Torrado 500 g')
    await typeAtOnce(terminal.page, 'CRACHA-07')
    await reachCancelledLine(1)
    expect((await sale()).totalFinal).toBe(0)
  })
})

test('at a counter with touch screen a code is scanned behind a forgotten search, and over the change', async () => {
  await openCounter({ saleModel: 'SALEMODEL_CATEGORIZED' })
  // This test stands outside the groups and has no afterAll; the hook closes the terminal even if
  // an expectation fails.
  onTestFinished(() => terminal.close())
  await terminal.type('caf')
  await terminal.see('Café Expresso')
  // Long enough for the letters in the search and the scanned code to count as separate inputs.
  // Without it the code could be taken as the continuation of "caf".
  await pause(REACH_FOR_SCANNER_MS)
  await terminal.scan(COLA)
  await terminal.reachLines(1)

  await payWithTenReais()
  expect(await readChange()).toContain(' 0,51<')

  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  expect((await lines())[0]).toEqual([1, 'Café Torrado 500 g', 'scanner'])
  // The scan has to close the change as well as enter the product. The long timeout includes
  // opening the terminal.
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
}, 180_000)
