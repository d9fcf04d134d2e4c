// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { loadPreSale } from '@/order/presale/loadPreSale'
import { notifyPreSaleConfirmation } from '@/order/presale/notifyPreSaleConfirmation'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { checkRestoredSaleDuplicates } from '@/sale/engine/guard/duplicateSale'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { hurry } from '@/sync/openTestTerminal'
import { reconcileOfflinePresales } from '@/sync/upload/reconcileOfflinePresales'
import type { DocumentRecord } from '@/type/database'
import type { SaleChange } from '@/type/SceneSale'
import { resendDocumentToProduction } from './resendDocumentToProduction'
import { sendWaitingOrders } from './sendKitchenOrder'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1 }
const KITCHEN = { idcategory: 'lanches', active: 1, name: 'Lanches', idproductionplace: 'cozinha' }
const DISHES = ['coxinha', 'hamburguer', 'batata-frita']
const dish = (idproduct: string) => makeLine({ idproduct, product_name: idproduct, idcategory: 'lanches' })

async function openBar() {
  const bar = await openRestaurant({
    settings: {
      general: { allowOfflinePresalePayment: true, terminalNumber: 3 },
      presale: { printProductionPlace: 'presale_confirmation', generatePreSaleOnFinalizeSale: true },
      delivery: { active: true },
      waitsale: { active: true, activePortal: true },
      printer: { active: false },
      store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
      fiscal: { active: true, documentSeries65: 1, nextDocumentNumber65: 1 },
    },
    records: {
      category: [KITCHEN],
      paymentmethod: [CASH],
      product: DISHES.map(idproduct => ({ idproduct, name: idproduct, active: 1, idcategory: 'lanches' })),
    },
  })
  const { portal, sale, fill, dispatch } = bar
  await portal.records('productionplace', [{ reference: 'cozinha', name: 'Cozinha' }])
  return {
    ...bar,
    add: (idproduct: string) => fill({ productList: [...sale().productList, dish(idproduct)] }),
    async putAway() {
      await dispatch(handleSaleKeyPress({ keyAction: 'SAVE_PRESALE' }))
      await expect.poll(() => sale().productList).toEqual([])
    },
    async pay() {
      await dispatch(goToPayment())
      await fill({ paymentList: [makePayment({ value: sale().totalFinal })] })
      expect(await dispatch(finalizeSale())).toBe(true)
      await dispatch(finishSaleEarly())
    },
    setLine(isUp: boolean) {
      vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isUp)
      return portal.script(isUp ? undefined : { path: '/*', times: null, drop: true })
    },
    /** Everything that the kitchen's printer got. */
    async tickets() {
      const requests = await portal.records('request')
      const papers = requests.map(({ input }) =>
        Buffer.from((input as { content: string }).content, 'base64').toString(),
      )
      return papers.flatMap(paper => paper.match(/\d+ x .*/g) ?? []).sort()
    },
  }
}
type Bar = Awaited<ReturnType<typeof openBar>>

const startPreSale = (fields: SaleChange) => async (bar: Bar) => {
  await bar.dispatch(updateSaleReducer(fields))
  await bar.open('50')
}
const ROADS: { name: string; start: (bar: Bar) => Promise<unknown>; canWait: boolean }[] = [
  { name: 'a direct sale', start: async () => {}, canWait: false },
  { name: 'a comanda', start: startPreSale({ preSaleType: 'default' }), canWait: true },
  { name: 'a delivery order', start: startPreSale({ preSaleType: 'delivery' }), canWait: true },
  { name: 'a parked sale', start: startPreSale({ preSaleType: 'wait' }), canWait: true },
]
const LINES = [
  { line: 'up', breakLine: async () => {}, notice: undefined },
  { line: 'down', breakLine: (bar: Bar) => bar.setLine(false), notice: 'Falha ao enviar pedido para preparo.' },
  {
    line: 'losing answers',
    breakLine: async ({ portal }: Bar) => {
      for (const path of ['/presale/update', '/presale/document/print', '/presale/notify-confirmation'])
        await portal.script({ path, lose: true })
    },
    notice: 'Falha ao enviar pedido para preparo.',
  },
]
const CASES = ROADS.flatMap(road => LINES.map(line => ({ ...road, ...line })))

test.each(CASES)(
  '$name, the line $line: each dish is on one kitchen ticket',
  async ({ start, canWait, breakLine, notice }) => {
    const bar = await openBar()
    await start(bar)
    await bar.add('coxinha')
    if (canWait) {
      await bar.putAway()
      await start(bar)
    }
    await bar.add('hamburguer')
    await breakLine(bar)
    await bar.add('batata-frita')
    await bar.pay()
    await expect.poll(() => bar.dialog()?.title).toBe(notice)
    await bar.setLine(true)
    await vi.waitFor(async () => {
      await bar.dispatch(sendWaitingOrders())
      await bar.dispatch(reconcileOfflinePresales())
      expect(await bar.tickets()).toEqual(['1 x batata-frita', '1 x coxinha', '1 x hamburguer'])
    }, 10_000)
    await bar.dispatch(sendWaitingOrders())
    expect(await bar.tickets()).toHaveLength(3)
  },
  60_000,
)

