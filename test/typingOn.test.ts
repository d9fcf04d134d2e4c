/**
 * Hands that go on without a look at the screen, typing at the pace of a hurried and of a practised cashier, or scanning:
 * each text counts whole where it was meant, or the operator reads that it did not.
 */

import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import type { SceneSaleState } from '../src/app/type/SceneSale'
import { changeSettings } from './operator/changeSettings'
import { typeAtOnce } from './operator/keys'
import { openTerminal, type Terminal } from './terminal'

const RICE = '7891000000304'
const SODA = '7891000000106'
/**
 * The codes that the hands type for these two products, with the barcode that a scanner reads in
 * place of each. `scanOn` types whatever it does not find here.
 */
const BARCODES: Record<string, string> = { 101: SODA, 103: RICE }
const KEYBOARD = 'SALEMODEL_TRADITIONAL'
const TOUCH = 'SALEMODEL_CATEGORIZED'
const SCANNER = 'by scanner'
/** In ms a key; a scanner reads the products' barcodes, and its hand types the rest. */
const PACES = { '80 ms a key': 80, '150 ms a key': 150, [SCANNER]: 80 }
/** From one product to the next. */
const SCANNING_MS = 400
/**
 * The portal holds back its answer to each fiscal transmission for this long, so a hand that goes
 * on types into the wait: at 80 ms a key about seven keys fall into it.
 */
const SLOW_ANSWER_MS = 600
/** Behind a text that did not count, the hand goes on once it has read so. */
const READING_MS = 600

/** Everything that a case may change. */
const SETTINGS = {
  general: {
    promotionMissingAlertQuantity: 0,
    askForProductNote: false,
    enableDocumentNote: false,
    requireCancelReasonItem: false,
    autoAskCustumerCpfCnpj: false,
  },
  pricelist: { active: true, askPriceListEverySale: false },
  printer: { askBeforePrinting: false },
  presale: { active: true, keepOnlyPreSaleWorking: false },
  vip: { active: false, askCpf: false },
}

/**
 * One run of keys and what must hold after it. An expectation that is absent is not checked, while
 * an empty `sells` is checked and means a sale without lines.
 */
interface Case {
  name: string
  /** Both counters when absent. */
  at?: typeof KEYBOARD | typeof TOUCH
  /**
   * Laid over `SETTINGS` one group at a time: a group named here takes the place of that whole
   * group, so its other keys are not passed along for this case.
   */
  settings?: Record<string, Record<string, unknown>>
  /** Where the hand begins: an empty sale, or rice whose payment in cash waits for its value. */
  from: 'sale' | 'payment'
  /**
   * Keys with blanks between them. A case with 101 or 103 as a whole number in it is run with the
   * scanner too.
   */
  types: string
  /** Quantity and name of the lines that the sale has then. */
  sells?: string[]
  /**
   * Compared with `toMatchObject`, so only the fields named here count.
   */
  leaves?: Partial<SceneSaleState>
  /** What did not count, in the words of the notice; one about scans names each by itself. */
  loses?: string
  /** What else the operator reads. */
  reads?: string | RegExp
}

/**
 * Amounts are typed without a decimal sign: 1500 becomes 15 as a price and 1.5 as a weight. Rice
 * costs 10, so 2000 in cash leaves a change of 10, and 500 leaves 5 to pay. Under the first price
 * list the rice costs 9, which shows that the list was really taken.
 */
