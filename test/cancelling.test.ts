/** What a customer no longer wants: fewer units, a line, the whole sale with its cards. At the touch counter. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

const RICE = '103' // 10,00
const CAN = '101' // 4,50

let terminal: Terminal
const sale = () => terminal.state('SceneSale')
/**
 * Gives the parsed details of one type of audit, oldest first, so a test can compare them with its
 * steps in order.
 */
const readAudits = async (type: string) =>
  (await terminal.rows<{ actiontype: string; created: string; details: string }>('suspiciousaction'))
    .filter(({ actiontype }) => actiontype === type)
    .sort((one, other) => one.created.localeCompare(other.created))
    .map(({ details }) => JSON.parse(details))

async function enter(code: string): Promise<void> {
  // The lines are counted first, because a sale may already hold some when the code is typed.
  const { productList } = await sale()
  await terminal.type(code)
  await terminal.press('Enter')
  await terminal.reachLines(productList.length + 1)
}

/**
 * Meant for a part of the total: it waits until the open sale holds one payment more.
 */
async function payByCard(cents: string): Promise<void> {
  const { paymentList } = await sale()
  await terminal.click('Crédito')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.see('Informe o valor recebido')
  await terminal.type(cents)
  await terminal.press('Enter')
  await terminal.reach('SceneSale', state => state.paymentList.length === paymentList.length + 1)
}

async function cancelSaleFromPayment(): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('Cancelar venda atual')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_CHOOSING_CANCELLATION_REASON')
}

