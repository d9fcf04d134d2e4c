/** No key within reach: every field is written on the on-screen keyboard, and whatever leads on or back stays free. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { sumBy } from '@/helper/Function/lists'
import type { SaleProduct } from '@/type/SaleProduct'
import { changeSettings } from './operator/changeSettings'
import { Fingers } from './operator/Fingers'
import { openTerminal, type Terminal } from './terminal'

const PATIENCE = { timeout: 20_000 }
const COUNTER = { width: 1024, height: 768 }
const PAD = { width: 800, height: 1280 }
const TOTEM = { width: 1080, height: 1920 }

let terminal: Terminal
const fingers = new Fingers(() => terminal)
const touch = async (...texts: string[]) => {
  for (const text of texts) await fingers.touch(text)
}
/** Once the keyboard or a notice has come or gone. */
const expectAllFree = () => expect.poll(() => fingers.readCovered(), PATIENCE).toEqual([])
const readField = () => terminal.evaluate(() => (document.activeElement as HTMLInputElement).value)

async function sellAs(saleModel: string, viewport = COUNTER) {
  await changeSettings(terminal, { general: { saleModel } })
  await terminal.page.setViewport(viewport)
}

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
afterAll(() => terminal?.close())

test('a product is found, noted and sold to a customer', async () => {
  await fingers.touchElement('#categorizedSelectionSearch')
  await fingers.type('carv')
  await terminal.see('Carvão 3 kg')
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
    await terminal.page.$eval(`.modal [name=${name}]`, field => (field as HTMLInputElement).select())
    await fingers.touchElement('[data-skbtn="{bksp}"]')
    expect(await readField()).toBe('')
    await fingers.type(text)
    await expectAllFree()
    return readField()
  }
  expect(await rewrite('phone', '11977776665')).toBe('(11) 97777-6665')
  expect(await rewrite('cpfcnpj', '12345678909')).toBe('123.456.789-09')
  expect(await rewrite('email', 'a@b.com')).toBe('a@b.com')
  await fingers.touchElement('.modal [name=birthday]')
  await terminal.reach('HelperKeyboard', ({ visible }) => !visible)
  await terminal.press('Escape') // the picker
  await touch('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('behind the CEP the house number is typed on, and each digit counts once', async () => {
  await changeSettings(terminal, { covenant: { active: true } })
  await terminal.portal.script({ path: '/cep', delayMs: 300 })
  await touch('Cadastrar cliente')
  await fingers.touchElement('.modal [name=cep]')
  const places = new Map<string, { x: number; y: number }>()
  for (const digit of '0135') places.set(digit, await fingers.locate(`[data-skbtn="${digit}"]`))
  await fingers.touchByHeart(
    [...'01310100135'].flatMap(digit => places.get(digit) ?? []),
    150,
  )
  await expect
    .poll(() => terminal.page.$eval('[name=address]', field => (field as HTMLInputElement).value))
    .toBe('Avenida Paulista')
  await expect.poll(readField).toBe('135')
  await touch('Cancelar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
})

test('a bill is paid out of the drawer', async () => {
  await touch('Movimentar caixa', 'Saída', 'Pagamentos de contas', 'Dinheiro', 'R$ 0,00', '5', '0', '0', 'Confirmar')
  await fingers.type('gelo')
  await terminal.see('Confirmar pagamento')
  await expectAllFree()
  await touch('Confirmar pagamento')
  await terminal.see(/Descricao:\s+gelo/)
  await touch('Confirmar ação')
})

test('comandas are found at the counter', async () => {
  await touch('Cancelar venda atual', 'Confirmar')
  await terminal.reachLines(0)
  await touch('Gerenciar pedidos')
  await terminal.reachStatus('STATUS_MANAGING_PRESALE')
  expect((await terminal.state('HelperKeyboard')).visible).toBe(false)
  await fingers.touchElement('.PreSaleListPanel input')
  await fingers.type('12')
  await terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === '12')
  await expectAllFree()
  await touch('Voltar para vendas')
})

test('an order by telephone begins by heart, and keeps each digit of the number', async () => {
  await changeSettings(terminal, { delivery: { active: true } })
  await touch('Gerenciar delivery')
  const begin = await fingers.find('Iniciar novo pedido')
  await touch('Iniciar novo pedido')
  const [one, nine] = [await fingers.locate('[data-skbtn="1"]'), await fingers.locate('[data-skbtn="9"]')]
  await touch('Voltar', 'Voltar para vendas')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  const manage = await fingers.find('Gerenciar delivery')
  await terminal.portal.script({ path: '/*', times: 10, delayMs: 300 })
  await fingers.touchByHeart([manage, begin, one, one, nine, one, nine], 150)
  await expect.poll(readField).toBe('11919')
  await touch('Voltar', 'Voltar para vendas')
  await changeSettings(terminal, { delivery: { active: false } })
})

