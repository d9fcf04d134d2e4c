/** What nobody at the counter has asked for finds it free, and costs no product, no key and no touch. */

import { afterEach, expect, test } from 'vitest'
import { Fingers } from './operator/Fingers'
import { threeForTwo } from './operator/threeForTwo'
import { openTerminal, type Terminal } from './terminal'

const RICE = '7891000000304' // 10,00
const GOODS = ['7891000000106', '7896000110015', '7896000110022', '7896000110039', RICE]
/** iFood is asked for its events every 30 s. */
const PASS_MS = 40_000

let terminal: Terminal
afterEach(() => terminal?.close())
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/** By heart, 150 ms a key. */
async function press(...keys: string[]): Promise<void> {
  for (const key of keys) {
    await terminal.page.keyboard.press(key as 'Enter')
    await pause(150)
  }
}

test('a full drawer is told while nobody is served, and gives way to the next product', async () => {
  terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', settings: { cashier: { maxCashForBleed: 50 } } })
  await terminal.scan(RICE)
  await terminal.reachLines(1)
  await press('F1', 'Enter', ...'2000', 'Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_CHANGE')
  await press('Enter')
  for (const code of GOODS) {
    await pause(400)
    await terminal.scan(code)
  }
  await terminal.reachLines(GOODS.length)
  await terminal.see('Caixa acima do limite: faça uma sangria.')
  await terminal.screenshot('calm-hint.png')
  const isTouched = () => {
    const { x, y } = document.querySelector('.Toastify__toast')?.getBoundingClientRect() ?? { x: 0, y: 0 }
    return document.elementFromPoint(x + 50, y + 20)?.closest('.Toastify') !== null
  }
  expect(await terminal.evaluate(isTouched)).toBe(false)
  await press('F1', 'Enter', 'Enter')
  await terminal.read('O valor em caixa está acima do limite permitido')
  await press(...'101', 'Enter')
  for (const code of GOODS.slice(1)) {
    await terminal.scan(code)
    await pause(400)
  }
  await terminal.reachLines(GOODS.length)
  await press('F1', 'Enter', 'Enter')
  await terminal.read('O valor em caixa está acima do limite permitido')
  await press('Enter')
  await terminal.reach('HelperDialog', ({ dialogs }) => dialogs.length === 0)
}, 120_000)

test('neither promotions nor the question whether to print stop a key or a finger that knows its way', async () => {
  const settings = { printer: { askBeforePrinting: true } }
  terminal = await openTerminal({
    operator: 'sup',
    records: { promotion: [threeForTwo('refrigerante-lata')] },
    settings,
  })
  const fingers = new Fingers(() => terminal)
  const places = []
  await terminal.hands.typeOn('101 Enter', 150)
  for (const name of [
    'Finalizar venda',
    'Aplicar desconto',
    '1',
    '0',
    '0',
    'Confirmar',
    'DÉBITO',
    'Confirmar',
    'Não',
  ]) {
    places.push(await fingers.find(name))
    await fingers.touch(name)
  }
  await terminal.reachLines(0)
  await terminal.hands.typeOn('3*101 Enter', 150)
  await terminal.reachLines(1)
  await terminal.portal.script({ path: '/*', times: Number.POSITIVE_INFINITY, delayMs: 300 })
  await fingers.touchByHeart(places, 120)
  await terminal.reachLines(0)
  await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_TRADITIONAL' } })
  await terminal.synchronize()
  await terminal.hands.typeOn('3*101 Enter F1 Enter Enter Escape', 150)
  await terminal.reachLines(0)
  const paid = (await terminal.rows('documentpayment')).map(payment => [payment.idpaymentmethod, payment.total_payment])
  expect(paid.map(String).sort()).toEqual(['debito,3.5', 'debito,8', 'dinheiro,9'])
}, 120_000)

test('at the touch counter a notice gives way to the first touch beside it, which counts, and comes back', async () => {
  terminal = await openTerminal({ settings: { cashier: { maxCashForBleed: 50 }, presale: { active: true } } })
  const fingers = new Fingers(() => terminal)
  const learn = async (...names: string[]) => {
    const places = []
    for (const name of names) {
      places.push(await fingers.find(name))
      await fingers.touch(name)
    }
    return places
  }
  // In the middle of the screen, and at its foot.
  const comanda = await learn('Iniciar ou carregar pedido', '3', '2', 'Confirmar')
  await terminal.see('Comanda')
  await learn('Salvar dados da comanda')
  const product = await learn('Lanches', 'HAMBURGUER')
  const pay = () => learn('Finalizar', 'Dinheiro', 'Confirmar')
  await pay()
  await terminal.read('O valor em caixa está acima do limite permitido')
  await fingers.touchByHeart(product)
  await terminal.reachLines(1)
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
  await pay()
  await terminal.read('O valor em caixa está acima do limite permitido')
  await fingers.touchByHeart(comanda)
  await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale?.identificator === '32')
}, 120_000)

