/** A hurried hand at the touch counter: what only the real window can show. */

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import type { DocumentRecord } from '@/type/database'
import { Fingers } from './operator/Fingers'
import { openTerminal, type Terminal } from './terminal'

const RICE = '7891000000304' // 10,00
const SODA = '7891000000106' // 4,50

/**
 * One terminal serves the tests up to the return, in this order, and each goes on with the sale
 * that the one before it left. The three sodas of the first test are the 13,50 that is paid in
 * cash in the fifth.
 */
let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_CATEGORIZED',
    operator: 'sup',
    card: true,
    settings: {
      store: { pixKey: 'caixa@mercadomodelo.com.br' },
      tef: { forcePixKeyPayment: true },
      general: { enableDocumentNote: true },
      saleReturn: { active: true },
      fiscal: { nfeOnSaleReturnMode: 'always' },
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

const readField = () => terminal.page.$eval('input#categorizedSelectionSearch', field => field.value)

/**
 * Comes back once the prompt for the amount stands, so the caller may type or press Enter at once.
 * It does not finish the sale itself: that must have happened before, or the wait for the status
 * fails.
 */
async function chooseMethod(name: string): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click(name)
  await terminal.see('Informe o valor recebido')
}

test('the search field takes a quantity before a scan, forgets at Escape, and drops a double read', async () => {
  await terminal.type('78')
  await terminal.press('Escape')
  expect(await readField()).toBe('')

  await terminal.type('3*')
  // The return character in the middle ends the first code, so both reads come in one burst. The
  // first takes the 3 and the second is dropped, which leaves one line of 3.
  await terminal.scan(`${SODA}\r${SODA}`)
  await terminal.see('Leitura repetida')
  await terminal.reachLines(1)
  const { productList } = await terminal.state('SceneSale')
  expect(productList).toMatchObject([{ quantity: 3, entry_method: 'scanner' }])
})

test('letters typed over the summary of a vertical screen show what they find', async () => {
  const size = terminal.page.viewport()
  await terminal.page.setViewport({ width: 1080, height: 1920 })
  await terminal.click('Resumo da Venda')
  await terminal.type('suco')
  await terminal.page.waitForSelector('.ProductTile')
  // Polled, since a tile may show before all four letters have reached the field.
  await expect.poll(readField).toBe('suco')
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.page.setViewport(size)
})

test('a product scanned into the note is no note', async () => {
  await terminal.click('Observ')
  await terminal.reachStatus('STATUS_WAITING_SALE_NOTE')
  // The keys of a scan go to whatever has the focus. Without this wait the code could miss the
  // note, and the empty textarea below would prove nothing.
  await terminal.page.waitForSelector('textarea:focus')
  await terminal.scan(RICE)
  await terminal.see('leitura(s) não lançada(s)')
  expect(await terminal.page.$eval('textarea', field => field.value)).toBe('')
  await terminal.click('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('a finger can leave the code of a Pix', async () => {
  await terminal.action('FINISH_SALE')
  // Debit is chosen, yet a Pix code follows: the terminal was opened with forcePixKeyPayment and a
  // pixKey.
  await chooseMethod('DÉBITO')
  await terminal.press('Enter')
  await terminal.page.waitForSelector('.PixQrCode')
  await terminal.screenshot('pix-code-with-bar.png')
  await terminal.click('Cancelar ação')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  // No payment may stay behind, as the next test pays the whole 13,50 in cash from this very
  // status, without finishing the sale again.
  expect((await terminal.state('SceneSale')).paymentList).toEqual([])
})

test('the keypad stands again after too much change, and a scan behind the last Enter starts the next sale', async () => {
  await chooseMethod('DINHEIRO')
  // Amounts are typed in cents: 500,00 against 13,50 would give 486,50 in change.
  await terminal.type('50000')
  await terminal.press('Enter')
  await terminal.see(/Troco deve ser menor/i)
  await terminal.click('Ok')
  await terminal.see('Informe o valor recebido')
  await terminal.page.keyboard.press('Escape')
  await chooseMethod('DINHEIRO')

  // The slow answer keeps the finished sale in transmission while the rice is scanned, which is
  // the moment under test.
  await terminal.portal.script({ path: '/fiscal/transmit', times: 1, delayMs: 1000 })
  await terminal.press('Enter')
  await terminal.scan(RICE)
  // A total of 10 means that the rice stands alone in a new sale. Had it joined the old one, the
  // document below would not read 3 x 4,50 = 13,50.
  await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 10)
  expect(await terminal.rows('document')).toMatchObject([{ total_document: 13.5 }])
})

