import { afterAll, beforeAll, expect, test } from 'vitest'
import { startScale } from '../standins/scale'
import { changeSettings } from './operator/changeSettings'
import { Fingers } from './operator/Fingers'
import { typeAtOnce } from './operator/keys'
import { openTerminal, type Terminal } from './terminal'

/**
 * For expect.poll, which otherwise gives up after one second.
 */
const PATIENCE = { timeout: 20_000 }
/**
 * The expectations below rest on these figures: a can costs 4,50 and weighs 350 g, the rice costs
 * 10,00 and weighs 5000 g.
 */
const [CAN, RICE, COFFEE] = ['7891000000106', '7891000000304', '7896000110015']
const WELCOME = /toque na tela para iniciar/i
/**
 * Started while the module loads, because the settings in beforeAll already need its path.
 */
const bags = startScale()
let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_SELFCHECKOUT',
    settings: {
      general: { showProductsCategorized: true },
      printer: { askBeforePrinting: true },
      covenant: { active: true },
      securityBalance: { active: true, port: bags.path, checkIntervalSeconds: 0.2 },
    },
    records: { paymentmethod: [{ reference: 'credito', installments: 6 }] },
  })
})
// The terminal is closed before the scale it is connected to. It may be undefined here if it
// failed to open.
afterAll(async () => {
  await terminal?.close()
  bags.close()
})

/**
 * Answers the records of one type from the whole run, earlier tests included. The details are
 * stored as JSON text and parsed after the filter, so rows of other types need not hold JSON.
 */
async function readAudit(type: string) {
  const rows = await terminal.rows<{ actiontype: string; details: string }>('suspiciousaction')
  return rows.filter(({ actiontype }) => actiontype === type).map(({ details }) => JSON.parse(details))
}

/**
 * Waits for the focus before typing, as the keys would otherwise go elsewhere, and returns once
 * the prompt is gone, so that later keys cannot land in it.
 */
async function authorize(login: string, password: string) {
  await terminal.page.waitForSelector('.PermissionPrompt input:focus')
  await terminal.type(login)
  await terminal.press('Tab')
  await terminal.type(password)
  await terminal.press('Enter')
  await terminal.reach('HelperAskPermission', ({ visible }) => !visible)
}

/**
 * Works with an empty cart as well as a full one. The supervisor has to confirm, and the next
 * guest's welcome marks the end.
 */
async function cancelPurchase() {
  await terminal.click('Cancelar compra')
  await terminal.click('Confirmar')
  await authorize('sup', '9999')
  await terminal.see(WELCOME)
}

test('a guest buys in installments; unanswered, the print question gives way to the next guest', async () => {
  await terminal.see(WELCOME)
  await terminal.screenshot('guest-welcome.png')
  await terminal.click('Toque na tela')
  await terminal.see('Seu carrinho ainda está vazio')
  await terminal.screenshot('guest-empty.png')
  // Two scans of the same can without a pause. The second is refused: there is one line, and the
  // first "Aumentar" brings the total to 9,00, which is two cans and not three.
  await typeAtOnce(terminal.page, `${CAN}\r${CAN}\r`)
  await terminal.see('Leitura repetida')
  await terminal.reachLines(1)
  await terminal.click('Aumentar')
  await terminal.see('9,00')
  await terminal.click('Aumentar')
  await terminal.see('13,50')

  await terminal.click('Finalizar compra')
  await terminal.see(/Débito\s+Crédito\s+Pix\s+Convênio/)
  expect(await terminal.text()).not.toContain('Dinheiro')
  await terminal.screenshot('guest-payment.png')
  const viewport = terminal.page.viewport()
  await terminal.page.setViewport({ width: 1000, height: 768 })
  // The height that is cut off and would need scrolling. 0 means that the payment choices fit into
  // the smaller window.
  const readHidden = () => terminal.page.$eval('.GuestChoices', choices => choices.scrollHeight - choices.clientHeight)
  await expect.poll(readHidden, PATIENCE).toBe(0)
  await terminal.page.setViewport(viewport)
  await terminal.click('Crédito')
  await terminal.click('Parcelado')
  await authorize('caio', '5555')
  // The payment method allows 6 installments, so the choices run from 2x to 6x.
  await terminal.see(/2x\s+3x\s+4x\s+5x\s+6x/)
  await terminal.screenshot('guest-installments.png')
  await terminal.click('3x')
  await terminal.see('Deseja efetuar a impressão')
  expect(await terminal.rows('documentpayment')).toMatchObject([{ total_received: 13.5, installments: 3 }])
  expect(await readAudit('selfcheckout-installment-permission')).toMatchObject([
    { paymentmethod_name: 'Crédito', value: 13.5, iduserpermission: 'caio' },
  ])
  // Nobody answers the print question. The longer wait gives it time to run out by itself.
  await terminal.see(WELCOME, 40_000)
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
})

