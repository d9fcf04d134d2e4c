/** The regular: found in the search, registered, buying on account, and paying his bills once. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CashierControlMovementRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const JOANA = '24815360294'
const PAY = '/customer/finance/pay'

/**
 * The tests build on each other: the bills opened in the first are paid in the second, and incomes
 * and calls add up over the file.
 */
let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    settings: {
      general: { allowAnyTimeCustomerSearch: true },
      covenant: { active: true },
      finance: { active: true },
      pricelist: { active: true },
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * An empty text presses Enter alone, which accepts a proposed value or passes over a field.
 */
async function enter(text: string) {
  await terminal.type(text)
  await terminal.press('Enter')
}

/**
 * Waits until the dialog is really gone, so that the next key reaches the sale and not the dialog.
 */
async function closeDialog() {
  await terminal.press('Enter')
  await terminal.reach('HelperDialog', ({ dialogs }) => dialogs.length === 0)
}

/**
 * For tests that end with products in an unpaid sale: the next one expects to start from an empty
 * list.
 */
async function cancelSale() {
  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.reachStatus('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.reachLines(0)
}

/**
 * Starts from a sale that waits for a product and leaves the bills on the screen. Both texts are
 * awaited, so a payment does not begin before the bills have arrived.
 */
async function openBills() {
  await terminal.action('CUSTOMER_BILL_PAYMENT')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT')
  await enter(JOANA)
  await terminal.see('Total em aberto')
  await terminal.see('Débito')
}

/**
 * Needs the bills on the screen. It returns right after confirming, without waiting for a result,
 * because its callers expect different ones: a failure, or a retry with change.
 */
async function payCash(cents: string) {
  await terminal.press('Enter')
  await terminal.see('TOTAL A PAGAR')
  await enter(cents)
  await terminal.see('Confirma o pagamento de')
  await terminal.press('Enter')
}

/**
 * Amounts booked in the cashier for customer payments, in reais: 2000 typed as cents appears as
 * 20. Other movements, and those without a description, are left out.
 */
async function readIncomes() {
  const movements = await terminal.rows<CashierControlMovementRecord>('cashiercontrolmovement')
  return movements.flatMap(({ description, amount }) =>
    description?.startsWith('Recebimento de cliente') ? [amount] : [],
  )
}

test('the statement is read by keys, one period a press', async () => {
  await openBills()
  await terminal.screenshot('customer-bills.png')
  // While the bills are shown, this action opens the statement.
  await terminal.action('REPRINT_SALE')
  await terminal.see('Saldo final')
  await terminal.screenshot('customer-statement.png')
  await terminal.action('MOVE_RIGHT')
  await terminal.reach('SceneSale', sale => sale.customerStatementData.periodDays === 1825)
  // At 1825 days there is no longer period, so this press asks the Portal for nothing: the calls
  // below are 365 and 1825 and no third.
  await terminal.action('MOVE_RIGHT')
  // Escape leads from the statement back to the bills, where the next test begins its payment.
  await terminal.press('Escape')
  await terminal.see('Total em aberto')
  const calls = await terminal.portal.calls('/customer/finance/statement')
  expect(calls.map(({ fields }) => Number(fields.periodDays))).toEqual([365, 1825])
})

test('a payment that a power cut interrupts after the Portal took it is booked at the next start', async () => {
  // The disturbance lasts for one call, so what the terminal asks after its restart is answered
  // normally.
  await terminal.portal.script({ path: PAY, times: 1, lose: true })
  await payCash('2000')
  await terminal.see('Falha na confirmação')
  await terminal.kill()
  await terminal.start()
  await terminal.see('que estava pendente, foi concluído')
  await closeDialog()
  // The income is booked by the restart, and once: a second entry would leave the cashier with 20
  // too much.
  expect(await readIncomes()).toEqual([20])
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await terminal.portal.calls(PAY)).toHaveLength(1)
})

test('a lost answer settles once, and the change is shown', async () => {
  await openBills()
  await terminal.portal.script({ path: PAY, times: 1, lose: true })
  // 150.00 is handed over for 100.00 still open, so the change is 50.00.
  await payCash('15000')
  await terminal.click('Tentar novamente')
  await terminal.see(/Troco\s+R\$\s50,00/)
  await closeDialog()
  // The income is the amount settled, not the 150 received. Sort without a comparator orders
  // numbers as text, which puts 100 before 20.
  expect((await readIncomes()).sort()).toEqual([100, 20])
  expect(await terminal.portal.calls(PAY)).toHaveLength(2)
  const printed = async () => (await terminal.printer.jobs()).flatMap(({ lines }) => lines)
  // Polled because the receipt may reach the printer after the dialog has closed.
  await expect.poll(printed).toContain('Total pago: R$ 100,00')
})

test('a CPF scanned into the registration is taken, and a product empties its field', async () => {
  const readCpf = () => terminal.page.$eval('[name=cpfcnpj]', field => (field as HTMLInputElement).value)
  await terminal.click('Cadastrar cliente')
  await terminal.see('Nome do cliente')
  await terminal.page.click('[name=cpfcnpj]')
  await terminal.scan('52998224725')
  // A complete CPF moves the focus on to the birthday by itself, the sign that the reading was
  // accepted.
  await terminal.page.waitForSelector('[name=birthday]:focus')
  expect(await readCpf()).toBe('529.982.247-25')
  await terminal.page.click('[name=cpfcnpj]')
  // Puts the cursor behind the CPF, so the scanned digits would be added to it. The field must end
  // up empty, not with a mixture of both numbers.
  await terminal.press('End')
  await terminal.scan('7891000000304')
  await terminal.see('leitura(s) não lançada(s)')
  expect(await readCpf()).toBe('')
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('the search shows the answer to the last text, and a customer keeps his prices to himself', async () => {
  await enter('103')
  await terminal.reachLines(1)
  await terminal.action('CONSULT_CUSTOMER')
  await terminal.see('Pesquisa de cliente')
  // Holds back one answer by 1.5 seconds. The text goes from "ped" through "p" to "pad" meanwhile,
  // and the late answer for the old text must not replace the newer list.
  await terminal.portal.script({ path: '/customer/search', times: 1, delayMs: 1500 })
  await terminal.type('ped')
  await terminal.press('Backspace')
  await terminal.press('Backspace')
  await terminal.type('ad')
  await terminal.see('Padaria do Sol Ltda')
  await terminal.screenshot('customer-search.png')
  await terminal.press('Enter')
  await terminal.see('Adicionar cliente à venda')
  await terminal.press('Enter')
  // The product costs 10 and this customer has it for 9; the total changes as soon as he is added.
  await terminal.reach('SceneSale', sale => sale.totalFinal === 9)

  await terminal.action('CONSULT_CUSTOMER')
  await terminal.see('Pesquisa de cliente')
  await terminal.type('ped')
  await terminal.see('Pedro Rocha')
  // A sale that already has a customer refuses another one from the search, and the dialog says
  // so.
  await terminal.press('Enter')
  await terminal.see('Cliente não alterado')
  await closeDialog()
  await terminal.click('Voltar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')

  // A different CPF replaces the customer, so his price must go with him: the total returns from 9
  // to 10. The status is awaited too, because the cancellation needs the sale back at its
  // products.
  await terminal.action('INFORM_CPF')
  await enter('12345678909')
  await terminal.reach('SceneSale', sale => sale.totalFinal === 10 && sale.saleStatus === 'STATUS_WAITING_PRODUCT')
  await cancelSale()
})

test('who buys for R$ 10.000,00 is registered as somebody new, and a failed look-up costs no line', async () => {
  await enter('104')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_PRICE')
  await enter('1000000')
  await terminal.reachLines(1)
  await terminal.action('INFORM_CPF')
  await enter('12345678909')
  await terminal.reach('SceneSale', sale => sale.customerCpfCnpj === '123.456.789-09')
  // His prices are asked for at the same address.
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // The single failure is meant for the look-up made on finishing the sale. Set any earlier, it
  // could be used up by the request for prices.
  await terminal.portal.script({ path: '/customer/search', times: 1, status: 500 })
  await terminal.action('FINISH_SALE')
  await terminal.see('Houve uma falha')
  await terminal.click('Ok')
  // The sale outlived the failure and can be finished again. This time the look-up succeeds, finds
  // nobody with this CPF, and the registration opens.
  await terminal.action('FINISH_SALE')
  await terminal.see('Nome do cliente')

  // Name and phone are typed; the empty text passes over the CPF, which the sale has already
  // filled in.
  for (const text of ['Jose Prado', '11988887777', '']) await enter(text)
  await terminal.press('Enter')
  await enter('')
  await terminal.type('01001000')
  // The postal code fetches the street and moves the focus to the house number. Typing 45 before
  // that, or while the loading veil is up, could lose it.
  await terminal.page.waitForFunction(() => document.activeElement?.getAttribute('name') === 'addressnumber')
  await terminal.reach('HelperLoading', veil => !veil.show)
  await terminal.screenshot('customer-registration.png')
  for (const text of ['45', '', '']) await enter(text)
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  // The first call to this address in the file: the registration opened in an earlier test was
  // left with Escape.
  const [{ fields }] = await terminal.portal.calls('/customer/create-or-update')
  // Without an id the Portal creates a customer; with one, it would be told to change an existing
  // record.
  expect(fields).not.toHaveProperty('idcustomer')
  expect(fields).toMatchObject({
    name: 'Jose Prado',
    phone: '(11) 98888-7777',
    cpfcnpj: '123.456.789-09',
    address: 'Rua das Flores',
    addressnumber: '45',
  })
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await cancelSale()
})

test('who pays on account reads why it does not go on', async () => {
  await enter('103')
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  // Two presses go from the first payment method to the third. The words name the rows passed on
  // the way and are not used otherwise.
  for (const _row of ['crédito', 'convênio']) await terminal.press('ArrowDown')
  // The first customer has R$ 5,00 of credit left for a product of 10,00; the second has no active
  // agreement. The \s also accepts the no-break space that currency formatting may put after R$.
  for (const [code, told] of [
    ['1002', /Saldo insuficiente: R\$\s5,00/],
    ['1004', /Cliente não possui convênio ativo/i],
  ] as const) {
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    // The first Enter takes the method, which is still selected in the second round, and the next
    // one accepts the proposed amount.
    await enter('')
    await enter('')
    await terminal.reachStatus('STATUS_WAITING_COVENANT_CPFCNPJ')
    await enter(code)
    await terminal.see(told)
    await terminal.press('Escape')
  }
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await cancelSale()
})

test('a payer is named by touch alone, and his credit is checked', async () => {
  await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_CATEGORIZED' } })
  await terminal.synchronize()
  for (const text of ['Padaria', 'Croissant de Queijo', 'Finalizar', 'Informar CPF']) await terminal.click(text)
  await terminal.see('CPF ou CNPJ do cliente')
  // The customer is spread into digits, one click each, and then the account is chosen as the
  // payment method.
  for (const text of [...JOANA, 'Confirmar', 'Convênio']) await terminal.click(text)
  await terminal.see('Informe o valor')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ')
  // The terminal offers the CPF already given for the sale as the payer. Declining it shows that
  // another person may pay, whose own credit is then checked.
  await terminal.action('CANCEL')
  await terminal.see('CPF ou CNPJ do cliente')
  for (const text of [...'1002', 'Confirmar']) await terminal.click(text)
  await terminal.see(/Saldo insuficiente: R\$\s5,00/)
  await terminal.click('Voltar')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
})
