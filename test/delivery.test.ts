import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

const PATIENCE = { timeout: 20_000 }

let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    pace: 60,
    records: {
      // Every pass renews a token of fifteen minutes.
      ifoodscript: [{ idifoodscript: 'store', expiresIn: 900 }],
      ifoodcode: [{ idifoodcode: 'CODE-1234', verifier: 'verifier' }],
    },
    settings: {
      printer: { model: 'escpos', columns: 48 },
      ifood: {
        active: true,
        authorizationCode: 'CODE-1234',
        authorizationCodeVerifier: 'verifier',
        generateDocumentsOnCloseCashier: true,
      },
      food99: { active: true, generateDocumentsOnCloseCashier: true },
    },
  })
})
afterAll(() => terminal.close())

const callsTo = (path: string) => terminal.portal.calls(`/relay/https://merchant-api.ifood.com.br/${path}`)

async function open(route: string, title: string) {
  await terminal.evaluate(address => window._history?.push(address), route)
  await terminal.see(title)
}

async function select(number: string) {
  await (await terminal.page.waitForSelector(`.OrderCard ::-p-text(${number})`))?.click()
  await terminal.see(`Detalhes do pedido: ${number}`)
}

async function confirm(button: string) {
  await terminal.click(button)
  await terminal.see('Deseja')
  await terminal.click('Confirmar')
}

async function choose(text: string) {
  const field = await terminal.page.waitForSelector('.modal select')
  await field?.focus()
  await terminal.type(text)
}

async function waitForPasses(count: number) {
  const passes = async () => (await callsTo('order/v1.0/events:polling')).length
  const before = await passes()
  await expect.poll(passes, PATIENCE).toBeGreaterThan(before + count)
}

test('an iFood order rings, is confirmed, printed, and becomes one coupon', async () => {
  const id = await terminal.portal.order('1001')
  await terminal.see(/Confirmar o pedido no iFood\?.*2x Refrigerante lata.*R\$ 25,90/s)
  await terminal.press('Enter')
  const tickets = async () =>
    (await terminal.printer.jobs()).filter(job => job.lines.join().includes('ITENS DO PEDIDO'))
  await expect.poll(tickets, PATIENCE).toHaveLength(1)
  const lines = (await tickets())[0]?.lines ?? []
  expect(lines.join('\n')).toMatch(/PARA ENTREGAR.*\nDesconto +R\$ -10,00\n/s)
  expect(lines.join('\n')).toContain('Entrega por: Entregador iFood')
  expect(lines).toContain(`${'Refrigerante lata'.padEnd(41)}R$ 4,50`)
  expect(await callsTo(`order/v1.0/orders/${id}/confirm`)).toHaveLength(1)

  await open('/IFoodManager', 'Aguardando preparo')
  await select('1001')
  await confirm('Gerar cupom fiscal')
  await terminal.see('Imprimir cupom fiscal')
  const documents = await terminal.rows('document')
  expect(documents).toMatchObject([
    { total_document: 25.9, total_discount: 2, total_surcharge: 0, customer_cpf_cnpj: '111.444.777-35' },
  ])
  expect((await terminal.rows('documentproduct')).map(line => line.total_discount).sort()).toEqual([0.65, 1.35])
  expect(await terminal.rows('documentpayment')).toMatchObject([{ idpaymentmethod: 'ifood', total_payment: 25.9 }])
  expect(await terminal.rows('ifoodorder')).toMatchObject([{ iddocument: documents[0]?.iddocument }])
  await terminal.reach('HelperLoading', ({ show }) => !show)
  await terminal.portal.settings({ printer: { model: 'screen' } })
  await terminal.synchronize()
  await confirm('Imprimir cupom fiscal')
  await terminal.see(/111\.444\.777-35/)
  await terminal.screenshot('ifood-coupon.png')
  await terminal.click('Ok')
  await terminal.portal.settings({ printer: { model: 'escpos' } })
  await terminal.synchronize()
  await confirm('Saiu para entrega')
  await terminal.see('Em trânsito')
})

