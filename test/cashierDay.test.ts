/** The drawer agrees with the paper: counted, bled, reported, corrected; and a forgotten password. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CashierControlMovementRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106' // 4,50
const RICE = '7891000000304' // 10,00
const COFFEE = '7896000110015' // 18,90

let terminal: Terminal
beforeAll(async () => {
  // The limit of R$ 200,00 shapes every amount below: an opening of R$ 100,00 leaves room for less
  // than another R$ 100,00 in cash before selling is blocked. The cashier starts closed because
  // the first test does the opening itself.
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    cashierOpen: false,
    settings: { cashier: { enableCloseCorrection: true, blockOnBleedLimit: true, maxCashForBleed: 200 } },
    records: {
      // Only the cash is counted at this store's closing.
      paymentmethod: ['ifood', 'food99'].map(reference => ({ reference, cashierclose: 0 })),
      user: [
        { reference: 'ana', can_perform_payment: 0, can_cancel_finished_document: 1, can_open_terminal_reports: 1 },
        { reference: 'caio', identification: null },
        { reference: 'sup', identification: '11144477735' },
      ],
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * Printouts pile up over the whole file, since nothing here clears the printer. Expected counts
 * therefore include the slips of earlier tests, and adding a closing to one test shifts the counts
 * of those after it.
 */
const readPrintouts = async (title: string) =>
  (await terminal.printer.jobs()).map(({ lines }) => lines.join('\n')).filter(text => text.includes(title))
const readMovements = () => terminal.rows<CashierControlMovementRecord>('cashiercontrolmovement')
/**
 * Keys go to whatever holds the focus, so being visible is not enough before a step driven by the
 * keyboard.
 */
const reachFocus = (selector: string) => terminal.page.waitForSelector(`${selector}:focus`)

/**
 * An empty text sends Enter alone, which is how the tests skip a field or keep the value it
 * already has.
 */
async function enter(text: string) {
  await terminal.type(text)
  await terminal.press('Enter')
}

async function authorize(login: string, password: string) {
  await reachFocus('.PermissionPrompt input')
  await enter(login)
  await enter(password)
}

async function logIn(password = '1234') {
  await terminal.click('Usuário de acesso')
  await enter('ana')
  await enter(password)
  await terminal.page.waitForSelector('.HomeMenuTile.large:enabled')
}

/**
 * A scene that is not loading may still have an empty list, so both conditions must hold before an
 * amount is typed.
 */
async function reachRows() {
  await terminal.reach(
    'SceneCashierOpenClose',
    ({ loading, paymentMethodList }) => !loading && paymentMethodList.length > 0,
  )
}

/**
 * The Enter inside the first helper takes the amount and the next one confirms the opening:
 * '10000' opens with R$ 100,00.
 */
async function openWith(cents: string) {
  await terminal.click('Abrir Caixa')
  await reachRows()
  await enter(cents)
  await terminal.press('Enter')
  await terminal.see(/voltar ao menu/i)
}

/**
 * Stops at the closing screen with nothing typed, so that a test can first check the amount the
 * terminal expects in the drawer.
 */
async function leaveForClosing() {
  await terminal.click('Voltar ao menu')
  await terminal.see(/deseja retornar ao menu/i)
  await terminal.press('Enter')
  await terminal.click('Fechar caixa')
  await reachRows()
}

/**
 * Closing ends the operator's session. Logging in again here leaves each test at the menu, where
 * the next one begins, so the tests must run in their written order.
 */
async function closeWith(cents: string) {
  await enter(cents)
  await terminal.press('Enter')
  await terminal.see('Login de acesso')
  await logIn()
}

/** A sale of one item, up to the choice of the payment method. */
async function enterItem(code: string, quantity: number) {
  await terminal.type(String(quantity))
  await terminal.press('NumpadMultiply')
  await terminal.scan(code)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
}

async function sell(code: string, quantity: number, method = 'DINHEIRO') {
  await enterItem(code, quantity)
  await payExactly(method)
}

