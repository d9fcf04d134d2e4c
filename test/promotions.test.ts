/** What the shop promises on its shelves, as the operator meets it: promotions, a club, price lists. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { DEMO_MERCAFACIL } from '../standins/portal/outside/clubs'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106' // 4,50
const RICE = '7891000000304' // 10,00; 9,00 in the list "Atacado"
const THREE_FOR_TWO = {
  reference: 'leve-3',
  name: 'Leve 3, pague 2',
  conditions: [
    {
      rule: 'product_quantity',
      way: 'specific_product',
      inputs: { operator: 'each', value: '3', idproduct: ['refrigerante-lata'] },
    },
  ],
  results: [
    {
      rule: 'product_condition_discount',
      way: 'percent',
      inputs: { value: '100', quantity: '1' },
      description: '1 grátis',
    },
  ],
}

let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    settings: { general: { accumulateProductQuantity: false, promotionMissingAlertQuantity: 5 } },
    records: { promotion: [THREE_FOR_TWO], pricelist: [{ reference: 'varejo', name: 'A prazo' }] },
  })
}, 180_000)
afterAll(() => terminal?.close())

async function enter(code: string, line: number): Promise<void> {
  await terminal.type(code)
  await terminal.press('Enter')
  await terminal.reachLines(line)
}

async function payInCash(total: number): Promise<void> {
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
  await payInCash(9)
})

test('the list is chosen at the first product, and the club follows the sale to its coupon', async () => {
  await terminal.portal.settings({
    pricelist: { active: true, askPriceListEverySale: true },
    mercafacil: { active: true, ...DEMO_MERCAFACIL },
  })
  await terminal.synchronize()
  await terminal.scan(RICE)
  await terminal.see(/A prazo\s+Atacado/i)
  await terminal.press('ArrowDown')
  await terminal.screenshot('price-lists.png')
  await terminal.press('Enter')
  await terminal.reach('SceneSale', sale => sale.totalFinal === 9)
  await terminal.reach('HelperMercafacil', club => club.mercafacil !== null)
  await terminal.action('FINISH_SALE')
  await payInCash(8.55)
  const printed = async () => (await terminal.printer.jobs()).flatMap(job => job.lines).join('\n')
  await expect.poll(printed, { timeout: 20_000 }).toMatch(/ +Voce ganhou 10 pontos/)
  const confirmations = () => terminal.portal.calls(`/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction/confirm`)
  await expect.poll(confirmations, { timeout: 20_000 }).toHaveLength(1)
})
