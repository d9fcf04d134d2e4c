/** The card library behind its real bridge, and the Pix provider behind the relay. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { findCardFaults } from '../bench/findCardFaults'
import { DEMO_PIX_TOKEN } from '../standins/portal/outside/pixProvider'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7896000110015' // 18,90

let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    card: true,
    settings: { mercadopago: { active: true, accessToken: DEMO_PIX_TOKEN } },
    records: {
      paymentmethod: [
        { reference: 'pix-tef', name: 'Carteira', sequence: 6, type: 'pix', tefmodel: 'sitef' },
        { reference: 'pix-qr', name: 'Código QR', sequence: 7, type: 'pix', mercadopago: 1 },
      ],
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * Leaves the sale at the choice of payment. The tests share one terminal, so a test that ends with
 * an open sale hands it to the next.
 */
async function goToPayment(): Promise<void> {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
}

/**
 * Empty cents keep the offered amount and so pay the whole rest.
 */
async function pay(method: string, cents = ''): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click(method)
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type(cents)
  await terminal.press('Enter')
}

test('the menu asks on our screen, and the sale takes keys again', async () => {
  await terminal.press('Backslash')
  await terminal.see(/Teste de comunicação/i)
  await terminal.screenshot('tef-menu.png')
  await terminal.press('1')
  await terminal.see('Comunicação OK')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('a Pix is given up, a library crashes, a code is asked for: the card that ends the sale is charged once', async () => {
  await goToPayment()
  // What the card library will do is set before the payment that meets it. A minute of delay
  // leaves the Pix waiting until Escape gives it up.
  terminal.card.play({ delayMs: 60_000 })
  await pay('CARTEIRA')
  await terminal.see(/Aguardando o pagamento do Pix/i)
  await terminal.press('Escape')

  // The library stops in the middle of this charge. The sale must stay open for another try.
  terminal.card.play({ lose: true })
  await pay('DÉBITO')
  await terminal.see(/A biblioteca do TEF parou/i)

  terminal.card.play({ prompt: 'Código de segurança', delayMs: 1000 })
  await pay('DÉBITO')
  await terminal.see(/Código de segurança/i)
  await terminal.type('934871')
  await terminal.see('******')
  // The code is masked on the screen but must reach the library as typed, which its list of calls
  // shows below.
  expect(await terminal.text()).not.toContain('934871')
  await terminal.screenshot('tef-prompt.png')
  await terminal.press('Enter')
  await terminal.reachLines(0)
  expect(terminal.card.calls()).toContain('Continua 934871 0')
  // The lost charge was undone and the last one confirmed. The Pix that was given up left no
  // entry.
  expect(terminal.card.ledger().map(({ state }) => state)).toEqual(['undone', 'confirmed'])
})

test('while a call of the library blocks, the shell still writes to the disk', async () => {
  await goToPayment()
  terminal.card.play({ blockMs: 5000 })
  // Counted before the payment, to prove later that the blocked call has not come to its end.
  const charges = terminal.card.ledger().length
  await pay('DÉBITO')
  await terminal.see(/Aproxime, insira/i)
  await terminal.evaluate(() => globalThis.shell?.request('flush_storage_data', undefined))
  // The flush has returned while the ledger is unchanged, so the write did not wait for the
  // library's five seconds.
  expect(terminal.card.ledger()).toHaveLength(charges)
  await terminal.reachLines(0)
})

test('a power cut undoes the card of an unfinished sale, which goes on without it', async () => {
  await goToPayment()
  await pay('DÉBITO', '500')
  // The power is cut only once the 5,00 are part of the sale, though the sale itself is
  // unfinished.
  await terminal.reach('SceneSale', ({ paymentList }) => paymentList.length === 1)
  await terminal.kill()
  await terminal.start()
  await terminal.see('foram cancelados, por favor efetue novamente')
  await terminal.press('Enter')
  expect((await terminal.state('SceneSale')).paymentList).toEqual([])
  // No charge may be left held at the card side after the payment was taken out of the sale.
  expect([terminal.card.held(), await findCardFaults(terminal, new Set())]).toEqual([[], []])
})

test("the provider's Pix is recorded once it is approved, and nobody can pay a code that left the screen", async () => {
  // The coffee from the test before is still waiting to be paid, so no new sale is started.
  await pay('CÓDIGO QR')
  await terminal.see('Pagamento via PIX')
  await terminal.screenshot('pix-provider.png')
  await terminal.press('Escape')
  const readCharges = async () => (await terminal.portal.records('pixpayment')).map(({ status }) => status)
  // The cancellation reaches the provider after the code has left the screen, hence the poll.
  await expect.poll(readCharges, { timeout: 10_000 }).toEqual(['cancelled'])
  await pay('CÓDIGO QR')
  await terminal.see('Pagamento via PIX')
  // Approves the second charge from outside, as if the customer had paid. The terminal has to
  // notice this by itself and end the sale.
  await terminal.portal.records('pixpayment', [{ idpixpayment: '2', status: 'approved' }])
  await terminal.reachLines(0)
  const payments = await terminal.rows<{ idpaymentmethod: string }>('documentpayment')
  expect(payments.filter(({ idpaymentmethod }) => idpaymentmethod === 'pix-qr')).toMatchObject([
    { total_payment: 18.9 },
  ])
  // The abandoned code stays cancelled, and one payment of 18,90 is recorded for the two codes
  // shown.
  expect(await readCharges()).toEqual(['cancelled', 'approved'])
})