test('saving the settings puts no used token back', async () => {
  await open('/Settings', 'Ajustes do sistema')
  await waitForPasses(2)
  await terminal.click('Gravar alterações')
  await waitForPasses(2)
  const grants = (await callsTo('authentication/v1.0/oauth/token')).map(({ fields }) => String(fields.body))
  expect(grants.filter(form => form.includes('grantType=authorization_code'))).toHaveLength(1)
  expect(grants.length).toBeGreaterThan(4)
  expect(await terminal.portal.records('ifoodrefusal')).toEqual([])

  // From here on a token lasts: the power cut below could fall between a grant and its storage.
  await terminal.portal.records('ifoodscript', [{ idifoodscript: 'store', expiresIn: 21_600 }])
  await waitForPasses(2)
})

test('an order that comes over the sale is refused with a reason', async () => {
  await open('/Sale', 'INFORME O PRODUTO')
  await terminal.portal.order('1003')
  await terminal.see('Confirmar o pedido no iFood?')
  await terminal.press('Escape')
  await terminal.see('Motivo do cancelamento')
  await terminal.press('ArrowDown')
  await terminal.click('Confirmar cancelamento')
  await expect
    .poll(() => terminal.rows('ifoodorder'), PATIENCE)
    .toContainEqual(expect.objectContaining({ status: 'CANCELLED' }))
  expect(await terminal.state('SceneSale')).toMatchObject({ productList: [], saleStatus: 'STATUS_WAITING_PRODUCT' })
})

test('orders that come during a sale wait in the list, where one is cancelled with a reason', async () => {
  await open('/Sale', 'INFORME O PRODUTO')
  await terminal.scan('7891000000106')
  await terminal.reachLines(1)
  await terminal.portal.order('1002', {
    orderTiming: 'SCHEDULED',
    schedule: { deliveryDateTimeStart: '2030-01-01T15:00:00Z', deliveryDateTimeEnd: '2030-01-01T15:30:00Z' },
    payments: { pending: 10, methods: [{ method: 'CASH', value: 10, prepaid: false, cash: { changeFor: 100 } }] },
  })
  await terminal.portal.order('1004')
  await expect.poll(() => terminal.rows('ifoodorder'), PATIENCE).toHaveLength(4)

  await open('/IFoodManager', 'José <b>"Zé"</b>')
  await select('1002')
  await terminal.screenshot('ifood-manager.png')
  await confirm('Gerar cupom fiscal')
  await terminal.see('Há uma venda em andamento neste caixa.')
  await terminal.click('Ok')
  await confirm('Confirmar pedido')
  await terminal.see('Iniciar preparo')
  await terminal.click('Imprimir pedido')
  const printed = async () => (await terminal.printer.jobs()).at(-1)?.lines.join('\n')
  await expect.poll(printed, PATIENCE).toMatch(/PARA RETIRAR.*PEDIDO AGENDADO.*01\/01\/2030.*Troco para +R\$ 100,00/s)
  await terminal.click('Cancelar pedido')
  await choose('Item')
  await terminal.click('Confirmar cancelamento')
  await terminal.reach('SceneIFoodManager', ({ ifoodOrderList }) => ifoodOrderList.length === 2)
  expect(await terminal.rows('ifoodorder')).toContainEqual(
    expect.objectContaining({ cancellationreason: 'Item indisponível' }),
  )
})

test('a 99Food order is confirmed, loses an item, and its refund is answered', async () => {
  const id = await terminal.portal.order('4711')
  await terminal.portal.order('4713')
  await open('/Food99Manager', 'Pedido: 4713')
  const buttons = { '4713': ['Confirmar pedido', 'Pronto'], '4711': ['Confirmar pedido'] }
  for (const number of ['4713', '4711'] as const) {
    await select(number)
    for (const button of buttons[number]) await confirm(button)
    await terminal.see('Cancelar itens')
  }
  const actions = async () => (await terminal.portal.calls('/food99/order-action')).map(({ fields }) => fields.action)
  await expect.poll(actions, PATIENCE).toEqual(['confirm', 'ready', 'confirm'])
  await terminal.click('Cancelar itens')
  await terminal.click('Quantidade a cancelar')
  await terminal.type('1')
  await terminal.screenshot('food99-items.png')
  await terminal.page.focus('.modal-footer .btn-danger')
  await terminal.press('Enter')
  await terminal.see('R$ 19,50')
  await terminal.click('Imprimir pedido')
  const printed = async () => (await terminal.printer.jobs()).at(-1)?.lines.join('\n')
  await expect
    .poll(printed, PATIENCE)
    .toMatch(/RETIRADA: 4711.*\+1 Gelo.*VALOR TOTAL +R\$ 19,50.*Dinheiro +R\$ 18,50.*Troco para +R\$ 50,00/s)

  await terminal.portal.orderEvent(id, {
    refundRequest: { status: 'PENDING', reasons: [{ id: 1, description: 'Entregue certo' }] },
  })
  await terminal.see('O consumidor pediu o reembolso do pedido 4711')
  await terminal.click('Fechar')
  await terminal.page.setViewport({ width: 1024, height: 768 })
  await terminal.screenshot('food99-manager.png')
  await terminal.click('Responder reembolso')
  await terminal.click('Aceitar reembolso')
  await terminal.reach('SceneFood99Manager', ({ selectedFood99Order }) =>
    String(selectedFood99Order?.refundrequest).includes('ACCEPTED'),
  )
})

