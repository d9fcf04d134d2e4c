/** No key within reach: every field is written on the on-screen keyboard, and whatever leads on or back stays free. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { Fingers } from './operator/Fingers'
import { openTerminal, type Terminal } from './terminal'

const PATIENCE = { timeout: 20_000 }
const COUNTER = { width: 1024, height: 768 }
const TOTEM = { width: 1080, height: 1920 }
const PAD = { width: 412, height: 915 }

let terminal: Terminal
/**
 * Handed over as a function because `terminal` is assigned only in `beforeAll`, after this line
 * has run.
 */
const fingers = new Fingers(() => terminal)
/**
 * One touch ends before the next begins. A number spread into the arguments, such as
 * ...'24815360294', arrives as single digits, so each is touched as a key of its own.
 */
const touch = async (...texts: string[]) => {
  for (const text of texts) await fingers.touch(text)
}
/** Once the keyboard or a notice has come or gone. */
const expectAllFree = () => expect.poll(() => fingers.readCovered(), PATIENCE).toEqual([])
/**
 * Reads whatever holds the focus, so a field must have it. A check after typing also shows that
 * the keys of the on-screen keyboard did not take the focus away.
 */
const readField = () => terminal.evaluate(() => (document.activeElement as HTMLInputElement).value)

/**
 * Without a viewport the counter's size comes back, so a test that follows the pad or the totem
 * does not inherit their screen.
 */
async function sellAs(saleModel: string, viewport = COUNTER) {
  await changeSettings(terminal, { general: { saleModel } })
  await terminal.page.setViewport(viewport)
}

// All tests share this terminal and run in order: settings, sale model, viewport and open sale
// pass from one to the next. A test that changes what later ones rely on has to put it back or
// leave the terminal at the scene where the next begins.
beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    settings: {
      general: {
        activeVirtualKeyboard: true,
        askForProductNote: true,
        askCustomerNameOnStartSale: true,
        showProductsCategorized: true,
      },
      presale: { active: true },
      printer: { model: 'screen' },
    },
  })
  await terminal.page.setViewport(COUNTER)
}, 120_000)
// If `beforeAll` fails, `terminal` is still undefined here, whatever its type says.
afterAll(() => terminal?.close())

