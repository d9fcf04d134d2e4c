// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { loadPreSale } from '@/order/presale/loadPreSale'
import { notifyPreSaleConfirmation } from '@/order/presale/notifyPreSaleConfirmation'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { reconcileOfflinePresales } from '@/sync/upload/reconcileOfflinePresales'
import type { SaleChange } from '@/type/SceneSale'
import { resendDocumentToProduction } from './resendDocumentToProduction'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1 }
/**
 * Each dish reaches a printer through this chain: its category 'lanches' names the production
 * place 'cozinha', which openBar also records at the portal. Break one link and the kitchen gets
 * no ticket.
 */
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
    // fill is given the whole list, so the lines already entered have to be repeated before the
    // new one.
    add: (idproduct: string) => fill({ productList: [...sale().productList, dish(idproduct)] }),
    async putAway() {
      await dispatch(handleSaleKeyPress({ keyAction: 'SAVE_PRESALE' }))
      // Saving may go on after the key press is handled; an empty product list shows that the sale
      // has been put away and the next one can start.
      await expect.poll(() => sale().productList).toEqual([])
    },
    async pay() {
      await dispatch(goToPayment())
      // The total is read after goToPayment, so the single payment covers exactly what the sale
      // asks for at that point.
      await fill({ paymentList: [makePayment({ value: sale().totalFinal })] })
      expect(await dispatch(finalizeSale())).toBe(true)
      await dispatch(finishSaleEarly())
    },
    setLine(isUp: boolean) {
      // The browser's flag and the portal's answers change together, so code sees the line down
      // whether it checks onLine or just sends a request.
      vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isUp)
      return portal.script(isUp ? undefined : { path: '/*', times: null, drop: true })
    },
    /** Everything that the kitchen's printer got. */
    async tickets() {
      const requests = await portal.records('request')
      // The printed content is base64. Lines such as "1 x coxinha" are picked out of each paper,
      // and a paper without any adds nothing. Repeats are kept, so a dish that is cooked twice
      // shows up twice; sorting makes the order of printing irrelevant.
      const papers = requests.map(({ input }) =>
        Buffer.from((input as { content: string }).content, 'base64').toString(),
      )
      return papers.flatMap(paper => paper.match(/\d+ x .*/g) ?? []).sort()
    },
  }
}
type Bar = Awaited<ReturnType<typeof openBar>>

/**
 * Called again after putAway, it opens the same number 50 and so brings the saved presale back.
 */
const startPreSale = (fields: SaleChange) => async (bar: Bar) => {
  await bar.dispatch(updateSaleReducer(fields))
  await bar.open('50')
}
/**
 * canWait tells whether the sale can be put away and reopened between two dishes, which a direct
 * sale cannot.
 */
const ROADS: { name: string; start: (bar: Bar) => Promise<unknown>; canWait: boolean }[] = [
  { name: 'a direct sale', start: async () => {}, canWait: false },
  { name: 'a comanda', start: startPreSale({ preSaleType: 'default' }), canWait: true },
  { name: 'a delivery order', start: startPreSale({ preSaleType: 'delivery' }), canWait: true },
  { name: 'a parked sale', start: startPreSale({ preSaleType: 'wait' }), canWait: true },
]

// Where the sale can wait, coxinha is entered before it is put away and hamburguer after it is
// reopened. Paying must then add the second dish without sending the first again.
test.each(ROADS)('$name: each dish is on one kitchen ticket', async ({ start, canWait }) => {
  const bar = await openBar()
  await start(bar)
  await bar.add('coxinha')
  if (canWait) {
    await bar.putAway()
    await start(bar)
  }
  await bar.add('hamburguer')
  await bar.pay()
  await expect.poll(bar.tickets).toEqual(['1 x coxinha', '1 x hamburguer'])
  expect(bar.dialog()).toBeUndefined()
})

test.each(ROADS)(
  '$name that is paid without the line is told, and made once the operator sends it',
  async ({ start }) => {
    const bar = await openBar()
    await start(bar)
    // Cut after the start, so that a presale is opened with the line up and just the dish and the
    // payment happen without it.
    await bar.setLine(false)
    await bar.add('hamburguer')
    await bar.pay()
    await expect
      .poll(() => bar.dialog()?.text)
      .toMatch(/^Sem internet: o pedido \d+ não foi enviado.*"Enviar ao preparo"/)
    await bar.setLine(true)
    await bar.dispatch(reconcileOfflinePresales())
    // The line is back and the offline presales are reconciled, yet nothing may print by itself:
    // the operator was told to send the order, and a second ticket would have it cooked twice.
    expect(await bar.tickets()).toEqual([])

    const [document] = await db.document.toArray()
    // The check is there for the type. Without a document nothing is sent, and the next
    // expectation fails.
    if (document) await bar.dispatch(resendDocumentToProduction(document))
    expect(await bar.tickets()).toEqual(['1 x hamburguer'])
  },
)

test('a parked sale is called by a number that no comanda has', async () => {
  const bar = await openBar()
  await startPreSale({ preSaleType: 'wait' })(bar)
  await bar.add('hamburguer')
  await bar.pay()
  // Terminal number 3 followed by the day's first sequence: no stored number starts with 3, so the
  // highest stays 0 and 0 + 1 gives '31'. The 50 it was parked under is not kept.
  expect(await db.document.toArray()).toMatchObject([{ presale_identificator: '31' }])
})

test('what a waiter has not concluded is made when the comanda is paid', async () => {
  const bar = await openBar()
  const { portal, dispatch, tickets } = bar
  await startPreSale({ preSaleType: 'default' })(bar)
  const [comanda] = (await portal.records('presale')).filter(({ identificator }) => identificator === '50')
  // The dish is written straight into the portal's record, as if entered elsewhere, and
  // loadPreSale then brings it into this sale. Payment is what has to send it to the kitchen.
  await portal.records('presale', [{ ...comanda, products: [dish('coxinha')] }])
  await dispatch(loadPreSale())
  await bar.pay()
  await expect.poll(tickets).toEqual(['1 x coxinha'])
})

test('a waiter whose "Concluir" fails is told, and touches it again', async () => {
  const { portal, fill, dispatch, sale, tickets } = await openBar()
  await portal.records('presale', [{ idpresale: 'comanda-7', products: [dish('coxinha')] }])
  const conclude = async () => {
    // Selected anew on each run, because concluding clears the selection even when the portal
    // fails, as the expectation below checks.
    await fill({ selectedPreSale: { idpresale: 'comanda-7', identificator: '7' } })
    await dispatch(notifyPreSaleConfirmation())
    expect(sale().selectedPreSale).toBeNull()
  }
  // Meant for a single request: the second attempt gets through without the script being reset,
  // whereas setLine passes times: null to keep its failure going.
  await portal.script({ path: '/presale/notify-confirmation', status: 503 })
  await conclude()
  expect(await tickets()).toEqual([])
  await conclude()
  expect(await tickets()).toEqual(['1 x coxinha'])
})