const CASES: Case[] = [
  { name: 'a price', from: 'payment', types: 'Enter 104 Enter 1500 Enter', sells: ['1 DIVERSOS 15'] },
  { name: 'a weight', from: 'payment', types: 'Enter 123 Enter 1500 Enter', sells: ['1.5 Banana Prata 5.99'] },
  {
    name: 'the question for a price',
    from: 'payment',
    types: 'Enter F10 103 Enter',
    sells: [],
    leaves: { saleStatus: 'STATUS_SEARCHING_PRODUCT_CONSULTING', priceConsultUsed: true },
  },
  {
    name: 'the next customer, over the change',
    from: 'payment',
    types: '2000 Enter 101 Enter 103 Enter',
    sells: ['1 REFRIGERANTE LATA 4.5', '1 ARROZ 5KG 10'],
  },
  {
    name: 'a code without its Enter',
    at: KEYBOARD,
    from: 'sale',
    types: '238 Enter 255 F1',
    leaves: { saleStatus: 'STATUS_WAITING_PAYMENT_METHOD' },
    loses: '255',
  },
  {
    name: 'two of the next customer',
    from: 'payment',
    types: 'Enter 2*103 Enter',
    sells: ['2 ARROZ 5KG 10'],
  },
  {
    name: 'the next comanda',
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
    from: 'payment',
    types: 'Enter 912 Enter 103 Enter',
    sells: ['1 ARROZ 5KG 10'],
    reads: '912',
  },
  {
    name: 'two products over the question whether to print',
    settings: { printer: { askBeforePrinting: true } },
    from: 'payment',
    types: 'Enter 101 Enter 103 Enter',
    leaves: { saleStatus: 'STATUS_CONFIRMING_DOCUMENT_PRINT' },
    loses: '101, 103',
  },
  {
    name: 'the answer whether to print, and the next customer',
    settings: { printer: { askBeforePrinting: true } },
    from: 'payment',
    types: 'Enter Enter 101 Enter 103 Enter',
    sells: ['1 REFRIGERANTE LATA 4.5', '1 ARROZ 5KG 10'],
  },
  {
    name: 'an Enter too many, which closes no change unread',
    from: 'payment',
    types: '2000 Enter Enter',
    leaves: { saleStatus: 'STATUS_WAITING_PAYMENT_CHANGE', totalChange: 10 },
  },
  {
    name: 'a product over the price lists',
    settings: { pricelist: { active: true, askPriceListEverySale: true } },
    from: 'sale',
    types: '101 Enter 103 Enter',
    leaves: { saleStatus: 'STATUS_SELECTING_PRICE_LIST' },
    loses: '103',
  },
  {
    name: 'the first price list, and the next product',
    settings: { pricelist: { active: true, askPriceListEverySale: true } },
    from: 'sale',
    types: '101 Enter Enter 103 Enter',
    sells: ['1 REFRIGERANTE LATA 4.5', '1 ARROZ 5KG 9'],
  },
  {
    name: 'a product over the extras of another',
    from: 'sale',
    types: '255 Enter 103 Enter',
    leaves: { saleStatus: 'STATUS_WAITING_PRODUCT_COMPLEMENTS' },
    loses: '103',
  },
  {
    name: 'a name that begins with the letter of a command',
    at: KEYBOARD,
    from: 'sale',
    types: 'ham Enter',
    sells: ['1 HAMBURGUER 12'],
  },
  {
    name: 'a note right behind its letter',
    at: KEYBOARD,
    settings: { general: { enableDocumentNote: true } },
    from: 'sale',
    types: '101 Enter otroco Enter 103 Enter',
    sells: ['1 REFRIGERANTE LATA 4.5', '1 ARROZ 5KG 10'],
    leaves: { saleNote: 'troco' },
  },
  {
    name: 'no note, and the next product',
    settings: { general: { askForProductNote: true } },
    from: 'sale',
    types: '101 Enter Enter 103 Enter Enter',
    sells: ['1 REFRIGERANTE LATA 4.5', '1 ARROZ 5KG 10'],
  },
  {
    name: 'no extras, and the next product',
    from: 'sale',
    types: '255 Enter Enter 103 Enter',
    sells: ['1 Açaí 500 ml 16', '1 ARROZ 5KG 10'],
  },
  {
    name: 'the reason of a cancellation, and the next product',
    at: KEYBOARD,
    settings: { general: { requireCancelReasonItem: true } },
    from: 'sale',
    types: '101 Enter F3 Enter Enter 1 103 Enter',
    sells: ['1 REFRIGERANTE LATA 4.5', '1 ARROZ 5KG 10'],
  },
  {
    name: 'cash behind the question for the CPF',
    at: KEYBOARD,
    settings: { general: { autoAskCustumerCpfCnpj: true } },
    from: 'sale',
    types: '103 Enter F1 Escape Enter 500 Enter',
    leaves: { saleStatus: 'STATUS_WAITING_PAYMENT_METHOD', totalRemaining: 5 },
  },
  { name: 'F1 Enter Enter', from: 'sale', types: '101 Enter F1 Enter Enter 103 Enter', sells: ['1 ARROZ 5KG 10'] },
  { name: 'F4 Enter', from: 'sale', types: '101 Enter F4 Enter 103 Enter', sells: ['1 ARROZ 5KG 10'] },
]

/**
 * Shared by the helpers below, which look it up at each call. The counters set it in `beforeAll`
 * and the later tests set it for themselves, so no helper may be called before a terminal is open.
 */
let terminal: Terminal
const sale = () => terminal.state('SceneSale')

const typeOn = (keys: string, pace: number) => terminal.hands.typeOn(keys, pace)