/**
 * Confirming without typing accepts the amount still due, so there is no change step and the sale
 * ends with an empty list. PIX shows a notice first, which has to be answered before the amount
 * can be reached.
 */
async function payExactly(method: string) {
  await terminal.click(method)
  if (method === 'PIX') await terminal.click('Ok')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await terminal.reachLines(0)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
}

/** By keys alone, up to the step after the amount. */
async function startMovement(operation: 'reinforcement' | 'bleed' | 'expense', cents: string) {
  // Bleed and expense share the second button of the first step and part only at the step after
  // it, so an expense needs the right arrow twice and a bleed once. Both steps are confirmed
  // before the payment methods take the focus.
  await terminal.action('CASHIER_MOVEMENT')
  await reachFocus('.moveType .btn')
  if (operation !== 'reinforcement') await terminal.press('ArrowRight')
  await terminal.press('Enter')
  if (operation === 'expense') await terminal.press('ArrowRight')
  await terminal.press('Enter')
  await reachFocus('.paymentMethod .btn')
  await terminal.press('Enter')
  await enter(cents)
}

/**
 * A hidden wizard may still be saving, and reading totals or starting another movement at that
 * moment would race with it.
 */
async function reachSaleAgain() {
  await terminal.reach('HelperCashierMovement', ({ visible, saving }) => !visible && !saving)
}

/**
 * No authorization is answered here, so this serves only movements that ana may make alone. An
 * expense goes through the password prompt and is written out in its own test.
 */
async function move(operation: 'reinforcement' | 'bleed', cents: string) {
  await startMovement(operation, cents)
  await terminal.press('Enter')
  await terminal.press('Enter')
  await reachSaleAgain()
}

test('notes and coins are counted into the opening', async () => {
  await terminal.click('Abrir Caixa')
  await reachRows()
  // A product that passes the scanner is no amount.
  await terminal.scan(CAN)
  await terminal.reach('SceneCashierOpenClose', scene => scene.paymentMethodList[scene.activeIndex]?.value === null)
  await terminal.press('F2')
  await reachFocus('.CashCalculatorDialog input')
  // One entry for each value, notes first, then coins. The notes are 7 x 2 + 4 x 10 + 2 x 50 + 3 x
  // 200 = 754,00; the coins are 2 x 0,05 + 3 x 0,10 + 4 x 0,25 + 10 x 0,50 + 5 x 1,00 = 11,40.
  // '1a0' has to count as 10, or the coins would not add up.
  for (const quantity of ['', '7', '', '4', '', '2', '', '3', '2', '3', '4', '1a0', '5']) await enter(quantity)
  // A loose amount of R$ 12,35 on top of the counted pieces: 754,00 + 11,40 + 12,35 = 777,75.
  await enter('1235')
  await terminal.see('R$ 777,75')
  await terminal.screenshot('cashier-calculator.png')
  await terminal.press('F9')
  await expect.poll(() => readPrintouts('CONTAGEM - ABERTURA')).toHaveLength(1)
  expect((await readPrintouts('CONTAGEM'))[0].split('\n')).toEqual(
    expect.arrayContaining([
      '3 x R$ 200,00:                         R$ 600,00',
      'Total cedulas:                         R$ 754,00',
      'Total moedas:                           R$ 11,40',
      'Total apurado:                         R$ 777,75',
    ]),
  )
  await terminal.press('F8')
  await terminal.see('Total de R$ 777,75 levado para Dinheiro.')

  await terminal.click('Confirmar abertura')
  // The opening alone is above the limit of R$ 200,00, so the block appears before anything has
  // been sold.
  await terminal.see('Caixa bloqueado: sangria necessária')
  expect(await terminal.rows('cashiercontrol')).toMatchObject([{ iduser: 'ana' }])
  expect(await terminal.rows('cashiercontrolpaymentmethod')).toMatchObject([{ operation: 'open', amount: 777.75 }])
  await terminal.press('Escape')
  await terminal.click('Fechar caixa')
  await reachRows()
  // The first closing slip of the file is printed here; the next test has to skip it.
  await closeWith('')
}, 120_000)

