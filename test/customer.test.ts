/** Who buys: his CPF or CNPJ on the coupon, typed by the cashier or by himself, and the NF-e that he may ask for. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7896000110015'
const COMPANY = '45997418000153'

/**
 * One terminal serves the whole file. Each test must leave an empty sale behind, since goToPayment
 * counts on its coffee being the first line.
 */
let terminal: Terminal

beforeAll(async () => {
  // The settings open the paths tested below: the PinPad may ask for the CPF, and a CNPJ brings up
  // the choice between coupon and NF-e.
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    card: true,
    settings: { tef: { collectCpfOnPinPad: true }, fiscal: { nfeForCnpjMode: 'ask' } },
  })
}, 180_000)
afterAll(() => terminal?.close())

async function goToPayment(): Promise<void> {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
}

/** The last sale, with its coupon: here, on paper and at the Portal it has the same customer. */
async function readLastSale() {
  // The printer must have been cleared before the payment was confirmed, or jobs of an earlier
  // sale would be taken for this one.
  const jobs = await terminal.printer.jobs(2) // the drawer opens first
  // The calls pile up over the file, so the last one belongs to the sale just paid. Its iddocument
  // finds the local record, whatever the order of the rows.
  const [call] = (await terminal.portal.calls('/fiscal/transmit')).slice(-1)
  const sent = call?.fields.document as DocumentRecord
  const documents = await terminal.rows<DocumentRecord>('document')
  const document = documents.find(({ iddocument }) => iddocument === sent.iddocument)
  expect(document?.customer_cpf_cnpj).toBe(sent.customer_cpf_cnpj)
  // The lines are trimmed because toContain compares whole entries of the list, and the printed
  // ones may be padded.
  const coupon = jobs.flatMap(({ lines }) => lines.map(line => line.trim()))
  expect(coupon).toContain(`CPF/CNPJ do consumidor: ${sent.customer_cpf_cnpj}`)
  return { model: document?.model, customer: sent.customer_cpf_cnpj, coupon }
}

/**
 * Starts at the choice of the payment method. No amount is typed, so the second Enter accepts the
 * one proposed and there is no change dialog to close before the next sale.
 */
async function payCash() {
  terminal.printer.clear()
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  return readLastSale()
}

test('the cashier types the CPF at the payment; a wrong one is refused', async () => {
  await goToPayment()
  await terminal.action('INFORM_CPF')
  await terminal.see('INFORME O CPF OU CNPJ')
  // Wrong in its last digit: the first nine digits of this number require the check digits 94, not
  // 95. The first Enter after the refusal returns to the input, where the number is typed afresh.
  await terminal.type('24815360295')
  await terminal.press('Enter')
  await terminal.see('O CPF INFORMADO NÃO É VÁLIDO')
  await terminal.press('Enter')
  await terminal.type('24815360294')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  // Model 65 is the NFC-e, 55 the NF-e. The number was typed as bare digits and is kept with its
  // punctuation.
  expect(await payCash()).toMatchObject({ model: '65', customer: '248.153.602-94' })
})

test('the customer types it on the PinPad', async () => {
  await goToPayment()
  await terminal.action('INFORM_CPF')
  // The PinPad gets the digits after it has asked for them; before that there is no question to
  // answer.
  await expect.poll(() => terminal.card.pinPad.asked()).toBe('cpf')
  terminal.card.pinPad.type('52998224725')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  expect(await payCash()).toMatchObject({ model: '65', customer: '529.982.247-25' })
})

test('a company chooses between coupon and NF-e', async () => {
  await goToPayment()
  await terminal.action('INFORM_CPF')
  await terminal.type(COMPANY)
  await terminal.press('Enter')
  await terminal.see('Como emitir a nota desta venda?')
  // A CNPJ does not force an NF-e: the sale stays model 65 and carries the number of the company.
  await terminal.click('NFC-e (cupom)')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  expect(await payCash()).toMatchObject({ model: '65', customer: '45.997.418/0001-53' })
})

test('a registered customer asks for an NF-e and gets it', async () => {
  // Here the NF-e is requested before there is a product. The request and its customer have to
  // last through the sale that follows, until the document is issued as model 55.
  await terminal.action('REQUEST_NFE')
  await terminal.type('24815360294')
  await terminal.press('Enter')
  await terminal.see('Nome do cliente')
  await terminal.click('Confirmar')
  await goToPayment()
  const { model, coupon } = await payCash()
  expect([model, coupon]).toEqual(['55', expect.arrayContaining(['NOTA FISCAL ELETRONICA', 'Nome: Joana Alves'])])
})

test('the touch screen does the same without a key', async () => {
  // The terminal learns of the new model by synchronizing and keeps it for the rest of the file;
  // the next test relies on the touch buttons.
  await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_CATEGORIZED' } })
  await terminal.synchronize()
  // Clicks one after the other. A number spread into its digits becomes one click for each digit,
  // in order.
  const touch = async (...texts: string[]) => {
    for (const text of texts) await terminal.click(text)
  }
  await touch('Padaria', 'Croissant de Queijo', 'Finalizar', 'Informar CPF')
  // Both ways are open at once: while the PinPad waits for the customer, the cashier can still
  // enter the number on the screen.
  await terminal.see('cliente pode digitar no PinPad')
  await touch(...'24815360294', 'Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await touch('Dinheiro')
  await terminal.see('Informe o valor recebido')
  // Cleared directly before the confirmation that starts the printing, as readLastSale expects.
  terminal.printer.clear()
  await touch('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await readLastSale()).toMatchObject({ model: '65', customer: '248.153.602-94' })
})

test('whoever is registered in the middle of a sale is on its coupon, also from R$ 10.000,00 on', async () => {
  await terminal.portal.settings({ covenant: { active: true } })
  await terminal.synchronize()
  const enter = async (text: string) => {
    await terminal.type(text)
    await terminal.press('Enter')
  }
  // Product 104 has no fixed price and asks for one. The digits are cents, so 1000000 is exactly
  // R$ 10.000,00, the amount named in the title.
  await enter('104')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_PRICE')
  await enter('1000000')
  await terminal.reachLines(1)
  await terminal.click('Cadastrar cliente')
  await terminal.see('Nome do cliente')
  // The empty text is just an Enter: it leaves the field after the name blank and moves on to the
  // CPF.
  for (const text of ['Carlos Lima', '']) await enter(text)
  await terminal.type('52998224725')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // Scanned after the registration to show that the sale goes on with its first line and its
  // customer, for a total of 10,018.90.
  await terminal.scan(COFFEE)
  await terminal.reachLines(2)
  await terminal.click('Finalizar')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('Dinheiro')
  await terminal.see('Informe o valor recebido')
  terminal.printer.clear()
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  const { customer, coupon } = await readLastSale()
  expect([customer, coupon]).toEqual(['529.982.247-25', expect.arrayContaining(['Nome: Carlos Lima'])])
})