test('empty bottles are received by their code, and handed back by the number of their receipt', async () => {
  await changeSettings(terminal, { general: { activeReturnableControl: true } })
  await touch('Voltar ao menu', 'Confirmar', 'Rotinas')
  const codes = await terminal.rows<{ idproduct: string; code: string }>('productcode')
  await fingers.type(codes.find(({ idproduct }) => idproduct === 'vasilhame-600')?.code ?? '')
  await touch('Enter')
  await terminal.reach('SceneRoutineReturnable', ({ product }) => product !== null)
  await fingers.type('6')
  await touch('Incluir produto', 'Confirmar recebimento dos produtos')
  await terminal.see('(1002)')
  await touch('Ok', 'Devolução')
  await fingers.type('1002')
  await touch('Enter', 'Devolver produtos restantes', 'Ok', 'Voltar', 'Iniciar venda')
  expect(await terminal.portal.records('returnablecontrol')).toContainEqual(
    expect.objectContaining({ sequential: 1002, quantity: 6, returned: 6 }),
  )
})

test('a counter that sells on comandas only finds its menu free, and counts its drawer by touch', async () => {
  await changeSettings(terminal, { presale: { keepOnlyPreSaleWorking: true } })
  await terminal.see('Informe a comanda')
  await touch('Voltar ao menu', 'Confirmar', 'Fechar caixa')
  await touch('Dinheiro', '5', '0', '0', 'Confirmar')
  expect((await terminal.state('SceneCashierOpenClose')).paymentMethodList[0]?.value).toBe(5)
  await changeSettings(terminal, { presale: { keepOnlyPreSaleWorking: false } })
  await touch('Voltar', 'Iniciar venda')
})

test('the waiter looks for a comanda by its number alone, and its products by name', async () => {
  await sellAs('SALEMODEL_PRESALECOLLECTOR')
  await terminal.see('Unir comandas')
  expect((await terminal.state('HelperKeyboard')).visible).toBe(false)
  await fingers.touchElement('.PreSaleCollectorList input')
  await fingers.type('a7')
  expect(await readField()).toBe('7')
  await expectAllFree()
  await fingers.touchElement('.CollectorEntry .open')
  await fingers.touchElement('#categorizedSelectionSearch')
  await fingers.type('carv')
  await expectAllFree()
  await fingers.touchElement('[data-skbtn="{close}"]')
  await terminal.reach('HelperKeyboard', ({ visible }) => !visible)
  await touch('Lista de comandas')
})