test.each([
  { name: 'before the kitchen heard of it is made after the restart', number: null, tickets: ['1 x hamburguer'] },
  { name: 'once the kitchen knew is not made again', number: '31', tickets: [] },
])('what was sold as the power went, $name', async ({ number, tickets }) => {
  const bar = await openBar()
  await bar.add('hamburguer')
  const row = { iddocument: 'paid', created: new Date(), operation: 'sale', presale_identificator: number }
  const registered = { status: 'active', document_number: 8, sale_attempt_id: bar.sale().saleAttemptId }
  await db.table('document').add({ ...row, ...registered })
  await db.table('documentproduct').add({ ...dish('hamburguer'), iddocumentproduct: 'line', iddocument: 'paid' })
  expect(await bar.dispatch(checkRestoredSaleDuplicates())).toBe(true)
  expect(await bar.tickets()).toEqual(tickets)
})

test('a parked sale is called by a number that no comanda has', async () => {
  const bar = await openBar()
  await startPreSale({ preSaleType: 'wait' })(bar)
  await bar.add('hamburguer')
  await bar.pay()
  expect(await db.document.toArray()).toMatchObject([{ presale_identificator: '31' }])
})

test.each([
  {
    name: 'was cancelled meanwhile',
    settle:
      ({ iddocument }: DocumentRecord) =>
      () =>
        db.document.update(iddocument, { status: 'cancelled' }),
    tickets: [],
  },
  { name: 'the operator sends by hand', settle: resendDocumentToProduction, tickets: ['1 x hamburguer'] },
])('an order that waits for the line and $name is not sent again', async ({ settle, tickets }) => {
  const bar = await openBar()
  await bar.setLine(false)
  await bar.add('hamburguer')
  await bar.pay()
  await bar.setLine(true)
  const [document] = await db.document.toArray()
  if (document) await bar.dispatch<Promise<unknown>>(settle(document))
  await bar.dispatch(sendWaitingOrders())
  expect(await bar.tickets()).toEqual(tickets)
})

test.each([
  { name: 'whose answer was lost', rule: { lose: true }, minutes: 0, tickets: 1 },
  { name: 'that the Portal had no time for', rule: { status: 503 }, minutes: 0, tickets: 0 },
  { name: 'that waited half an hour for the line', rule: { drop: true }, minutes: 31, tickets: 0 },
])('an order $name goes again only by hand', async ({ rule, minutes, tickets }) => {
  const { portal, add, pay, dispatch, ...bar } = await openBar()
  await add('hamburguer')
  await portal.script({ path: '/presale/document/print', ...rule })
  if (minutes > 0) await portal.script({ path: '/status', drop: true })
  await pay()
  await expect.poll(() => bar.dialog()?.title).toBe('Falha ao enviar pedido para preparo.')
  vi.setSystemTime(Date.now() + minutes * 60_000)
  onTestFinished(() => void vi.useRealTimers())
  await dispatch(sendWaitingOrders())
  expect(await bar.tickets()).toHaveLength(tickets)

  const sendNow = bar.dialog()?.buttons?.find(({ text }) => text === 'Enviar agora')
  expect(Boolean(sendNow)).toBe(minutes === 0)
  await sendNow?.onClick?.()
  expect(await bar.tickets()).toHaveLength(tickets + Number(minutes === 0))
})

test('what a waiter has not concluded is made too when the Portal is in trouble as the comanda is paid', async () => {
  const bar = await openBar()
  const { portal, dispatch, tickets } = bar
  await startPreSale({ preSaleType: 'default' })(bar)
  const [comanda] = (await portal.records('presale')).filter(({ identificator }) => identificator === '50')
  await portal.records('presale', [{ ...comanda, products: [dish('coxinha')] }])
  await dispatch(loadPreSale())
  await bar.add('hamburguer')
  await portal.script({ path: '/presale/notify-confirmation', status: 503 })
  await bar.pay()
  await expect.poll(() => bar.dialog()?.title).toBe('Falha ao enviar pedido para preparo.')
  await dispatch(sendWaitingOrders())
  expect(await tickets()).toEqual(['1 x coxinha', '1 x hamburguer'])
})

test('what a waiter concludes while the line is down is made once it is back, a quarter of an hour later', async () => {
  const { portal, fill, dispatch, setLine, tickets } = await openBar()
  await portal.records('presale', [{ idpresale: 'comanda-7', products: [dish('coxinha')] }])
  await fill({ selectedPreSale: { idpresale: 'comanda-7', identificator: '7' } })
  await setLine(false)
  const stopHurrying = hurry()
  await dispatch(notifyPreSaleConfirmation())
  stopHurrying()
  await setLine(true)
  vi.setSystemTime(Date.now() + 15 * 60_000)
  onTestFinished(() => void vi.useRealTimers())
  expect(await tickets()).toEqual([])
  await dispatch(sendWaitingOrders())
  expect(await tickets()).toEqual(['1 x coxinha'])
})