beforeAll(async () => {
  // The operator may cancel and discount alone. Looking up a price is the one right set to 0, so
  // that a supervisor has to release it.
  const may = {
    can_cancel_item: 1,
    can_cancel_unfinished_document: 1,
    can_cancel_finished_document: 1,
    can_apply_discount_item: 1,
  }
  terminal = await openTerminal({
    // Charges and reverses each card by itself.
    card: 'elgin',
    records: {
      user: [{ reference: 'ana', ...may, can_consult_price: 0 }],
    },
    settings: {
      tef: { cancelPaymentOnCancelSale: true },
      general: {
        showIncraseDecraseButtons: true,
        requireCancelReasonItem: true,
        requireCancelReasonSale: true,
        enableLiveSaleEvents: true,
        showProductPrice: false,
      },
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

// Leaves two units of rice at 14,00 in the sale, which the next test goes on with.
test('a unit that is given back leaves the discount as it was typed', async () => {
  await enter(`3*${RICE}`)
  await terminal.action('PRODUCT_DISCOUNT')
  await terminal.press('Enter')
  await terminal.see('Desconto no produto')
  await terminal.type('600')
  await terminal.press('Enter')
  // Three at 10,00 less 6,00 make 24,00.
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 24)

  await terminal.click('Diminuir')
  // The two units left keep the whole 6,00: 20,00 less 6,00 is 14,00. The removed unit is recorded
  // with its third of the discount, 2,00.
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 14)
  expect(await sale()).toMatchObject({
    productList: [{ quantity: 2, total_discount: 6 }],
    removedProductList: [{ quantity: 1, total_discount: 2, cancelled: true }],
  })
  expect(await readAudits('decrease-product-quantity')).toMatchObject([{ previous_quantity: 3, new_quantity: 2 }])
})

test('a line is cancelled by touch and by key, with the reason that the store wants', async () => {
  await enter(CAN)
  await terminal.click('Cancelar')
  await terminal.click('Sim, cancelar')
  // Going back from the reasons cancels nothing, so the total stays at 14,00 plus 4,50.
  await terminal.click('Voltar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect((await sale()).totalFinal).toBe(18.5)
  await terminal.click('Cancelar')
  await terminal.click('Sim, cancelar')
  await terminal.click('Desistência do cliente')
  // The rice has gone with its 14,00, and the can at 4,50 remains.
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 4.5)

  await terminal.action('CANCEL_PRODUCT')
  await terminal.press('ArrowDown')
  await terminal.press('Enter')
  await terminal.see('Confirma o cancelamento do produto?')
  await terminal.press('Enter')
  await terminal.see('Outro motivo')
  await terminal.type('6')
  await terminal.see('Descreva o motivo')
  // Two letters are not enough as a reason. The text stays in the field after the refusal, so the
  // next typing completes it to "ok amassada".
  await terminal.type('ok')
  await terminal.press('Enter')
  await terminal.see('Descreva o motivo do cancelamento.')
  await terminal.type(' amassada')
  await terminal.press('Enter')
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 0)
  expect(await readAudits('cancel-product')).toMatchObject([
    { product: { product_name: 'ARROZ 5KG' }, cancel_reason_code: 'customer-giveup' },
    { product: { product_name: 'REFRIGERANTE LATA' }, cancel_reason: 'ok amassada' },
  ])
})

test('a supervisor releases one look at a price', async () => {
  const seeRequest = async (text: string) => {
    await terminal.see(text)
    // Keys typed before the prompt has the focus would go elsewhere, so the text alone is not
    // enough to wait for.
    await terminal.page.waitForFunction(() => document.activeElement?.matches('.PermissionPrompt input'))
  }
  await terminal.click('Consultar preço')
  await seeRequest('Consulta de preço')
  await terminal.type('sup:9999')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
  await terminal.type('queijo')
  await terminal.press('Enter')
  await terminal.see('39,90')

  // The first letter of another search asks for permission again, since the release held for one
  // look.
  await terminal.type('s')
  await seeRequest('Nova consulta de preço')
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // The price that was released must leave the screen, too, when the second request is given up.
  expect(await terminal.text()).not.toContain('39,90')
})

test('a cancelled sale gives back both cards, and the one that was refused at the next try', async () => {
  await enter(RICE)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  // 3,00 and 2,00 leave 5,00 of the rice unpaid, so the sale is still open and can be cancelled.
  await payByCard('300')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await payByCard('200')
  // Two answers are lined up, one for each card: the first reversal succeeds, the second is
  // refused.
  terminal.card.next({ operation: 'reverse' })
  terminal.card.next({ operation: 'reverse', message: 'Estorno recusado pela rede.' })

  await cancelSaleFromPayment()
  await terminal.click('Desistência do cliente')
  await terminal.see(/Estorno recusado pela rede/i)
  await terminal.click('Ok')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // The 3,00 are given back and the refused 2,00 are still charged, so the sale may not vanish
  // yet.
  expect(terminal.card.charged()).toBe(2)

  await terminal.action('FINISH_SALE')
  await cancelSaleFromPayment()
  await terminal.click('Desistência do cliente')
  await terminal.reachLines(0)
  expect(terminal.card.charged()).toBe(0)
  // Two at the first try and one at the second: the card that was already given back is not
  // reversed again.
  expect(terminal.card.operations().filter(({ operation }) => operation === 'reverse')).toHaveLength(3)
  expect(await readAudits('cancel-unfinished-sale')).toMatchObject([
    { tefReversal: 'done', cancel_reason: 'Desistência do cliente' },
  ])
  const heard = async () => (await terminal.portal.records('saleliveevent')).map(event => event.event_type)
  await expect.poll(heard).toContain('sale_cancelled')
  // The first try did not cancel the sale, so the two tries together report a single cancellation.
  expect((await heard()).filter(type => type === 'sale_cancelled')).toHaveLength(1)
})

// In both cases the terminal dies without an answer. The outcome is known to the card side alone,
// and the start has to cope with either.
test.for([
  { outcome: 'done', refusal: {} },
  { outcome: 'refused', refusal: { message: 'Sem resposta da rede' } },
])(
  'a power cut hides that a reversal was $outcome: the cancelled sale is settled after the start',
  async ({ outcome, refusal }) => {
    await enter(RICE)
    await terminal.action('FINISH_SALE')
    await terminal.click('Crédito')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.press('Enter')
    await terminal.reachLines(0)
    await terminal.click('Cancelar venda anterior')
    await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length === 1)
    await terminal.press('Enter')
    await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
    const countRequests = () => terminal.card.calls().filter(request => request.includes('CNC')).length
    const before = countRequests()
    // The four seconds leave time to cut the power after the request has gone out and before its
    // answer.
    terminal.card.next({ operation: 'reverse', delayMs: 4000, ...refusal })
    await terminal.press('Enter')
    // The kill must wait for the request, or no reversal would be under way.
    await expect.poll(countRequests).toBe(before + 1)
    await terminal.kill()

    await terminal.start()
    await terminal.see('Estorno do cartão não concluído')
    // The card side went on without the terminal: the 10,00 are given back, or still charged after
    // a refusal.
    await expect.poll(() => terminal.card.charged()).toBe(outcome === 'done' ? 0 : 10)
    await terminal.press('Enter')
    // Enter tries the reversal again. If it had succeeded before, the card side denies the second
    // one and the operator states that the card is settled.
    if (outcome === 'done') {
      await terminal.see('Transação negada')
      await terminal.click('Cartão já estornado')
    } else await terminal.see('Cartão estornado com sucesso!')
    expect((await terminal.rows('document')).filter(({ status }) => status === 'active')).toEqual([])
    expect(terminal.card.charged()).toBe(0)
  },
)
