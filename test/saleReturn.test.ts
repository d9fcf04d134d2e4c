/** Goods that come back: for cash, which the cashier must account for, or for a voucher. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CashierControlMovementRecord, DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const RICE = '7891000000304' // 10,00
const COFFEE = '7896000110015' // 18,90
const CRACKERS = '7896000110039' // 5,00
const SODA = '7891000000106' // 4,50

let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_CATEGORIZED',
    number: 3,
    operator: 'sup',
    settings: { printer: { model: 'screen' }, saleReturn: { active: true, enableCashReturn: true } },
  })
}, 180_000)
afterAll(() => terminal?.close())

async function payInCash(promotion?: string): Promise<void> {
  await terminal.action('FINISH_SALE')
  if (promotion) {
    await terminal.see(promotion)
    await terminal.click('Ok')
  }
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('DINHEIRO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await closePrintout('Trib Aprox')
}

/** The coupon on the screen, until the operator has read it; the second one of a cash return may come up behind it. */
async function closePrintout(line: string): Promise<void> {
  await terminal.see(line)
  const close = async () => {
    const paper = String((await terminal.state('SceneSale')).printerScreenContent)
    if (paper.includes(line)) await terminal.press('Enter')
    return paper
  }
  await expect.poll(close, { timeout: 20_000, interval: 1000 }).not.toContain(line)
}

test('a sale given back in cash leaves the drawer on record, and comes back when the return is cancelled', async () => {
  await terminal.type('3')
  await terminal.press('NumpadMultiply')
  await terminal.scan(RICE)
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 30)
  await payInCash()

  await terminal.click('Iniciar devolução')
  await terminal.see('Selecione a venda a ser devolvida')
  await terminal.click('Confirmar')
  await terminal.see('Selecione os produtos para devolução')
  await terminal.see(/ARROZ 5KG\s+3\s+R\$ 10,00\s+R\$ 0,00\s+R\$ 30,00/i)
  await terminal.press('Enter')
  await terminal.click('Devolver em dinheiro')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_CPFCNPJ')
  await terminal.type('11144477735')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  await terminal.type('Ana')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await finishReturn()
  await terminal.see('Recebido por: Ana')
  await closePrintout('Assinatura do cliente')
  await closePrintout('COMPROVANTE DE DEVOLUCAO EM DINHEIRO')
  const refund = { operation: 'cash-refund', movetype: 'out', amount: 30, description: 'Devolução doc. #00300001' }
  expect(await terminal.rows<CashierControlMovementRecord>('cashiercontrolmovement')).toMatchObject([refund])

  await terminal.click('Cancelar venda anterior')
  await terminal.see('Selecione a venda ou devolução a ser cancelada')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.see('Devolução cancelada com sucesso!')
  const movements = await terminal.rows<CashierControlMovementRecord>('cashiercontrolmovement')
  expect(movements.filter(({ operation }) => operation !== 'cash-refund')).toMatchObject([
    { operation: 'reinforcement', movetype: 'in', amount: 30, description: 'Estorno devolução doc. #00300001' },
  ])
  expect(movements).toHaveLength(2)
  await closePrintout('CANCELAMENTO')
})

async function finishReturn(): Promise<void> {
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_CONFIRMING_FINISH_DOCUMENT')
  await terminal.press('Enter')
}

test('of a sale only what is ticked comes back, by number, key or touch, at the price that was paid', async () => {
  for (const [index, code] of [COFFEE, CRACKERS, SODA].entries()) {
    await terminal.scan(code)
    await terminal.reachLines(index + 1)
  }
  await payInCash('Desconto de R$ 1,00 em 1 unidade do produto "Biscoito Água e Sal".')

  await terminal.click('Iniciar devolução')
  await terminal.see(/R\$\s27,40/)
  await terminal.click('Confirmar')
  await terminal.see('Selecione os produtos para devolução')
  expect(await listTicked()).toEqual([])

  await terminal.press('2')
  await terminal.press('Space')
  expect(await listTicked()).toEqual(['Biscoito Água e Sal'])
  await terminal.see(/Biscoito Água e Sal\s+1\s+R\$ 5,00\s+R\$ 1,00\s+R\$ 4,00/)

  const boxes = await terminal.page.$$('.ReturnLines tbody input[type=checkbox]')
  await boxes[2]?.click()
  // The keys still reach the list.
  await terminal.press('ArrowUp')
  await terminal.press('Space')
  await terminal.see('Desmarcar todos')
  await boxes[2]?.click()
  expect(await listTicked()).toEqual(['Café Torrado 500 g', 'Biscoito Água e Sal'])

  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_CHOOSING_RETURN_TYPE')
  await terminal.press('v')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await finishReturn()
  await closePrintout('USE ESSE CUPOM COMO VALE-TROCA')
  const documents = await terminal.rows<DocumentRecord>('document')
  const [voucher] = documents.filter(({ return_type }) => return_type === 'exchange-voucher')
  expect(voucher).toMatchObject({ document_number: '00300002', total_document: 22.9, status: 'active' })
})

test('the voucher pays the next sale, and keeps what is left', async () => {
  await terminal.scan(RICE)
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 10)
  await terminal.action('FINISH_SALE')
  await terminal.click('VALE-TROCA')
  await terminal.reachStatus('STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT')
  await terminal.type('00300002')
  await terminal.press('Enter')
  await terminal.see('Sobra de R$ 12,90')
  await terminal.click('Manter a sobra no vale-troca')
  await closePrintout('Trib Aprox')
  const documents = await terminal.rows<DocumentRecord>('document')
  const [voucher] = documents.filter(({ return_type }) => return_type === 'exchange-voucher')
  expect(voucher).toMatchObject({ exchange_voucher_used_value: 10, exchange_voucher_used: null })
})

async function listTicked(): Promise<string[]> {
  const { productListForReturn } = await terminal.state('SceneSale')
  return productListForReturn.filter(line => line.selected).map(line => line.product_name)
}