// The cash is 100,00 + 9,00 + 20,00 - 50,00 = 79,00, and declaring 80,00 leaves a difference of
// 1,00. The coffee of 18,90 is sold and then cancelled, so it appears in the gross total and among
// the cancellations but not in the cash sales.
test('a day on paper, and the same figures in the reports', async () => {
  await openWith('10000')
  await sell(CAN, 2)
  await sell(RICE, 1, 'PIX')
  await sell(COFFEE, 1)
  await terminal.action('CANCEL_SALE')
  // All three sales have to be listed before Enter, which takes the highlighted one. The 18,90
  // under cancellations on the closing slip shows that it was the coffee.
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length === 3)
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.see('Venda cancelada com sucesso!')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await move('reinforcement', '2000')
  await move('bleed', '5000')
  await leaveForClosing()
  await closeWith('8000')

  await expect.poll(() => readPrintouts('FECHAMENTO DE CAIXA')).toHaveLength(2)
  const [, closing] = await readPrintouts('FECHAMENTO DE CAIXA')
  // Trailing blanks are stripped so that the expected text can be written without padding; the
  // spaces inside each line still count. The rice costs 10,00 and loses 1,00 to a promotion, which
  // is why Pix shows 9,00. The item count of 3 is two cans and one rice.
  expect(closing.replace(/ +$/gm, '')).toContain(`
                Resumo de vendas
Total bruto:                            R$ 37,90
Cancelamentos:                          R$ 18,90
Subtotal:                               R$ 19,00
Promocao:                                R$ 1,00
Total final:                            R$ 18,00
Qtde de vendas:                                2
Qtde de vendas canceladas:                     1
Qtde de itens vendidos:                        3
------------------------------------------------
              Resumo: Dinheiro (1)
Abertura:                              R$ 100,00
Vendas:                                  R$ 9,00
Reforcos:                               R$ 20,00

Sangrias:                               R$ 50,00

Total em caixa:                         R$ 79,00
Informado:                              R$ 80,00
Diferenca:                               R$ 1,00
------------------------------------------------
                Resumo: Pix (1)
Vendas:                                  R$ 9,00
------------------------------------------------
Diferenca total:                         R$ 1,00
`)

  // One pattern checks both the screen and the paper, so the two cannot drift apart. The average
  // ticket is 18,00 over 2 sales.
  const figures =
    /Subtotal: +19,00\nPromocoes: +1,00\n[\s\S]*Total: +18,00\n-+\nQtde de vendas: +2\nQtde de itens: +3\nTicket medio: +9,00\n[\s\S]*Dinheiro: +9,00\nPix: +9,00/
  await terminal.action('MENU_REPORT')
  await terminal.click('Gerar relatório')
  await terminal.see('Data de referência:')
  expect((await terminal.state('SceneReport')).outputContent).toMatch(figures)
  await terminal.screenshot('cashier-report.png')
  await terminal.click('Imprimir')
  await expect.poll(() => readPrintouts('RESUMO DIARIO')).toEqual([expect.stringMatching(figures)])
  // Every byte sent for the report must be plain ASCII. The fallback of 0xff makes a missing job
  // fail, where the maximum of an empty list would be -Infinity and pass.
  expect(Math.max(...((await terminal.printer.jobs()).at(-1)?.bytes ?? [0xff]))).toBeLessThan(0x80)
  await terminal.press('ArrowDown')
  await terminal.press('ArrowDown')
  await terminal.click('Gerar relatório')
  await terminal.see('RELATÓRIO DE PAGAMENTOS')
  await terminal.screenshot('cashier-payments.png')
  await terminal.press('Escape')
}, 120_000)

