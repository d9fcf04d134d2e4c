/** What the shop promises on its shelves, as the operator meets it: promotions, a club, price lists. */

import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DEMO_CRESCEVENDAS, DEMO_MERCAFACIL } from '../standins/portal/outside/clubs'
import { threeForTwo } from './operator/threeForTwo'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106' // 4,50
const RICE = '7891000000304' // 10,00; 9,00 in the list "Atacado"
const MEMBER = '24815360294'

let terminal: Terminal

// Quantities are not accumulated, so that each scanned can makes a line of its own; the tests
// count on this when they wait for a number of lines.
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    settings: { general: { accumulateProductQuantity: false, promotionMissingAlertQuantity: 5 } },
    records: { promotion: [threeForTwo('refrigerante-lata')], pricelist: [{ reference: 'varejo', name: 'A prazo' }] },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * The line is the number of lines the sale must have afterwards. Waiting for it keeps the next
 * code from being typed before this one is taken in.
 */
async function enter(code: string, line: number): Promise<void> {
  await terminal.type(code)
  await terminal.press('Enter')
  await terminal.reachLines(line)
}

async function payInCash(total: number): Promise<void> {
  // Status and total are checked in the same state, so a total from before the discounts cannot
  // pass for the final one.
  await terminal.reach(
    'SceneSale',
    sale => sale.saleStatus === 'STATUS_WAITING_PAYMENT_METHOD' && sale.totalFinal === total,
  )
  await terminal.click('DINHEIRO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await terminal.reachLines(0)
}

test('a promotion that is almost reached is announced, then given once', async () => {
  await enter(CAN, 1)
  await enter(CAN, 2)
  await terminal.action('FINISH_SALE')
  await terminal.see('Falta 1 unidade de REFRIGERANTE LATA para ativar Leve 3, pague 2 — 1 grátis')
  await terminal.click('Sim')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await enter(CAN, 3)
  // The sale is finished, left with Escape and finished again. The second round must announce the
  // same single discount, and it breaks off at the payment, where payInCash takes over.
  for (const isAgain of [false, true]) {
    await terminal.action('FINISH_SALE')
    await terminal.see('Desconto de 100% (R$ 4,50) em 1 unidade do produto "REFRIGERANTE LATA".')
    if (isAgain) await terminal.screenshot('promotion-summary.png')
    await terminal.click('Ok')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    if (isAgain) break
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  }
  // Three cans at 4,50 make 13,50, less one free can. A discount given again in the second round
  // would leave 4,50.
  await payInCash(9)
})

async function identifyMember(): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION')
  await terminal.type(MEMBER)
  await terminal.press('Enter')
}

function readLogs(): string {
  const files = readdirSync(terminal.dataFolder, { recursive: true, withFileTypes: true })
  // The path is taken relative to the data folder, so a folder called "logs" further up does not
  // make every file a log. The pattern wants the whole name, with either kind of slash:
  // "profile/logs" matches, "catalog" does not.
  const isLog = (folder: string) => /(^|[\\/])logs?([\\/]|$)/.test(path.relative(terminal.dataFolder, folder))
  return (
    files
      // One that is being written has another name for a moment.
      .filter(file => file.isFile() && isLog(file.parentPath) && !file.name.endsWith('.new'))
      .map(file => readFileSync(path.join(file.parentPath, file.name), 'utf8'))
      .join('\n')
  )
}

test('CresceVendas is asked again after a refusal, hears of sale and cancellation, and its token is in no log', async () => {
  const shops = `/relay/${DEMO_CRESCEVENDAS.serverUrl}/admin/api/v2/shops`
  await terminal.portal.settings({ crescevendas: { active: true, ...DEMO_CRESCEVENDAS } })
  await terminal.synchronize()
  // Has to be set before the sale is finished, as the club is asked on the way to the payment.
  await terminal.portal.script({ path: shops, status: 401 })
  await enter(RICE, 1)
  await terminal.action('FINISH_SALE')
  await identifyMember()
  await terminal.reachStatus('STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT')
  await terminal.press('Escape')
  await terminal.click('Tentar novamente')
  await terminal.see('Clube de promoções: desconto de R$ 0,50 no produto "ARROZ 5KG".')
  await terminal.click('Ok')
  await payInCash(9.5)
  // The refused question, its repetition and the report of the sale make three. The report may
  // follow after the sale has closed, hence the poll.
  await expect.poll(() => terminal.portal.calls(shops), { timeout: 20_000 }).toHaveLength(3)

  // The connection is dropped on purpose, so that the cancellation runs into an error and the logs
  // have something to tell about it.
  await terminal.portal.script({ path: `${shops}/cancel`, drop: true })
  await terminal.action('CANCEL_SALE')
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length > 0)
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.see('Venda cancelada com sucesso!')
  // Without this the check for the token at the end could pass simply because nothing about the
  // call had been written yet.
  await expect.poll(readLogs, { timeout: 20_000 }).toContain('/shops/cancel')
  const cancellations = () => terminal.portal.calls(`${shops}/cancel`)
  await expect.poll(cancellations, { timeout: 20_000 }).not.toHaveLength(0)
  // The cancelled sale is the one document that is no longer active. The club must have heard of
  // the same coupon in the report of the sale and in its cancellation.
  const coupon = (await terminal.rows('document')).find(({ status }) => status !== 'active')?.iddocument
  expect((await terminal.portal.calls(shops)).at(-1)?.fields.body).toMatchObject({ payment: { coupon } })
  expect((await cancellations())[0]?.fields.body).toEqual({ coupon })
  expect(readLogs()).not.toContain(DEMO_CRESCEVENDAS.authToken)
})

