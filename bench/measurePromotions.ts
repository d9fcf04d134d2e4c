/*
 * Builds a sale in which every product has a VIP discount and a list price, half of them also a
 * wholesale price, and loads many promotions that overlap on those products. It identifies the
 * customer after the first item, times each further scan, and then goes to payment and back
 * several times with the full sale. The payment clock lives in the page: it is armed before the
 * key, and its promise is kept on `window` until the result is fetched.
 */
import type { AppState } from '../src/app/core/store'
import { openTerminal, type Terminal } from '../test/terminal'
import { scanLine } from './measureScan'
import { type Figure, inMs, median } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

const LINES = 300
const PROMOTIONS = 200
const ROUNDS = 7
const GOAL_MS = 150
/**
 * One picture at 60 Hz, about 16.7 ms; the scan goal of two frames is thus about 33.3 ms.
 */
const FRAME_MS = 1000 / 60
const VIP_CPF = '24815360294'

/**
 * `shown` is set by `startPaymentClock` and read by `timeWaysToPayment` in a separate call into
 * the page.
 */
type TimedWindow = { getState: () => AppState; shown: Promise<number> }

/**
 * Number 0 gives `p00001` and 299 gives `p00300`; 300 would wrap round to `p00001`, so an id
 * always belongs to one of the sale's products.
 */
const idOf = (number: number) => `p${String(1 + (number % LINES)).padStart(5, '0')}`

/** Each asks for three products of the sale. Every tenth is given; the others ask for more than the search may add. */
const promotions = Array.from({ length: PROMOTIONS }, (_, number) => ({
  reference: `promocao-${number}`,
  name: `Promoção ${number}`,
  conditions: [0, 1, 2].flatMap(offset => [
    ...(offset > 0 ? ['and'] : []),
    {
      rule: 'product_quantity',
      way: 'specific_product',
      inputs: {
        ...(number % 10 ? { operator: 'each', value: '20' } : { operator: '>=', value: '1' }),
        idproduct: [idOf(number + offset)],
      },
    },
  ]),
  results: [{ rule: 'product_condition_discount', way: 'percent', inputs: { value: '10', quantity: '1' } }],
}))

/**
 * Odd numbers get the wholesale price. For even ones `number % 2` is 0, and spreading 0 adds no
 * field.
 */
const products = Array.from({ length: LINES }, (_, number) => ({
  reference: idOf(number),
  name: `Produto ${number}`,
  price: 10,
  ...(number % 2 && { wholesale_price: 7, wholesale_quantity: 1 }),
  vip_promotions: JSON.stringify([{ id: `vip-${number}`, mode: 'percent', value: 10 }]),
}))

/** A long sale of a VIP customer with a price list and wholesale prices, among many promotions. */
export async function measurePromotions(): Promise<Figure[]> {
  const terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    products: LINES,
    settings: { general: { promotionMissingAlertQuantity: 50 }, vip: { active: true }, fidelity: { active: true } },
    records: {
      promotion: promotions,
      product: products,
      pricelist: [{ reference: 'clube', name: 'Clube' }],
      pricelistproduct: products.map(({ reference }) => ({
        reference,
        idpricelist: 'clube',
        idproduct: reference,
        price: 9,
      })),
    },
  })
  try {
    await waitForCatalogue(terminal, LINES)
    await scanLine(terminal, 1, 1)
    // The customer is identified before the other lines, so that all the timed scans carry the VIP
    // and price list work.
    await identifyCustomer(terminal)
    const scans: number[] = []
    for (let line = 2; line <= LINES; line += 1) scans.push(await scanLine(terminal, line, line))
    const scan = median(scans.slice(-50))
    const payment = median(await timeWaysToPayment(terminal))
    return [
      {
        name: `leitura com cliente VIP, tabela de preço e atacado, ${LINES} linhas (mediana)`,
        measured: inMs(scan),
        limit: `${inMs(median(scans.slice(0, 50)))} nas primeiras linhas`,
        goal: `< ${inMs(2 * FRAME_MS)}`,
        isMet: scan < 2 * FRAME_MS,
      },
      {
        name: `tecla de pagamento ao resumo pintado, ${PROMOTIONS} promoções (mediana)`,
        measured: inMs(payment),
        limit: `${inMs(scan)} uma leitura`,
        goal: `< ${inMs(GOAL_MS)}`,
        isMet: payment < GOAL_MS,
      },
    ]
  } finally {
    await terminal.close()
  }
}

/** The question follows the first item by itself. */
async function identifyCustomer(terminal: Terminal): Promise<void> {
  // The portal's answer is prepared before the CPF is typed, since the Enter below sets off the
  // query. It names the price list `clube` that was loaded with the records.
  await terminal.portal.script({ path: '/customer/fidelity/list', body: { participant: true, idpricelist: ['clube'] } })
  await terminal.reachStatus('STATUS_WAITING_FIDELITY_CPFCNPJ')
  await terminal.type(VIP_CPF)
  await terminal.press('Enter')
  await terminal.see('Cliente VIP')
  await terminal.click('Ok')
}

async function timeWaysToPayment(terminal: Terminal): Promise<number[]> {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    // Returns as soon as the listener is set. If it handed back the promise, this call would wait
    // for a key that is pressed only on the next line.
    await terminal.evaluate(startPaymentClock)
    await terminal.action('FINISH_SALE')
    times.push(await terminal.evaluate(() => (window as unknown as TimedWindow).shown))
    // Closes the summary and steps back to product entry, so that each round starts from the same
    // sale and status.
    await terminal.click('Ok')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  }
  return times
}

/** Runs in the page: nothing from outside may be used in it. */
function startPaymentClock(): void {
  const page = window as unknown as TimedWindow
  // Capturing on the window sees the key before the page's own handlers do, and `once` keeps later
  // keys out of this round.
  const pressed = new Promise<KeyboardEvent>(resolve =>
    addEventListener('keydown', resolve, { once: true, capture: true }),
  )
  // An event's `timeStamp` and `performance.now()` share one time origin, so the wait before the
  // handler ran is counted too.
  page.shown = pressed.then(async ({ timeStamp }) => {
    // Looks at the state once per frame. After 20 seconds it throws, which rejects `shown` and
    // ends the measurement instead of hanging it.
    while (page.getState().SceneSale.saleStatus !== 'STATUS_SHOWING_PROMOTION_SUMARY') {
      if (performance.now() - timeStamp > 20_000) throw new Error('O resumo das promoções não apareceu.')
      await new Promise(requestAnimationFrame)
    }
    // A timer set from a frame fires once that frame is painted.
    await new Promise(resolve => setTimeout(resolve))
    return performance.now() - timeStamp
  })
}
