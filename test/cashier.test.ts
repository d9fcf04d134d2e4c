/** A day of the cashier: opened, sold, counted, closed once, and known to the store. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { readStored } from './operator/readStored'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7891000000205'
const CHEESE = '7891000000212'
const codeOf = (idproduct: string, code: string) => ({ reference: idproduct, idproduct, codetype: 'ean13', code })

let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    records: {
      // Only the cash is counted at this store's closing.
      paymentmethod: ['ifood', 'food99'].map(reference => ({ reference, cashierclose: 0 })),
      product: [
        { reference: 'cafe-500', name: 'Café Torrado 500g', unit: 'UN', price: 12.5 },
        { reference: 'queijo', name: 'Queijo Minas', unit: 'KG', price: 39.9, weight_balance: 1, variable_weight: 1 },
      ],
      productcode: [codeOf('cafe-500', COFFEE), codeOf('queijo', CHEESE)],
    },
  })
}, 120_000)
afterAll(() => terminal?.close())

/**
 * Amounts are typed in cents, so '5000' is R$ 50,00. The first Enter takes the payment method
 * already highlighted. The helper stops once the amount is confirmed because the next step depends
 * on it: more than the total leads to the change step, the exact amount straight to an empty sale,
 * and each caller waits for its own case.
 */
async function payInCash(typed: string) {
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type(typed)
  await terminal.press('Enter')
}

async function backToMenu() {
  await terminal.click('Voltar ao menu')
  await terminal.see(/deseja retornar ao menu/i)
  await terminal.press('Enter')
  await terminal.see(/fechar caixa/i)
}

// The sale is 2 x 12,50 plus 0,400 kg x 39,90, that is 25,00 + 15,96 = 40,96. R$ 50,00 in cash
// leaves 9,04 of change, and the drawer, opened with R$ 100,00, is expected to hold 140,96.
test('what was counted reaches the store once, however often the operator confirms', async () => {
  await terminal.type('2')
  await terminal.press('NumpadMultiply')
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.scan(CHEESE)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_WEIGHT')
  await terminal.type('400')
  await terminal.press('Enter')
  await terminal.reachLines(2)
  await payInCash('5000')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_CHANGE')
  await terminal.see('R$ 9,04')
  await terminal.press('Enter')
  await backToMenu()

  await terminal.press('f')
  await terminal.see('Fechamento de caixa')
  await terminal.see('R$ 140,96')
  await terminal.press('Enter')
  // Both confirmations are sent without waiting for each other, so the second may arrive while the
  // closing started by the first is still under way.
  await Promise.all([terminal.press('Enter'), terminal.press('Enter')])
  await terminal.see('Login de acesso')

  const cashiers = () => terminal.portal.records('cashiercontrol')
  await expect.poll(async () => (await cashiers()).filter(({ closed }) => closed)).toHaveLength(1)
  // Counting closed cashiers would miss a second one left open, so the whole list has to come down
  // to a single record.
  const [cashier, ...others] = await cashiers()
  expect(others).toEqual([])
  const amounts = cashier?.cashiercontrolpaymentmethod as { operation: string; amount: number }[]
  // Sorting keeps the order of the rows out of the comparison. The closing row must equal 100 +
  // 40.96.
  expect(amounts.map(({ operation, amount }) => `${operation} ${amount}`).sort()).toEqual(['close 140.96', 'open 100'])
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
  expect([await readStored(terminal, 'loggedUser'), await readStored(terminal, 'keepConnected')]).toEqual([null, '0'])

  const closings = async () =>
    (await terminal.printer.jobs()).map(({ lines }) => lines.join('\n')).filter(text => text.includes('FECHAMENTO'))
  // The array has one element, so a second closing slip would fail here as well as a wrong
  // difference.
  await expect.poll(closings).toEqual([expect.stringMatching(/Informado: +R\$ 140,96\s+Diferenca: +R\$ 0,00/)])
}, 120_000)

// Continues from the login screen where the previous test ended. The drawer opens with nothing, so
// three coffees at 12,50 must make the closing show 37,50.
test('the next operator opens a new one; sales that the cloud lacks are named before it closes', async () => {
  await terminal.click('Usuário de acesso')
  await terminal.type('caio')
  await terminal.press('Enter')
  await terminal.type('5555')
  await terminal.press('Enter')
  await terminal.see('Bem vindo, Caio Lima')
  await expect
    .poll(() => terminal.portal.records('suspiciousaction'))
    .toMatchObject([{ actiontype: 'cashier-close', details: expect.stringContaining('Ana Souza') }])

  await terminal.page.waitForSelector('.HomeMenuTile.large:enabled')
  await terminal.press('a')
  await terminal.see('Dinheiro')
  await terminal.type('0')
  await terminal.press('Enter')
  await terminal.press('Enter')
  await terminal.see(/voltar ao menu/i)
  await terminal.page.setOfflineMode(true)
  for (let sale = 1; sale <= 3; sale += 1) {
    await terminal.scan(COFFEE)
    await terminal.reachLines(1)
    await payInCash('1250')
    // An exact payment has no change step; waiting for the empty list keeps the next scan out of
    // the sale just paid.
    await terminal.reachLines(0)
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  }
  await backToMenu()
  // The scanner's line into the window has put it online again, for its own view.
  await terminal.page.setOfflineMode(true)
  await terminal.press('f')
  await terminal.see('3 venda(s) deste caixa ainda não chegaram à nuvem.')
  await terminal.page.setOfflineMode(false)
  await terminal.click('Tentar enviar de novo')
  await terminal.see('Fechamento de caixa')
  await terminal.see('R$ 37,50')
  // One sale of the previous test plus the three made without a network.
  expect((await terminal.portal.records('document')).filter(({ status }) => status === 'active')).toHaveLength(4)
}, 120_000)