test('a guest finds a product on an upright screen and has the receipt sent', async () => {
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

const BURGER_WITH_CHOICE = ['X-Salada', 'Mais Ao ponto', 'Confirmar']

interface KnownWay {
  who: string
  saleModel: string
  viewport?: typeof COUNTER
  begin?: () => Promise<unknown>
  touches: string[]
  end?: () => Promise<unknown>
  readSold: () => Promise<{ quantity: number }[]>
}

async function readComanda() {
  const comandas = await terminal.portal.records('presale')
  return comandas.find(({ identificator }) => identificator === '7')?.products as SaleProduct[]
}

/** Comanda 7 has none yet, and the Portal is not near. */
async function askForTables() {
  await terminal.portal.records('presale', [{ idpresale: 'comanda-7', place: null }])
  await changeSettings(terminal, { presale: { activePlaceControl: true } })
  await terminal.portal.script({ path: '/presale/*', times: 100, delayMs: 300 })
}

test.each<KnownWay>([
  {
    who: 'a guest',
    saleModel: 'SALEMODEL_SELFCHECKOUT',
    viewport: TOTEM,
    touches: ['Toque na tela', 'Incluir produto', 'Lanches', 'HAMBURGUER'],
    end: () => touch('Finalizar compra', 'Débito', 'Finalizar'),
    readSold: () => terminal.rows('documentproduct'),
  },
  {
    who: 'a cashier who splits the bill of a comanda on a slow line',
    saleModel: 'SALEMODEL_CATEGORIZED',
    begin: async () => {
      await terminal.action('START_PRESALE')
      await terminal.type('30')
      await terminal.press('Enter')
      await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale?.identificator === '30')
      await touch('Bebidas', 'Água Mineral 500 ml')
      await terminal.reachLines(1)
      await terminal.portal.script({ path: '/presale/*', times: 3, delayMs: 300 })
    },
    touches: ['Finalizar', 'Dinheiro', '1', '0', '0', 'Confirmar', 'Débito', 'Confirmar'],
    end: () => touch('Confirmar ação'),
    readSold: () => terminal.rows('documentproduct'),
  },
  {
    who: 'a cashier',
    saleModel: 'SALEMODEL_CATEGORIZED',
    touches: ['Lanches', 'HAMBURGUER', 'HAMBURGUER', 'Lanches', 'Bebidas', 'SUCO', 'Bebidas'],
    readSold: async () => (await terminal.state('SceneSale')).productList,
  },
  {
    who: 'a waiter who goes on while the first comanda opens',
    saleModel: 'SALEMODEL_PRESALECOLLECTOR',
    begin: async () => {
      await terminal.reload()
      await terminal.portal.script({ path: '/presale/*', times: 100, delayMs: 300 })
    },
    touches: ['7', 'Abrir', 'Bebidas', 'SUCO', 'SUCO', 'Concluir'],
    end: () => terminal.reachStatus('STATUS_LISTING_PRESALES'),
    readSold: readComanda,
  },
  {
    who: 'a cashier who seats the guests',
    saleModel: 'SALEMODEL_CATEGORIZED',
    begin: askForTables,
    touches: ['Iniciar ou carregar', '7', 'Confirmar', '6', 'Confirmar', 'Bebidas', 'SUCO', 'Salvar dados'],
    end: async () => {
      await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale === null)
      await changeSettings(terminal, { presale: { activePlaceControl: false } })
    },
    readSold: readComanda,
  },
  {
    who: 'a waiter who seats the guests',
    saleModel: 'SALEMODEL_PRESALECOLLECTOR',
    begin: askForTables,
    touches: ['7', 'Abrir', '6', 'Confirmar', 'Bebidas', 'SUCO', 'SUCO', 'Concluir'],
    end: async () => {
      await terminal.reachStatus('STATUS_LISTING_PRESALES')
      await changeSettings(terminal, { presale: { activePlaceControl: false } })
    },
    readSold: readComanda,
  },
  {
    who: 'a waiter who types the next number while the last comanda is sent',
    saleModel: 'SALEMODEL_PRESALECOLLECTOR',
    viewport: PAD,
    begin: () => terminal.portal.script({ path: '/presale/*', times: 100, delayMs: 300 }),
    touches: ['12', '7'].flatMap(number => ['Número', ...number, 'Pesquisar', 'Bebidas', 'SUCO', 'Concluir']),
    end: () => terminal.reachStatus('STATUS_LISTING_PRESALES'),
    readSold: readComanda,
  },
  {
    who: 'a waiter whose Portal is far away',
    saleModel: 'SALEMODEL_PRESALECOLLECTOR',
    begin: async () => {
      await fingers.touchElement('.CollectorEntry .open')
      await terminal.see('Comanda: 7')
      await terminal.reach('HelperLoading', ({ show }) => !show)
      await terminal.portal.script({ path: '/presale/product/*', times: 10, delayMs: 150 })
    },
    touches: [
      'Lanches',
      'HAMBURGUER',
      ...BURGER_WITH_CHOICE,
      ...BURGER_WITH_CHOICE,
      'Lanches',
      'Bebidas',
      'SUCO',
      'SUCO',
      'Concluir',
    ],
    end: () => terminal.reachStatus('STATUS_LISTING_PRESALES'),
    readSold: readComanda,
  },
])('$who, who knows the way by heart, loses no touch', async ({ saleModel, viewport, touches, readSold, ...way }) => {
  const countSold = async () => sumBy(await readSold(), ({ quantity }) => quantity)
  await sellAs(saleModel, viewport)
  const before = await countSold()
  await way.begin?.()
  const places = []
  for (const name of touches) {
    places.push(await fingers.find(name))
    await touch(name)
  }
  await way.end?.()
  const sold = (await countSold()) - before
  expect(sold).toBeGreaterThan(0)

  await way.begin?.()
  await fingers.touchByHeart(places)
  await way.end?.()
  await expect.poll(countSold, PATIENCE).toBe(before + 2 * sold)
})

test('a touch counts where the finger came down, though what lay there goes before it lifts', async () => {
  await sellAs('SALEMODEL_CATEGORIZED')
  await changeSettings(terminal, { general: { askForProductNote: false, askCustomerNameOnStartSale: false } })
  await terminal.action('START_PRESALE')
  await terminal.type('31')
  await terminal.press('Enter')
  await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale?.identificator === '31')
  await touch('Bebidas', 'Água Mineral 500 ml', 'Bebidas')
  await terminal.reachLines(1)
  await touch('Finalizar')
  const { x, y } = await fingers.find('Dinheiro')
  await touch('Voltar aos produtos')
  await terminal.see('Padaria')
  let answer = () => {}
  const until = new Promise<void>(resolve => {
    answer = resolve
  })
  await terminal.portal.script({ path: '/presale/*', until })
  const finger = await terminal.page.touchscreen.touchStart(x, y)
  await terminal.page.keyboard.press('F1')
  await terminal.evaluate(() =>
    window.dispatch?.({ type: 'SCENE_SALE', data: { categoryList: [] }, payload: { now: new Date(), attemptId: '1' } }),
  )
  await expect.poll(() => terminal.text()).not.toContain('Padaria')
  await finger.end()
  answer()
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await touch('Cancelar', 'Voltar aos produtos', 'Salvar dados')
  await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale === null)
})

/** The staff's way in, on a terminal that only guests use. */
async function openStaffMenu(wayOut: string) {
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
  await terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === '40')
  await touch('Água com Gás 500 ml')
  await terminal.see('1 item')
  await touch('Meu pedido', 'Mais pessoas')
  await expectAllFree()
  await touch('Continuar pedindo')
  await fingers.hold('.CatalogLayout .logo', 1800)
  await openStaffMenu('Voltar para vendas')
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
  expect(await terminal.text()).not.toContain('Enter confirma')
  await expectAllFree()
  await touch('Voltar')
})

async function openMenuAtCog() {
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
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await expectAllFree()
})