test('a return with NF-e that a power cut interrupts is issued once', async () => {
  // Finishes the sale of rice that the test before left open.
  await terminal.action('FINISH_SALE')
  await chooseMethod('DINHEIRO')
  await terminal.press('Enter')
  await terminal.reachLines(0)

  await terminal.click('Iniciar devolução')
  await terminal.see('Selecione a venda a ser devolvida')
  await terminal.click('Confirmar')
  await terminal.see('Selecione os produtos para devolução')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_CPFCNPJ')
  await terminal.reach('HelperValueGetter', ({ visible }) => visible)
  await terminal.type('31674925034')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_REVIEWING_CUSTOMER')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.action('FINISH_SALE')
  await terminal.see('Deseja finalizar a devolução?')

  const transmissions = async () => (await terminal.portal.calls('/fiscal/transmit')).length
  // Sales are transmitted on the same path, so the return is counted from here on.
  const before = await transmissions()
  await terminal.portal.script({ path: '/fiscal/transmit', times: 1, delayMs: 3000 })
  await terminal.press('Enter')
  // The kill has to fall between the arrival of the request and its answer three seconds later:
  // the portal then knows the return, and the terminal has not heard so.
  await expect.poll(transmissions).toBe(before + 1)
  await terminal.kill()
  await terminal.start()
  await terminal.see('Deseja finalizar a devolução?')
  // A second one would stand over the next sale, and its answer act there.
  expect((await terminal.state('HelperDialog')).dialogs).toHaveLength(1)
  await terminal.press('Enter')
  await terminal.reachLines(0)

  const returns = (await terminal.rows<DocumentRecord>('document')).filter(({ model }) => model === '55')
  // Number 1 in a single local document, together with a single record at the portal, shows that
  // the repeated Enter did not issue the return again under another number.
  expect(returns).toMatchObject([{ operation: 'sale-return', document_number: 1 }])
  const issued = await terminal.portal.records('fiscal')
  expect(issued.filter(({ fiscalmodel }) => String(fiscalmodel) === '55')).toHaveLength(1)
})

test('whoever touches again, while a comanda is slow to be saved, opens no other one', async () => {
  // Hides the shared terminal, which was opened without comandas.
  const terminal = await openTerminal({ settings: { presale: { active: true } } })
  onTestFinished(() => terminal.close())
  const fingers = new Fingers(() => terminal)
  for (const name of ['Iniciar ou carregar pedido', '3', '2', 'Confirmar']) await fingers.touch(name)
  await terminal.hands.typeOn('101 Enter', 150)
  await terminal.reachLines(1)
  await terminal.portal.script({ path: '/presale/*', times: 3, delayMs: 1500 })
  const save = await fingers.find('Salvar dados da comanda')
  // The second touch comes after 800 ms, while the save still waits for an answer that takes 1500
  // ms. The place was looked up beforehand because nothing is searched between the touches.
  await fingers.touchByHeart([save, save], 800)
  await terminal.reachLines(0)
  await terminal.hands.typeOn('107 Enter', 150)
  await terminal.reachLines(1)
  // Product 107 has to land in a plain sale; a comanda selected here would mean that the second
  // touch had opened one.
  expect((await terminal.state('SceneSale')).selectedPreSale).toBeNull()
}, 120_000)