test('a scan answers no dialog, and two touches on Pix pay its full price once', async () => {
  await terminal.scan(RICE)
  await terminal.reachLines(1)
  await terminal.click('Cancelar compra')
  await terminal.see('Deseja cancelar')
  // The coffee is scanned while the question is open. It must neither answer the question nor
  // enter the cart: the payment of 10 below is the rice alone.
  await terminal.scan(COFFEE)
  await terminal.click('Voltar')
  await terminal.click('Finalizar compra')
  await terminal.see('Pix')
  // Both clicks happen in one call inside the page, with no round trip between them that would
  // give the first one time to take the button away.
  await terminal.evaluate(() => {
    const pix = [...document.querySelectorAll('button')].find(button => button.innerText === 'Pix')
    pix?.click()
    pix?.click()
  })
  await terminal.see('Não imprimir')
  await terminal.click('Não imprimir')
  await terminal.see(WELCOME)
  const payments = await terminal.rows<{ total_received: number }>('documentpayment')
  // The 13.5 comes from the first test. Without a compare function sort() orders by text, which
  // puts 10 before 13.5 here.
  expect(payments.map(payment => payment.total_received).sort()).toEqual([10, 13.5])
})

test('who touches "Confirmar" twice holds up no queue: the supervisor logs in at once', async () => {
  const fingers = new Fingers(() => terminal)
  await terminal.scan(CAN)
  await fingers.touch('Cancelar compra')
  // The button is looked up once and its place used for both touches, so the second does not
  // depend on the button still being there.
  const confirm = await fingers.find('Confirmar')
  await fingers.touchByHeart([confirm, confirm], 110)
  await authorize('sup', '9999')
  await terminal.see(WELCOME)
})

test('a guest who leaves at the e-mail address does not hold up the next one', async () => {
  await terminal.scan(CAN)
  await terminal.click('Finalizar compra')
  await terminal.click('Pix')
  await terminal.see('Enviar por e-mail')
  await terminal.click('Enviar por e-mail')
  await terminal.page.waitForSelector('.modal input:focus')
  // The barcode arrives while the e-mail input has the focus; the guest is told that it was not
  // entered.
  await terminal.scan(RICE)
  await terminal.see(/não (foi )?lançad/)
  // Replaces Date.now in the page by the real time plus an offset. With 60,000 ms the idle time
  // has passed at once, without a minute of waiting. An offset of 0 brings back the real time,
  // which the later tests need.
  const setClock = (ahead: number) =>
    terminal.evaluate(ms => {
      Date.now = () => performance.timeOrigin + performance.now() + ms
    }, ahead)
  await setClock(60_000)
  await terminal.see(WELCOME)
  await setClock(0)
})