test('a Verantis validation that a power cut interrupted is sent again with its key', async () => {
  await terminal.portal.settings({ crescevendas: { active: false }, verantis: { active: true } })
  await terminal.synchronize()
  // The answer is held back for 4.5 seconds, so that the cut falls after the request has arrived
  // and before its answer.
  await terminal.portal.script({ path: '/verantis/validate', delayMs: 4500 })
  const validations = () => terminal.portal.calls('/verantis/validate')
  await enter(RICE, 1)
  await terminal.action('FINISH_SALE')
  await identifyMember()
  await expect.poll(validations, { timeout: 20_000 }).toHaveLength(1)
  await terminal.kill()
  await terminal.start()
  // The product is not entered again: the sale itself has to come back after the restart and ask
  // for the member once more.
  await identifyMember()
  await terminal.see('Verantis: desconto de R$ 0,50')
  await terminal.click('Ok')
  await payInCash(9.5)
  // There must be two calls with one key, by which the receiver can tell a repetition from a new
  // validation. The table below holds a single transaction for both.
  const [first, second] = (await validations()).map(call => call.headers['idempotency-key'])
  expect(second).toBe(first)
  expect(await terminal.rows('verantistransaction')).toMatchObject([{ state: 'linked', idempotencyKey: first }])
}, 120_000)

test('the list is chosen at the first product, and the club follows the sale to its coupon', async () => {
  await terminal.portal.settings({
    crescevendas: { active: false },
    verantis: { active: false },
    pricelist: { active: true, askPriceListEverySale: true },
    mercafacil: { active: true, ...DEMO_MERCAFACIL },
  })
  await terminal.synchronize()
  const transaction = `/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction`
  const message = { text: 'CPF do clube', input: true, input_field_identifier: 'document_no' }
  const body = { transaction_id: 'asked', should_display_message: true, message }
  // The club's answer is prepared before the first scan, because that scan already starts its
  // transaction.
  await terminal.portal.script({ path: `${transaction}/start`, body })
  await terminal.scan(RICE)
  await terminal.see(/A prazo\s+Atacado/i)
  // Moves from "A prazo" to "Atacado", where the rice costs 9,00 instead of 10,00; the total
  // awaited below proves which list was taken.
  await terminal.press('ArrowDown')
  await terminal.screenshot('price-lists.png')
  await terminal.press('Enter')
  await terminal.reach('SceneSale', sale => sale.totalFinal === 9)
  await terminal.reach('HelperMercafacil', club => club.mercafacil !== null)
  // A product scanned over the club's question is no answer.
  await terminal.see(/CPF do clube/i)
  await terminal.scan(CAN)
  await terminal.see('não lançada(s) na venda')
  await terminal.type(MEMBER)
  await terminal.press('Enter')
  await terminal.reach('SceneSale', sale => sale.customerCpfCnpjPromotion === '248.153.602-94')
  await terminal.action('FINISH_SALE')
  // The rice at its list price of 9,00, less 0,45. The can scanned over the question is not in the
  // total.
  await payInCash(8.55)
  const printed = async () => (await terminal.printer.jobs()).flatMap(job => job.lines).join('\n')
  await expect.poll(printed, { timeout: 20_000 }).toMatch(/ +Voce ganhou 10 pontos/)
  const confirmations = () => terminal.portal.calls(`${transaction}/confirm`)
  // The confirmation goes out after the sale, so it is polled for, and it must be a single one.
  await expect.poll(confirmations, { timeout: 20_000 }).toHaveLength(1)
})
