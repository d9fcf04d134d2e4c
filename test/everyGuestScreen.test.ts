/** What guests and waiters see can be read and touched on every screen, at every zoom and in every shop's colours. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { lookAtEachScreen } from './operator/lookAtEachScreen'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7896000110015'

/**
 * The tests share one terminal and lean on their order: the coffee scanned in the first is what
 * the third goes to pay for.
 */
let terminal: Terminal
/**
 * Comparing with an empty list, and not just its length, makes a failure print what was found.
 */
const expectClear = async () => expect(await lookAtEachScreen(terminal)).toEqual([])
const sellAs = (saleModel: string) => changeSettings(terminal, { general: { saleModel } })

beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    saleModel: 'SALEMODEL_SELFCHECKOUT',
    settings: {
      general: { removeAppAnimations: true, showProductsCategorized: true },
      balance: {
        active: true,
        selfServiceProductCode: '800',
        codeQuantityStart: null,
        codeQuantityLength: null,
        codeTotalStart: 8,
        codeTotalLength: 5,
      },
      presale: { active: true, term: 'mesa' },
    },
  })
}, 120_000)
// The hook also runs if opening failed, and then there is no terminal to close.
afterAll(() => terminal?.close())

test('a cart at the self-checkout', async () => {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await expectClear()
})

test('a CPF that is refused', async () => {
  await terminal.click('Informar CPF')
  // Eleven digits, but with wrong check digits: 123456789 calls for 09 at the end, not 00.
  await terminal.type('12345678900')
  await terminal.press('Enter')
  await terminal.see('O CPF informado não é válido')
  // The message has to be gone before the screens are looked at, or it would lie over them.
  await terminal.page.waitForSelector('.Toastify__toast', { hidden: true })
  await expectClear()
  // The next test needs 'Finalizar compra' in reach, so the CPF entry is left here.
  await terminal.press('Escape')
  await terminal.press('Escape')
})

test('the ways to pay', async () => {
  await terminal.click('Finalizar compra')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.see('Débito')
  await expectClear()
  // Going back leaves the sale unpaid.
  await terminal.click('Voltar ao carrinho')
})

test('a plate on the scale', async () => {
  await sellAs('SALEMODEL_SELFSERVICESCALE')
  terminal.scale.put(812)
  await terminal.see(/retire seu ticket/i)
  await expectClear()
  // The plate is taken off, so that no weight carries over into the next models.
  terminal.scale.put(0)
})

test('a price', async () => {
  await sellAs('SALEMODEL_PRICECHECKER')
  // A scan sent before the price checker is ready could land on the screen before it.
  await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
  await terminal.scan(COFFEE)
  await terminal.see('Café Torrado')
  await expectClear()
})

test('the menu on the table, and its order', async () => {
  await changeSettings(terminal, { presale: { fixedPresaleIdentificator: '40' } })
  await sellAs('SALEMODEL_CATALOG')
  // The product belongs to the order of table 40, so the touch waits until that order is selected.
  await terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === '40')
  await terminal.click('Água com Gás 500 ml')
  await terminal.see('1 item')
  await expectClear()
  await terminal.click('Meu pedido')
  await terminal.see('Dividir igualmente entre')
  await expectClear()
  await terminal.click('Continuar pedindo')
})

test("the waiter's pad", async () => {
  // The fixed number is cleared first, because the pad shows a list of tables to choose from.
  await changeSettings(terminal, { presale: { fixedPresaleIdentificator: null } })
  await sellAs('SALEMODEL_PRESALECOLLECTOR')
  await terminal.see('Unir mesas')
  await expectClear()
  // The entry is found by its class, as it has no fixed text. The wait for 'Unir mesas' makes sure
  // that the list is there; the word comes from the `term` setting.
  await terminal.page.click('.CollectorEntry .open:enabled')
  await terminal.see('Concluir')
  await expectClear()
  await terminal.press('F2')
  await terminal.see('Voltar aos itens')
  await expectClear()
})