// Opening with 100,00 and selling 10 x 10,00 in cash lands exactly on 200,00, which shows that
// reaching the limit is enough to block.
test('at the limit nothing is sold until the drawer is bled', async () => {
  await openWith('10000')
  await sell(RICE, 10)
  await terminal.see('O dinheiro em caixa (R$ 200,00) atingiu o limite de R$ 200,00 definido para esta loja.')
  await terminal.scan(CAN)
  // Remembered so that only the jobs of the coming bleed are looked at, not the drawer and
  // receipts of the sale before it.
  const printedBefore = (await terminal.printer.jobs()).length
  await move('bleed', '5000')
  await terminal.reach('SceneSale', ({ bleedGate }) => bleedGate === null)
  // The can scanned while the block was up must have been dropped, not kept for later.
  expect((await terminal.state('SceneSale')).productList).toEqual([])
  // Jobs that match neither word give null, and the fallback to an empty list lets flatMap leave
  // them out. The last four are compared in order: the drawer jobs come before both copies of the
  // receipt.
  const readTitles = async () =>
    (await terminal.printer.jobs())
      .slice(printedBefore)
      .flatMap(({ lines }) => lines.join().match(/gaveta|COMPROVANTE DE SANGRIA/) ?? [])
  await expect
    .poll(async () => (await readTitles()).slice(-4))
    .toEqual(['gaveta', 'gaveta', 'COMPROVANTE DE SANGRIA', 'COMPROVANTE DE SANGRIA'])

  // What is scanned over the change belongs to a sale that has begun: the limit holds behind it.
  await enterItem(RICE, 5)
  await terminal.click('DINHEIRO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await enter('6000')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_CHANGE')
  await terminal.scan(CAN)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await payExactly('DINHEIRO')
  await terminal.see('O dinheiro em caixa (R$ 204,50) atingiu o limite')
  await move('bleed', '4000')
  await terminal.reach('SceneSale', ({ bleedGate }) => bleedGate === null)
  await leaveForClosing()
  await terminal.see('R$ 164,50')
  await closeWith('')
}, 120_000)

test('an expense names who took the money; deleting it is audited and reaches the Portal', async () => {
  await openWith('10000')
  await move('reinforcement', '2000')
  await startMovement('expense', '')
  // Scanned while the amount is being asked; the amount has to stay 0 and not take digits from the
  // barcode.
  await terminal.scan(CAN)
  await terminal.reach('HelperCashierMovement', ({ amount }) => amount === 0)
  await enter('3000')
  await enter('Gelo')
  await enter('11144477735')
  await terminal.screenshot('cashier-wizard.png')
  // Under the history the half-made expense takes no key.
  await terminal.action('REPRINT_SALE')
  await terminal.see('Histórico de movimentações de caixa')
  // These keys belong to the history on top. The wizard must still stand at the same step with
  // nothing being saved, or Enter would have confirmed the expense underneath.
  await terminal.press('ArrowUp')
  await terminal.press('Enter')
  expect(await terminal.state('HelperCashierMovement')).toMatchObject({ stepActiveIndex: 6, saving: false })
  await terminal.press('Escape')
  await reachFocus('.confirm .btn')
  await terminal.press('Enter')
  await authorize('sup', '9999')
  await reachSaleAgain()
  await expect
    .poll(() => readPrintouts('COMPROVANTE DE PAGAMENTO'))
    .toEqual([expect.stringMatching(/Solicitante: +Sueli Prado/)])

  await terminal.action('CASHIER_MOVEMENT')
  await terminal.action('REPRINT_SALE')
  // The two rows are the reinforcement and the expense. The arrow moves to the second, and the
  // 30,00 in the question to delete confirms that it is the expense.
  await terminal.reach('HelperCashierHistory', ({ visible, data }) => visible && data.length === 2)
  await terminal.press('ArrowDown')
  await terminal.screenshot('cashier-history.png')
  await terminal.action('REPRINT_SALE')
  await terminal.action('DELETE_CASHIER_MOVEMENT')
  await authorize('sup', '9999')
  await terminal.see('esta movimentação de R$ 30,00?')
  await terminal.click('Confirmar')
  // The deleted row was the last one, so the selection has to fall back to index 0 and not point
  // past the end of the list.
  await terminal.reach('HelperCashierHistory', ({ data, activeRowIndex }) => data.length === 1 && activeRowIndex === 0)
  // The original receipt and the reprint; deleting the movement prints no third one.
  await expect.poll(() => readPrintouts('COMPROVANTE DE PAGAMENTO')).toHaveLength(2)
  expect((await readMovements()).filter(({ operation }) => operation === 'expense')).toEqual([])
  const audit = (await terminal.rows('suspiciousaction')).find(row => row.actiontype === 'cashier-movement-delete')
  expect(JSON.parse(String(audit?.details))).toMatchObject({
    amount: 30,
    movement_iduser: 'sup',
    approver_iduser: 'sup',
  })
  // The history was opened over the movement wizard, so each of them needs its own Escape.
  await terminal.press('Escape')
  await terminal.press('Escape')

  await terminal.synchronize()
  const readOpen = async () => (await terminal.portal.records('cashiercontrol')).find(({ closed }) => !closed)
  await expect.poll(readOpen).toMatchObject({ cashiercontrolmovement: [{ amount: 20 }] })
  await leaveForClosing()
  // 100,00 + 20,00: the deleted expense of 30,00 no longer lowers what the drawer should hold.
  await terminal.see('R$ 120,00')
  await closeWith('10500')
}, 120_000)