/** The same with a scanner in the other hand. */
async function scanOn(keys: string, pace: number): Promise<void> {
  // Cuts behind each Enter and each F key but keeps the key with its part: "Enter F10 103 Enter"
  // becomes "Enter", "F10" and "103 Enter". Without the cut behind F10 the 103 would not be
  // recognised as a product.
  for (const part of keys.split(/(?<=Enter) |(?<=F\d+) /)) {
    // Only a part that is a bare code and its Enter finds a barcode. "2*103 Enter" and "1 103
    // Enter" find none and are typed whole.
    const barcode = BARCODES[part.replace(' Enter', '')]
    // The barcode carries its own carriage return, so the Enter of the part is not typed again.
    await (barcode ? typeAtOnce(terminal.page, `${barcode}\r`) : typeOn(part, pace))
    if (barcode) await sleep(SCANNING_MS)
  }
}

/**
 * Brings the shared terminal from wherever the last case left it to an empty sale or to the open
 * question for the cash received. Each step waits for the state that the next key needs, so that
 * only the keys of the case itself are typed blindly.
 */
async function startAt(from: Case['from'], comanda: string | null): Promise<void> {
  // The list is read once, and each dialog in it gets a pause and an Enter of its own. The pause
  // matters because an Enter that comes too soon does not close what nobody can have read yet.
  for (const _notice of (await terminal.state('HelperDialog')).dialogs) {
    await sleep(READING_MS)
    await terminal.press('Enter')
  }
  await terminal.evaluate(() => (window as unknown as { resetSaleState: () => Promise<void> }).resetSaleState())
  await sleep(READING_MS)
  if (from === 'sale') return
  // Only a case that changes the presale settings brings a comanda. The sale then asks for it
  // before it takes a product.
  if (comanda) {
    await terminal.reachStatus('STATUS_WAITING_PRESALE_IDENTIFICATOR')
    await terminal.type(comanda)
    await terminal.press('Enter')
  }
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.scan(RICE)
  await terminal.reachLines(1)
  await terminal.press('F1')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  // One key's time at the slower pace, as if the Enter above were the last key of the same hand.
  await sleep(PACES['150 ms a key'])
}

// All cases of a counter share one terminal, which is why `startAt` has to clear up before each of
// them.
describe.each([KEYBOARD, TOUCH])('%s', saleModel => {
  beforeAll(async () => {
    terminal = await openTerminal({ saleModel, operator: 'sup' })
    await terminal.portal.script({ path: '/fiscal/transmit', times: Number.POSITIVE_INFINITY, delayMs: SLOW_ANSWER_MS })
  }, 120_000)
  // When `openTerminal` fails for the first counter there is nothing to close.
  afterAll(() => terminal?.close())

  // A case without `at` takes the counter's own model and so fits both. The traditional counter
  // gets both typing paces, the touch counter only 150 ms. The index counts the paces that are
  // left, so the runs of one case bring different comandas: 80, 81 and 82 at the keyboard, 80 and
  // 81 at the touch counter.
  const cases = CASES.filter(({ at = saleModel }) => at === saleModel).flatMap(one =>
    Object.entries(PACES)
      .filter(([how, pace]) => (how === SCANNER ? /\b10[13]\b/.test(one.types) : saleModel === KEYBOARD || pace > 80))
      .map(([how, pace], index) => ({ ...one, how, pace, comanda: String(80 + index) })),
  )
  // Starts as null and not undefined: a first case without settings has undefined, which differs,
  // so the settings are written before it too.
  let lastSettings: Case['settings'] | null = null
  test.each(cases)('$name, $how', async ({ settings, from, types, how, pace, comanda, ...expected }) => {
    const { sells, leaves, loses, reads } = expected
    const isScanned = how === SCANNER
    // Compares the objects themselves. The paces of one case share its object, and cases without
    // settings share undefined, so the settings are written only when they change. The first plain
    // case behind a special one puts `SETTINGS` back.
    if (settings !== lastSettings) await changeSettings(terminal, { ...SETTINGS, ...settings })
    lastSettings = settings
    await startAt(from, settings?.presale ? comanda : null)
    await (isScanned ? scanOn : typeOn)(types, pace)
    if (loses) await terminal.see(isScanned ? 'não lançada' : 'O que foi digitado não entrou')
    if (reads) await terminal.see(reads)
    // A line reads as quantity, name and price of one unit: two of the rice are "2 ARROZ 5KG 10",
    // not 20.
    const readLines = async () =>
      (await sale()).productList.map(({ quantity, product_name, price }) => `${quantity} ${product_name} ${price}`)
    // Polled, since the last keys may still be at work when the hand is done. The comparison is
    // exact, so an extra line or another order fails.
    if (sells) await expect.poll(readLines, { timeout: 5000 }).toEqual(sells)
    if (leaves) await expect.poll(sale).toMatchObject(leaves)
  })
})