test('whoever touches again, while a comanda is slow to be saved, opens no other one', async () => {
  terminal = await openTerminal({ settings: { presale: { active: true } } })
  const fingers = new Fingers(() => terminal)
  for (const name of ['Iniciar ou carregar pedido', '3', '2', 'Confirmar']) await fingers.touch(name)
  await terminal.hands.typeOn('101 Enter', 150)
  await terminal.reachLines(1)
  await terminal.portal.script({ path: '/presale/*', times: 3, delayMs: 1500 })
  const save = await fingers.find('Salvar dados da comanda')
  await fingers.touchByHeart([save, save], 800)
  await terminal.reachLines(0)
  await terminal.hands.typeOn('107 Enter', 150)
  await terminal.reachLines(1)
  expect((await terminal.state('SceneSale')).selectedPreSale).toBeNull()
}, 120_000)

test('four Enters behind the change answer no cancellation', async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    records: { ifoodcode: [{ idifoodcode: 'CODE-1234', verifier: 'verifier' }] },
    settings: {
      printer: { active: false },
      ifood: { active: true, authorizationCode: 'CODE-1234', authorizationCodeVerifier: 'verifier' },
    },
  })
  const answers = async () =>
    (await terminal.portal.calls('/relay/*')).filter(({ path }) => /(deny|accept)Cancellation$/.test(path))
  const id = await terminal.portal.order('1001')
  await terminal.see('Confirmar o pedido no iFood?', PASS_MS)
  await terminal.read('Confirmar pedido')
  await press('Enter')
  await terminal.scan(RICE)
  await terminal.reachLines(1)
  await terminal.portal.orderEvent(id, {
    fullCode: 'CONSUMER_CANCELLATION_REQUESTED',
    metadata: { CANCEL_REASON: 'Demora' },
  })
  await terminal.see('O cliente cancelou o pedido 1001 do iFood', PASS_MS)
  await press('F1', 'Enter', ...'2000', 'Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_CHANGE')
  await press('Enter', 'Enter', 'Enter', 'Enter')
  await terminal.read('Cliente cancelou pedido')
  await press('Enter')
  expect(await answers()).toEqual([])
  await press('ArrowRight', 'ArrowRight', 'Enter')
  await expect.poll(answers).toMatchObject([{ path: expect.stringContaining('acceptCancellation') }])
}, 120_000)

test("a printer that goes off in the middle of a comanda's number takes no digit of it", async () => {
  terminal = await openTerminal({
    pace: 5,
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true, activeRemotePrinter: true } },
  })
  const fingers = new Fingers(() => terminal)
  await fingers.touch('3')
  await terminal.portal.requests({
    type: 'printEscPos',
    input: { printer: { address: 'localhost:1' }, content: 'QQ==' },
  })
  await terminal.see('Impressora do preparo desligada.')
  await fingers.touch('2')
  await fingers.touch('Confirmar')
  await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale?.identificator === '32')
  expect((await terminal.state('HelperDialog')).dialogs).toEqual([])
  await fingers.touch('Salvar dados da comanda')
  await terminal.read('Um pedido não saiu na impressora do preparo')
  await terminal.screenshot('calm-comanda.png')
  await fingers.touch('Ok')
  await terminal.see('Informe a comanda')
}, 120_000)

test('a long touch that waits for the last sale asks the quantity, too', async () => {
  terminal = await openTerminal()
  const fingers = new Fingers(() => terminal)
  const drinks = await fingers.find('Bebidas')
  await fingers.touch('Bebidas')
  const juice = await fingers.find('SUCO')
  await terminal.hands.touch(juice, 700)
  await terminal.see('Quantidade do produto')
  const keypad = [await fingers.find('7'), await fingers.find('Confirmar')]
  await fingers.touchByHeart(keypad)
  await terminal.reachLines(1)
  await terminal.portal.script({ path: '/fiscal/transmit', delayMs: 1500 })
  for (const text of ['Finalizar', 'Dinheiro', 'Confirmar']) await fingers.touch(text)
  await fingers.touchByHeart([drinks])
  await terminal.hands.touch(juice, 700)
  await fingers.touchByHeart(keypad)
  await terminal.reach('SceneSale', ({ productList: [line] }) => line?.quantity === 7)
  expect((await terminal.state('SceneSale')).productList).toHaveLength(1)
}, 120_000)