// Works on the closing of the previous test, declared as 105,00. The reason is demanded before
// anything is saved, and another operator's valid password is refused: only ana, who closed, may
// correct it.
test('the operator who closed corrects a miscount, with a reason', async () => {
  const readLast = async () =>
    (await terminal.portal.records('cashiercontrol'))
      .sort((a, b) => String(a.opened).localeCompare(String(b.opened)))
      .at(-1)
  // The closing may reach the Portal after the screen has moved on, and a copy taken too early
  // would have no closing time to compare with.
  await expect.poll(readLast).toHaveProperty('closed')
  const before = await readLast()
  await terminal.click('Corrigir fechamento')
  await terminal.see('R$ 105,00')
  await enter('10900')
  await terminal.screenshot('cashier-correction.png')
  await terminal.press('Enter')
  await authorize('ana', '1234')
  await terminal.see('Justificativa obrigatória')
  await terminal.click('Ok')
  await terminal.page.type('textarea', 'Moedas do fundo')
  await terminal.click('Confirmar correção')
  await authorize('caio', '5555')
  await terminal.see('Informe a senha do operador que fez o fechamento.')
  await terminal.press('Escape')
  await terminal.click('Confirmar correção')
  await authorize('ana', '1234')
  await terminal.see('Fechamento corrigido com sucesso!')

  // Only the closing amount may change. The opening row, the number and order of the rows and the
  // time of closing must stay as they were before the correction.
  const rows = before?.cashiercontrolpaymentmethod as { operation: string }[]
  await expect.poll(readLast).toMatchObject({
    closed: before?.closed,
    observation: 'Moedas do fundo',
    updated: expect.any(String),
    cashiercontrolpaymentmethod: rows.map(row => (row.operation === 'close' ? { ...row, amount: 109 } : row)),
  })
}, 120_000)

test('a forgotten password is replaced with the code from the e-mail', async () => {
  await terminal.click('Sair')
  await terminal.see(/deseja/i)
  await terminal.press('Enter')
  await terminal.click('Esqueci minha senha')
  await terminal.see('Recuperar senha')
  await enter('529.982.247-25')
  await terminal.see('Enviamos um token para o seu e-mail cadastrado.')
  await terminal.click('Ok')
  const [mail] = await terminal.portal.calls('/send-email')
  // The code is the first run of six digits in the body of the first e-mail sent. Without one, an
  // empty entry goes in and the wait for the next message fails.
  await enter(String(mail.fields.body).match(/\d{6}/)?.[0] ?? '')
  await terminal.screenshot('cashier-recovery.png')
  await enter('novo')
  await terminal.see('Sua senha foi alterada com sucesso!')
  await terminal.click('OK')
  // Only the password is entered; the login is not typed again, and the welcome shows whose
  // account was opened.
  await terminal.click('Senha de acesso')
  await enter('novo')
  await terminal.see('Bem vindo, Ana Souza')
}, 120_000)