test('an order to be checked survives a power cut on the sale scene, and is finished there', async () => {
  await open('/Sale', 'REFRIGERANTE LATA')
  const payInCash = async () => {
    await terminal.action('FINISH_SALE')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await terminal.click('Dinheiro')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.press('Enter')
    await terminal.reachLines(0)
  }
  await payInCash()
  await terminal.see(/Confirmar o pedido no iFood\?.*Queijo prato/s)
  await terminal.click('Confirmar pedido')

  await open('/Food99Manager', 'Pedido: 4713')
  await select('4713')
  await confirm('Gerar cupom fiscal')
  await terminal.see('INFORME O PRODUTO')
  await terminal.evaluate(() => globalThis.shell?.request('flush_storage_data', undefined))
  await terminal.kill()
  await terminal.start()
  await terminal.reachLines(1)
  await payInCash()
  await terminal.see('Pedidos da 99Food')
  const reported = async () =>
    (await terminal.portal.records('food99order')).find(order => order.pickupCode === '4713')?.documentId
  await expect.poll(reported, PATIENCE).toBeTruthy()
  expect(await terminal.rows('document')).toContainEqual(
    expect.objectContaining({ iddocument: await reported(), total_document: 4.5 }),
  )
})

test('closing the cashier bills the confirmed orders and counts the others', async () => {
  await open('/Home', 'Sincronizar tudo')
  await terminal.click('Fechar caixa')
  await terminal.see('1 pedido(s) do iFood deste caixa ainda não viraram venda')
  expect((await terminal.rows('food99order')).filter(order => !order.iddocument)).toEqual([])
  expect(await terminal.rows('document')).toHaveLength(4)
  await terminal.click('Ver pedidos')
  await terminal.see('Pedido: 1004')
})

test('a 99Food order is cancelled with a described reason, and a forgotten one is concluded here', async () => {
  await open('/Food99Manager', 'Pedidos da 99Food')
  const id = await terminal.portal.order('4712')
  await terminal.see('Novo pedido da 99Food: 4712')
  await terminal.click('Fechar')
  await select('4712')
  await terminal.click('Cancelar pedido')
  await choose('Outro')
  await terminal.click('Descreva o motivo (obrigatório)')
  await terminal.type('Sem luz')
  await terminal.click('Confirmar cancelamento')
  await expect
    .poll(() => terminal.rows('food99order'), PATIENCE)
    .toContainEqual(expect.objectContaining({ idfood99order: id, cancellationreason: 'Outro motivo: Sem luz' }))

  await terminal.portal.clock(25 * 3600)
  await terminal.portal.script({ path: '/food99/order-status', times: null, body: { known: false } })
  await terminal.synchronize()
  await select('4713')
  await confirm('Verificar status')
  await terminal.click('Concluídos')
  await terminal.see('Concluído no PDV')
})

test('the cent that an order leaves open can be paid in cash', async () => {
  await open('/IFoodManager', 'Pedidos do iFood')
  await terminal.portal.order('1006')
  await terminal.see('Confirmar o pedido no iFood?')
  await terminal.click('Confirmar pedido')
  await select('1006')
  await confirm('Gerar cupom fiscal')
  await terminal.click('Dinheiro')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await terminal.see('Imprimir cupom fiscal')
  expect(await terminal.rows('document')).toContainEqual(expect.objectContaining({ total_document: 32.01 }))
})