test.each([110, 150, 250])('a supervisor allows by heart what the cashier may not, %i ms a key', async pace => {
  const settings = { hotkey: { EDIT_PRODUCT: 75 } }
  terminal = await openTerminal({ saleModel: KEYBOARD, operator: 'ana', settings })
  onTestFinished(() => terminal.close())
  // On an old machine the first prompt after a start is drawn while the login is typed already.
  const line = await terminal.page.createCDPSession()
  // Makes the page's processor four times slower. It is set once the terminal is open, so it
  // weighs on the typing and not on the start.
  await line.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await typeOn('103 Enter F5 Enter 500 Enter sup Enter 9999 Enter', pace)
  // The rice at 10 less the 500 typed behind F5 leaves 5.
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 5)
  await typeOn('101 Enter k sup Enter 9999 Enter 2 700 Enter', pace)
  // The 5 from before and the 700 typed for the soda, in place of its usual 4.5, make 12.
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 12)
})

test.each([80, 150])('a question that opens inside an amount gets no part of it, %i ms a key', async pace => {
  terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL' })
  onTestFinished(() => terminal.close())
  await startAt('payment', null)
  // The first half of 2000. The question opens before the other half is typed.
  await typeOn('20', pace)
  await terminal.evaluate(() => {
    // The button is made inside the page, because a function cannot be handed over from the test.
    // Its click leaves a word in the page, by which the test sees whether the question was
    // answered.
    const accept = { text: 'Aceitar cancelamento', hotkey: 'enter', onClick: () => document.body.append('aceito') }
    const payload = { dialogId: 'pedido', text: 'Cliente pediu o cancelamento', buttons: [{ text: 'Recusar' }, accept] }
    window.dispatch?.({ type: 'HELPER_DIALOG_PUSH', payload: { ...payload, hideOnButtonClick: true } })
  })
  // This Enter was meant for the amount. If it reached the question it would accept the
  // cancellation, since Enter is that button's key.
  await typeOn('00 Enter', pace)
  await terminal.see('O que foi digitado não entrou')
  // It may be a password.
  expect(await terminal.text()).not.toMatch(/2000|aceito/)
  await sleep(READING_MS)
  // After the pause the same key does count, and answers the question.
  await terminal.press('Enter')
  await terminal.see('aceito')
  // Nothing was paid, neither 20 nor 2000, and the sale still waits for the value.
  expect(await sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_PAYMENT_VALUE', paymentList: [] })
  // The 20 typed before the question is gone as well, so the operator begins the amount anew.
  expect((await sale()).interactiveHumanIn).toBe('')
})

test('at the touch counter products are typed over no question, and whoever leaves reads the notice behind it', async () => {
  terminal = await openTerminal({ settings: { printer: { askBeforePrinting: true } } })
  onTestFinished(() => terminal.close())
  await terminal.scan(RICE)
  await terminal.reachLines(1)
  await terminal.click('Finalizar')
  await terminal.click('Dinheiro')
  await terminal.see('Informe o valor recebido')
  // The first Enter pays and brings up the question whether to print. The two products and their
  // Enters then meet that question.
  await typeOn('Enter 101 Enter 103 Enter', 150)
  await terminal.see('O que foi digitado não entrou')
  // Neither of the Enters behind the products has answered the question.
  expect((await sale()).saleStatus).toBe('STATUS_CONFIRMING_DOCUMENT_PRINT')
  await sleep(READING_MS)
  await terminal.press('Escape')
  await terminal.reachLines(0)

  await terminal.click('Voltar ao menu')
  await terminal.see(/deseja retornar ao menu/i)
  // A second dialog arrives while the question about the menu is open. The next Enter must still
  // go to that question: if it closed the notice instead, the terminal would not reach Home and
  // the text would not be seen there.
  await terminal.evaluate(() => {
    const payload = { dialogId: 'cozinha', text: 'Falha ao enviar pedido para preparo', buttons: [{ text: 'Ok' }] }
    window.dispatch?.({ type: 'HELPER_DIALOG_PUSH', payload })
  })
  await terminal.press('Enter')
  await terminal.see('Falha ao enviar pedido para preparo')
  expect(terminal.page.url()).toMatch(/Home$/)
})