test('who touches the check of the CPF twice stores no wrong name for the customer', async () => {
  await touch('NF-e', ...'24815360294')
  const check = await fingers.find('Confirmar')
  // The place is looked up once and used twice, so the second touch lands where the button stood
  // even if the form has replaced it by then. A letter touched that way would show up in the name.
  await fingers.touchByHeart([check, check], 110)
  await terminal.see('Confirme os dados do cliente')
  await terminal.page.waitForSelector('[data-skbtn]')
  expect(await readField()).toBe('Joana Alves')
  // The same letter twice is meant.
  await fingers.type('aa')
  expect(await readField()).toBe('Joana Alvesaa')
  // Drops the half-entered customer without touching through the form. The wait for the status
  // matters because the next test begins at once with a touch on the sale scene.
  await terminal.evaluate(() => (window as unknown as { resetSaleState: () => Promise<void> }).resetSaleState())
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test("while a notice lies on the on-screen keyboard, no letter of the customer's name is lost", async () => {
  await touch('NF-e', ...'24815360294', 'Confirmar')
  await terminal.see('Confirme os dados do cliente')
  await terminal.page.waitForSelector('[data-skbtn]')
  // A product scanned into the name is taken out again, and told.
  await terminal.scan('7891000000106')
  await terminal.see('não lançada(s) na venda')
  // Proves the setup before the typing: without a notice that really lies on the "b" key, the test
  // would pass and show nothing.
  const isCovered = await terminal.evaluate(() => {
    const [notice, key] = ['.Toastify__toast', '[data-skbtn="b"]'].map(selector =>
      (document.querySelector(selector) as Element).getBoundingClientRect(),
    ) as [DOMRect, DOMRect]
    // Sideways the notice must reach past both edges of the key, while in height an overlap is
    // enough.
    return notice.top < key.bottom && notice.bottom > key.top && notice.left < key.left && notice.right > key.right
  })
  expect(isCovered).toBe(true)
  // The text begins with the covered letter, so a touch caught by the notice would leave "om
  // vinho".
  await fingers.type('bom vinho')
  expect(await readField()).toBe('bom vinho')
  await terminal.evaluate(() => (window as unknown as { resetSaleState: () => Promise<void> }).resetSaleState())
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('a product is found, noted and sold to a customer', async () => {
  await fingers.touchElement('#categorizedSelectionSearch')
  await fingers.type('carv')
  await terminal.see('Carvão 3 kg')
  // The product has been found while the keyboard is up. It must not lie beneath it, or the next
  // touch would hit a key instead.
  await expectAllFree()
  await touch('Carvão 3 kg')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE')
  await fingers.type('com nota')
  await expectAllFree()
  await touch('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  await fingers.type('ana')
  await expectAllFree()
  await touch('Confirmar')
  await terminal.see(/Cliente\s+ana/)
  await terminal.see('com nota')
  await expectAllFree()
})

test('telephone, CPF and e-mail are stored as they were typed, and a date keeps its picker', async () => {
  await touch('NF-e')
  await touch(...'24815360294', 'Confirmar')
  await terminal.see('Confirme os dados do cliente')
  const rewrite = async (name: string, text: string) => {
    await fingers.touchElement(`.modal [name=${name}]`)
    // With the whole text selected, a single backspace empties the field. The check for an empty
    // value then makes sure that nothing old mixes with the new text.
    await terminal.page.$eval(`.modal [name=${name}]`, field => (field as HTMLInputElement).select())
    await fingers.touchElement('[data-skbtn="{bksp}"]')
    expect(await readField()).toBe('')
    await fingers.type(text)
    await expectAllFree()
    return readField()
  }
  // Only digits are typed and the field adds the punctuation: 11977776665 reads (11) 97777-6665,
  // and the CPF gets its dots and dash in the same way. The e-mail stays exactly as typed.
  expect(await rewrite('phone', '11977776665')).toBe('(11) 97777-6665')
  expect(await rewrite('cpfcnpj', '12345678909')).toBe('123.456.789-09')
  expect(await rewrite('email', 'a@b.com')).toBe('a@b.com')
  await fingers.touchElement('.modal [name=birthday]')
  // The date is chosen in the picker, so the on-screen keyboard has to leave when this field is
  // touched.
  await terminal.reach('HelperKeyboard', ({ visible }) => !visible)
  await terminal.press('Escape') // the picker
  await touch('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('behind the CEP the house number is typed', async () => {
  await changeSettings(terminal, { covenant: { active: true } })
  // The late answer leaves a gap between the last digit of the CEP and the arrival of the address,
  // which the poll below waits out before typing goes on.
  await terminal.portal.script({ path: '/cep', delayMs: 300 })
  await touch('Cadastrar cliente')
  await fingers.touchElement('.modal [name=cep]')
  await fingers.type('01310100')
  await expect
    .poll(() => terminal.page.$eval('[name=address]', field => (field as HTMLInputElement).value))
    .toBe('Avenida Paulista')
  await fingers.type('135')
  // Exactly 135 means that the focus has moved on: in the CEP field these digits would stand
  // behind the ones typed before.
  expect(await readField()).toBe('135')
  await touch('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('a bill is paid out of the drawer', async () => {
  // "R$ 0,00" is the amount as it stands before typing; touching that text reaches the amount, and
  // the three digits then fill it.
  await touch('Movimentar caixa', 'Saída', 'Pagamentos de contas', 'Dinheiro', 'R$ 0,00', '5', '0', '0', 'Confirmar')
  await fingers.type('gelo')
  await terminal.see('Confirmar pagamento')
  await expectAllFree()
  await touch('Confirmar pagamento')
  // The printer model is "screen", so the slip is shown on the terminal and its text can be read
  // there.
  await terminal.see(/Descricao:\s+gelo/)
  await touch('Confirmar ação')
})

test('comandas are found at the counter', async () => {
  // The product sold with a note in an earlier test still stands in the sale. Waiting for zero
  // lines lets the cancelling finish before the orders are opened.
  await touch('Cancelar venda atual', 'Confirmar')
  await terminal.reachLines(0)
  await touch('Gerenciar pedidos')
  await terminal.reachStatus('STATUS_MANAGING_PRESALE')
  // The list alone must not bring up the keyboard; it may come only when the search field is
  // touched.
  expect((await terminal.state('HelperKeyboard')).visible).toBe(false)
  await fingers.touchElement('.PreSaleListPanel input')
  await fingers.type('12')
  // The number is enough: 12 selects the comanda without a touch on any confirmation.
  await terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === '12')
  await expectAllFree()
  await touch('Voltar para vendas')
})

test('the day when an order is fetched is picked at the first touch', async () => {
  await changeSettings(terminal, { customerOrder: { active: true } })
  await touch('Encomendas', 'Nova')
  await fingers.type('ana')
  await fingers.hold('.modal [type=date]', 80)
  // `:open` matches a date field only while its picker is showing, so one touch must have been
  // enough, although the keyboard was in use for the name just before.
  await terminal.page.waitForSelector('.modal [type=date]:open')
  await terminal.press('Escape') // the picker
  await touch('Voltar')
  await terminal.see('Encomendas abertas')
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('empty bottles are received by their code, and handed back by the number of their receipt', async () => {
  await changeSettings(terminal, { general: { activeReturnableControl: true } })
  await touch('Voltar ao menu', 'Confirmar', 'Rotinas')
  const codes = await terminal.rows<{ idproduct: string; code: string }>('productcode')
  // The code is looked up by product in the terminal's own table, so the test does not depend on
  // how the demo store numbers its bottles.
  await fingers.type(codes.find(({ idproduct }) => idproduct === 'vasilhame-600')?.code ?? '')
  await touch('Enter')
  await terminal.reach('SceneRoutineReturnable', ({ product }) => product !== null)
  await fingers.type('6')
  await touch('Incluir produto', 'Confirmar recebimento dos produtos')
  // The number on this receipt is the key to the return: 1002 is typed again below, and the
  // Portal's record carries it as `sequential`.
  await terminal.see('(1002)')
  await touch('Ok', 'Devolução')
  await fingers.type('1002')
  await touch('Enter', 'Devolver produtos restantes', 'Ok', 'Voltar', 'Iniciar venda')
  // Asked of the Portal, not of the terminal: the 6 bottles received must have arrived there as 6
  // returned. Other fields of the record do not matter.
  expect(await terminal.portal.records('returnablecontrol')).toContainEqual(
    expect.objectContaining({ sequential: 1002, quantity: 6, returned: 6 }),
  )
})

test('a counter that sells on comandas only finds its menu free, and counts its drawer by touch', async () => {
  await changeSettings(terminal, { presale: { keepOnlyPreSaleWorking: true } })
  await terminal.see('Informe a comanda')
  await touch('Voltar ao menu', 'Confirmar', 'Fechar caixa')
  await fingers.touchElement('textarea')
  await fingers.type('ok')
  await touch('Dinheiro', '5', '0', '0', 'Confirmar')
  // The touched digits 5, 0, 0 are stored as 5, not 500: the last two count as cents.
  expect((await terminal.state('SceneCashierOpenClose')).paymentMethodList[0]?.value).toBe(5)
  // Put back before the sale starts again, because the tests that follow share these settings.
  await changeSettings(terminal, { presale: { keepOnlyPreSaleWorking: false } })
  await touch('Voltar', 'Iniciar venda')
})

test('the waiter looks for a comanda by its number alone, and its products by name', async () => {
  await sellAs('SALEMODEL_PRESALECOLLECTOR', PAD)
  await terminal.see('Comandas')
  expect((await terminal.state('HelperKeyboard')).visible).toBe(false)
  await fingers.touchElement('.PreSaleCollectorList input')
  await fingers.type('a7')
  // The letter is dropped and the digit kept: "a7" leaves "7".
  expect(await readField()).toBe('7')
  await expectAllFree()
  await fingers.touchElement('.CollectorEntry .open')
  await fingers.touchElement('#categorizedSelectionSearch')
  await fingers.type('a')
  await terminal.see('Abacaxi Pérola')
  await expectAllFree()
  // Taken before the keyboard closes. A product stands behind the closing key, and the touch that
  // closes the keyboard must not add it, so the length has to be the same afterwards.
  const { productList } = await terminal.state('SceneSale')
  await fingers.hold('[data-skbtn="{close}"]', 80)
  await terminal.reach('HelperKeyboard', ({ visible }) => !visible)
  // Behind the key stood a product.
  await touch('Produtos da comanda')
  await terminal.see('Voltar aos itens')
  expect((await terminal.state('SceneSale')).productList).toHaveLength(productList.length)
  await touch('Voltar aos itens', 'Lista de comandas')
})

test('who touches a product twice does not answer the question behind it unseen', async () => {
  // Goes on from the list of comandas where the previous test ended, still in the waiter's sale
  // model and on the small screen.
  await fingers.touchElement('.CollectorEntry .open')
  await fingers.touchElement('#categorizedSelectionSearch')
  await fingers.type('a')
  await terminal.see('Abacaxi Pérola')
  // Behind the key stands a product, and the question for its note brings the key back.
  const enter = await fingers.locate('[data-skbtn="{enter}"]')
  await fingers.hold('[data-skbtn="{close}"]', 80)
  await terminal.reach('HelperKeyboard', ({ visible }) => !visible)
  // Both touches go to the place that the enter key had before the keyboard closed. The first hits
  // the product behind it; the second comes when the key may be back, and would confirm an empty
  // note. The status must therefore still be waiting for the note.
  await fingers.touchByHeart([enter, enter], 110)
  await terminal.page.waitForSelector('[data-skbtn="{enter}"]')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_NOTE')
  await touch('Cancelar')
})

test('a guest finds a product on an upright screen and has the receipt sent', async () => {
  // Switches off the questions for a note and a name that earlier tests needed; here they would
  // come between the product and the payment.
  await changeSettings(terminal, { general: { askForProductNote: false, askCustomerNameOnStartSale: false } })
  await sellAs('SALEMODEL_SELFCHECKOUT', TOTEM)
  await touch('Toque na tela', 'Incluir produto')
  await fingers.touchElement('#categorizedSelectionSearch')
  await fingers.type('carv')
  await terminal.see('Carvão 3 kg')
  await expectAllFree()
  await touch('Carvão 3 kg')
  await terminal.reachLines(1)
  await touch('Finalizar compra', 'Débito')
  await terminal.see('Venda finalizada com sucesso')
  await expectAllFree()
  await touch('Enviar por e-mail')
  await fingers.type('ana')
  await fingers.touchElement('[data-skbtn="@gmail.com"]')
  await expectAllFree()
  await touch('Confirmar')
  await terminal.see('Email enviado com sucesso')
  await expectAllFree()
  await touch('Finalizar')
})

/** The staff's way in, on a terminal that only guests use. */
async function openStaffMenu(wayOut: string) {
  // The prompt must be open already, by the menu button or by holding the logo. `wayOut` is the
  // text touched in the staff's menu to leave it again.
  await fingers.touchElement('.PermissionPrompt input')
  await fingers.type('sup')
  await fingers.touchElement('.PermissionPrompt input[type=password]')
  await fingers.type('9999')
  await expectAllFree()
  await touch('Confirmar')
  await terminal.see('Menu administrativo')
  await expectAllFree()
  await touch(wayOut)
}

test('a guest at the price checker touches what was found', async () => {
  await sellAs('SALEMODEL_PRICECHECKER')
  await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
  // These letters come from the hardware keyboard; touching begins with the product in the list.
  await terminal.type('refri')
  await terminal.see('Refrigerante Cola 2 L')
  await touch('Refrigerante Cola 2 L')
  await terminal.see('R$ 9,49')
  await touch('Menu')
  await openStaffMenu('Busca preço')
})

test('guests order at their table, and the waiter gets in at its sign', async () => {
  await changeSettings(terminal, { presale: { fixedPresaleIdentificator: '40' } })
  await sellAs('SALEMODEL_CATALOG')
  // The fixed comanda is selected by the program itself, and the order must wait for it so that
  // the product lands on number 40.
  await terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === '40')
  await touch('Água com Gás 500 ml')
  await terminal.see('1 item')
  await touch('Meu pedido', 'Mais pessoas')
  await expectAllFree()
  await touch('Continuar pedindo')
  // The logo has to be held, far longer than the short presses elsewhere, before the staff's
  // prompt comes up.
  await fingers.hold('.CatalogLayout .logo', 1800)
  await openStaffMenu('Voltar para vendas')
  // Unties the terminal from comanda 40 before the next tests switch to other sale models.
  await changeSettings(terminal, { presale: { fixedPresaleIdentificator: null } })
})

test("at the buffet's scale the staff gets in, and finds sales to cancel at the self-checkout", async () => {
  await sellAs('SALEMODEL_SELFSERVICESCALE')
  await terminal.see(/balança indisponível/i)
  await openMenuAtCog()
  await touch('Balança self-service')
  await sellAs('SALEMODEL_SELFCHECKOUT')
  await terminal.see(/toque na tela/i)
  await openMenuAtCog()
  await touch('Cancelar venda')
  await terminal.see('Buscar...')
  await expectAllFree()
  await touch('Voltar')
})

async function openMenuAtCog() {
  // Here a password alone is asked for, where `openStaffMenu` also fills in a user. The menu is
  // left open, so each caller touches its own way out.
  await touch('Acesso administrativo')
  await fingers.touchElement('[name=SelfCheckoutBackHomePassword]')
  await fingers.type('9999')
  await expectAllFree()
  await touch('Confirmar')
  await terminal.see('Menu administrativo')
  await expectAllFree()
}

test('at the keyboard counter a product is found and paid', async () => {
  await sellAs('SALEMODEL_TRADITIONAL')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.type('refri')
  await terminal.see('Refrigerante Cola 2 L')
  await touch('Refrigerante Cola 2 L')
  await terminal.reachLines(1)
  await touch('Finalizar', 'Dinheiro')
  // The journey ends at the payment with the sale unfinished, which disturbs nothing because no
  // test follows.
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await expectAllFree()
})