test('the cog admits the operator and technicians who still work here', async () => {
  const enter = async (password: string) => {
    await terminal.click('Senha de acesso')
    await terminal.type(password)
    await terminal.press('Enter')
  }
  // Makes beto an administrator in the portal. The terminal learns of it through the
  // synchronization, so this has to come before his login.
  await terminal.portal.records('user', [{ reference: 'beto', usertype: 'administrator' }])
  await terminal.synchronize()
  await terminal.click('Acesso administrativo')
  await enter('caio:5555')
  await terminal.see('Senha incorreta')
  // This login must not be accepted. The next one is typed at the same prompt, and the audit holds
  // a single row, that of sup.
  await enter('beto:7777')
  await enter('sup:9999')
  await terminal.click('Voltar para vendas')
  expect(await readAudit('technical-login')).toMatchObject([{ iduserpermission: 'sup' }])

  await terminal.click('Acesso administrativo')
  // A password without a login name opens the operator's menu instead, which is recorded under a
  // type of its own.
  await enter('1234')
  await terminal.click('Enviar ao preparo')
  // The total of the three cans sold in the first test.
  await terminal.see('13,50')
  expect(await readAudit('selfcheckout-admin-menu')).toHaveLength(1)
  // Looking through the menu must not have begun a sale.
  expect((await terminal.state('SceneSale')).saleInitialized).toBe(false)
  await terminal.click('Voltar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(JSON.stringify(await terminal.portal.calls())).not.toContain('Status não tratado')
})

test('a long cart keeps its newest line in view, and products can be touched, but a scan is no CPF', async () => {
  await terminal.click('Toque na tela')
  await cancelPurchase()
  await terminal.click('Toque na tela')
  await terminal.click('Incluir produto')
  await terminal.click('Mercearia')
  await terminal.see('ARROZ 5KG')
  await terminal.screenshot('guest-search.png')
  await terminal.click('ARROZ 5KG')
  for (let lines = 1; lines < 30; lines += 1) {
    await terminal.reachLines(lines)
    await terminal.scan(lines % 2 ? CAN : COFFEE)
  }
  await terminal.reachLines(30)
  await terminal.click('Informar CPF')
  await terminal.see('Informe seu CPF')
  // The digits of a barcode must not end up as a CPF; the guest hears that the product was not
  // entered.
  await terminal.scan(RICE)
  await terminal.see(/não lançada/)
  await terminal.click('Cancelar')
  await terminal.reach('HelperValueGetter', ({ visible }) => !visible)
  await expect.poll(() => terminal.page.$('[data-index="29"]'), PATIENCE).not.toBeNull()
  expect(await terminal.page.$('[data-index="0"]')).toBeNull()
  await terminal.screenshot('guest-cart.png')
  const viewport = terminal.page.viewport()
  await terminal.page.setViewport({ width: 1080, height: 1920 })
  await terminal.screenshot('guest-cart-upright.png')
  await terminal.page.setViewport(viewport)
  await cancelPurchase()
})

test('the bags must weigh what the cart says', async () => {
  await changeSettings(terminal, { general: { enableSecurityBalance: true } })
  await terminal.scan(CAN)
  await terminal.see(/ponha os itens no cestinho\s+• REFRIGERANTE LATA/i)
  // 60 g less than the 350 g of one can, which is reported as a mismatch.
  bags.put(290)
  await terminal.see(/peso não confere[\s\S]*esperado: 350g/i)
  await terminal.screenshot('guest-mismatch.png')
  await terminal.click('Liberar')
  await authorize('sup', '9999')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // The release is recorded with both weights, so it can be traced later what the supervisor let
  // pass.
  expect(await readAudit('selfcheckout-balance-release')).toMatchObject([
    { expectedWeight: 350, actualWeight: 290, finalCheck: false },
  ])

  // The order matters: the weight may change only after the terminal has begun to wait for it,
  // otherwise it counts as a change nobody announced. The return to waiting for a product shows
  // that the weight was accepted.
  const bag = async (grams: number) => {
    await terminal.reachStatus('STATUS_SECURITY_BALANCE_GRACE')
    bags.put(grams)
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  }
  await terminal.click('Aumentar')
  // Two cans should weigh 700 g; 15 g more are tolerated.
  await bag(715)
  await terminal.scan(RICE)
  await bag(5700)
  // 5700 g are two cans and the rice. Taking 350 g away unasked brings the warning. After
  // "Diminuir" the same 5350 g are right, and the total is 4,50 + 10,00 = 14,50.
  bags.put(5350)
  await terminal.see(/você retirou um produto da balança/i)
  bags.put(5700)
  await terminal.click('Diminuir')
  bags.put(5350)
  await terminal.see('14,50')
  await terminal.click('Finalizar compra')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')

  // The sale must survive a restart in the middle of the payment, with its cart still open to
  // changes.
  await terminal.restart()
  await terminal.see('Débito')
  await terminal.click('Voltar ao carrinho')
  await terminal.click('Aumentar')
  await terminal.reachStatus('STATUS_SECURITY_BALANCE_GRACE')
  // No weight is put on the scale for the added can. Switching the check off must free the sale
  // that waits for it.
  await changeSettings(terminal, { general: { enableSecurityBalance: false } })
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await cancelPurchase()
})

test('what a guest scans on while his bags are weighed, or at the payment, is sold as it is, or he hears of it', async () => {
  await changeSettings(terminal, { general: { enableSecurityBalance: true } })
  // The scale gives no weight, so the sale stays in its waiting time while the next product is
  // scanned.
  bags.fallSilent()
  await terminal.scan(RICE)
  await terminal.reachStatus('STATUS_SECURITY_BALANCE_GRACE')
  await terminal.scan(CAN)
  await terminal.see('1 leitura(s) não lançada(s) na venda (a tela parou')

  // The cart comes back in the middle of the barcode. Its last digits are the code of another product.
  await typeAtOnce(terminal.page, CAN.slice(0, -3))
  bags.put(5000)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // Completes the barcode: "7891000000" was typed before the cart came back, "106" follows after
  // it.
  await typeAtOnce(terminal.page, `${CAN.slice(-3)}\r`)
  await terminal.reachLines(2)
  const { productList } = await terminal.state('SceneSale')
  expect(productList.map(line => line.product_name)).toEqual(['ARROZ 5KG', 'REFRIGERANTE LATA'])

  // The 5000 g of rice and 350 g for the can.
  bags.put(5350)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.click('Finalizar compra')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.scan(COFFEE)
  await terminal.see('(a venda foi para o pagamento)')
  await terminal.click('Voltar ao carrinho')
  await changeSettings(terminal, { general: { enableSecurityBalance: false } })
  await cancelPurchase()
})

test('a CPF does not tell the e-mail address of its owner', async () => {
  await changeSettings(terminal, { printer: { model: 'screen', askBeforePrinting: false } })
  // Sells a can to the same CPF each time and stops with the focus in the empty or filled e-mail
  // field, so that the caller can see what it holds.
  const askForEmail = async () => {
    await terminal.scan(CAN)
    await terminal.reachLines(1)
    await terminal.click('Informar CPF')
    await terminal.see('Informe seu CPF')
    await terminal.type('52998224725')
    await terminal.press('Enter')
    await terminal.see('CPF informado')
    await terminal.click('Finalizar compra')
    await terminal.click('Débito')
    await terminal.click('Enviar por e-mail')
    await terminal.page.waitForSelector('.modal input:focus')
  }
  await askForEmail()
  await terminal.type('joana@exemplo.com.br')
  await terminal.press('Enter')
  await terminal.see('Email enviado')
  await terminal.click('Finalizar')
  await terminal.see(WELCOME)
  await askForEmail()
  // Confirms without typing. The terminal asks for an address, so the one given before was not
  // filled in for whoever knows the CPF.
  await terminal.click('Confirmar')
  await terminal.see('Informe o e-mail do cliente')
  await terminal.click('Cancelar')
  await terminal.click('Finalizar')
  await terminal.see(WELCOME)
})

test('only goods that were left unpaid are recorded as abandoned', async () => {
  const general = {
    secondsToCancelSaleWithoutProducts: 2,
    secondsToCancelSaleWithProducts: 4,
    enableLiveSaleEvents: true,
  }
  await changeSettings(terminal, { general, printer: { model: 'screen', askBeforePrinting: false } })
  await terminal.click('Toque na tela')
  // Waits until the sale has begun. Otherwise the welcome of the next step could be the one from
  // before the touch.
  await terminal.reach('SceneSale', ({ saleInitialized }) => saleInitialized)
  await terminal.see(WELCOME)

  await terminal.scan(CAN)
  await terminal.click('Finalizar compra')
  await terminal.click('Débito')
  await terminal.see(/Enviar por e-mail[\s\S]*001 REFRIGERANTE/)
  await terminal.screenshot('guest-receipt.png')
  await terminal.see(WELCOME)
  // Neither the empty sale nor the paid one counts as abandoned, and no earlier test left such a
  // record.
  expect(await readAudit('selfcheckout-abandoned-sale')).toEqual([])
  const readLastEvent = async () => (await terminal.portal.records('saleliveevent')).at(-1)?.event_type
  await expect.poll(readLastEvent, PATIENCE).toBe('sale_finished')

  await terminal.scan(RICE)
  // Leaves the CPF prompt open, which has to close together with the abandoned sale.
  await terminal.click('Informar CPF')
  await terminal.see(WELCOME)
  expect((await terminal.state('HelperValueGetter')).visible).toBe(false)
  await expect
    .poll(() => readAudit('selfcheckout-abandoned-sale'), PATIENCE)
    .toMatchObject([{ productList: [{ product_name: 'ARROZ 5KG' }], balanceMismatch: false, balanceRemoved: false }])
})
