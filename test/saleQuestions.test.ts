/** What the touch counter asks along a sale: a note, the customer's name, why something is cancelled, an e-mail. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SuspiciousAction } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7896000110015'
const CRACKERS = '7896000110039'
const CAN = '7891000000106'
/** A key that follows at once would be the scanner's. */
const REACH_FOR_KEYBOARD_MS = 300

let terminal: Terminal
const sale = () => terminal.state('SceneSale')
const notes = async () => (await sale()).productList.map(({ product_name, note }) => [product_name, note])
const readReasons = async () => {
  const actions = await terminal.rows<SuspiciousAction>('suspiciousaction')
  return actions
    .filter(({ actiontype }) => actiontype === 'cancel-product')
    .map(({ details }) => JSON.parse(String(details)))
    .map(({ product, cancel_reason }) => [product.product_name, cancel_reason])
    .sort()
}
const cancelLineByTouch = async (index: number) => {
  const buttons = await terminal.page.$$('.SumaryPanelProductListItem [aria-label="Cancelar"]')
  await buttons[index]?.click()
  await terminal.click('Sim, cancelar')
}

beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    settings: {
      printer: { model: 'screen' },
      general: { askForProductNote: true, askCustomerNameOnStartSale: true, requireCancelReasonItem: true },
    },
  })
}, 120_000)
afterAll(() => terminal?.close())

test('Enter in the field of a dialog takes what stands in it, and nothing does not count as a name', async () => {
  await terminal.scan(COFFEE)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE')
  await terminal.type('moído')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  await terminal.press('Enter')
  // The dialog's title says it already; the notice repeats it.
  await terminal.see(/Informe o nome do cliente.*Informe o nome do cliente/s)
  await terminal.scan(CRACKERS) // whoever is quicker than the question is told to scan again
  await terminal.see('não lançada(s) na venda')
  await terminal.type('Ana')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.see(/Cliente\s+Ana\n/)
  expect(await notes()).toEqual([['Café Torrado 500 g', 'moído']])
})

test('the new note of a line is not that of the next product', async () => {
  await terminal.click('Observação no produto')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE_SELECTION')
  await terminal.click('Confirmar ação')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE')
  await terminal.type('em grãos')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  for (const [index, code] of [CRACKERS, CAN].entries()) {
    await terminal.scan(code)
    await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE')
    expect((await sale()).productNote).toBeFalsy()
    await terminal.click('Confirmar')
    await terminal.reachLines(index + 2)
  }
  expect(await notes()).toEqual([
    ['Café Torrado 500 g', 'em grãos'],
    ['Biscoito Água e Sal', ''],
    ['REFRIGERANTE LATA', ''],
  ])
})

test('a cancellation takes its reason from a digit, from a finger or in words, and from no scanned code', async () => {
  await cancelLineByTouch(0)
  await terminal.see('Por que o item está sendo cancelado?')
  await terminal.scan(`2${CAN}`)
  await new Promise(resolve => setTimeout(resolve, REACH_FOR_KEYBOARD_MS))
  expect((await sale()).saleStatus).toBe('STATUS_CHOOSING_CANCELLATION_REASON')
  await terminal.type('4')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')

  await cancelLineByTouch(1)
  await terminal.click('Outro motivo')
  await terminal.see('Descreva o motivo')
  await terminal.type('ab ')
  await terminal.press('Enter')
  await terminal.see('Descreva o motivo do cancelamento.')
  await terminal.type('erto ')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')

  await expect.poll(readReasons).toEqual([
    ['Biscoito Água e Sal', 'ab erto'],
    ['Café Torrado 500 g', 'Produto danificado ou vencido'],
  ])
  expect((await sale()).productList.map(({ cancelled }) => cancelled)).toEqual([true, true, false])
})

async function payAndAskForEmail(): Promise<void> {
  await terminal.click('Informar CPF')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_CPFCNPJ')
  await terminal.type('11144477735')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.click('Finalizar')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('Dinheiro')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_SCREEN_PRINTER')
  await terminal.click('Enviar por e-mail')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_EMAIL')
}

test('the receipt goes to the address that stands in the field: typed, or known from the customer', async () => {
  await payAndAskForEmail()
  await terminal.type('ana@loja')
  await terminal.press('Enter')
  await terminal.see('O E-MAIL INFORMADO É INVÁLIDO')
  await terminal.click('Ok')
  await terminal.type('.com.br')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_SCREEN_PRINTER')
  await terminal.click('Confirmar ação')
  await terminal.reachLines(0)

  await terminal.scan(CAN)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  await terminal.type('Ana')
  await terminal.press('Enter')
  await terminal.reachLines(1)
  await payAndAskForEmail()
  await terminal.see('ana@loja.com.br')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_SCREEN_PRINTER')
  const sent = await terminal.portal.calls('/send-email')
  expect(sent.map(({ fields }) => fields.recipient)).toEqual(['ana@loja.com.br', 'ana@loja.com.br'])
})
