// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { sleep } from '@/helper/Function/sleep'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { server } from '@/sync/client/PortalClient'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { openRestaurant } from './preSaleFixture'

/** The same numbers for the same seed, between 0 and 1. */
function createDice(seed: number) {
  // A multiplicative generator: seed 1 gives the state 48271 and then about 0.0000225. The
  // products stay far below 2^53, so the arithmetic is exact and each night can be repeated. A
  // seed of 0 would stay 0.
  let state = seed
  return () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1 }
const TABLES = ['50', '51', '52']

test.each([1, 2, 3, 4])(
  'night %i: a waiter orders at any moment, and every dish is charged once',
  async seed => {
    const { open, sale, fill, dispatch, dialog } = await openRestaurant({
      settings: {
        store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
        fiscal: { active: true, documentSeries65: 1, nextDocumentNumber65: 1 },
        printer: { active: false },
      },
      records: { paymentmethod: [CASH], product: [{ idproduct: 'prato', name: 'Prato', active: 1 }] },
    })
    const roll = createDice(seed)
    const ordered: string[] = []
    let isOpen = true
    let count = 0
    const makeDish = (from: string) => {
      count += 1
      // The running count makes each name unique, which the checks at the end rely on. Prices run
      // from 5 to 11: dish 1 costs 6, dish 7 costs 5.
      return makeLine({ idproduct: 'prato', product_name: `${from} ${count}`, price: 5 + (count % 7) })
    }

    async function order() {
      const dish = makeDish('garçom')
      // Noted before the request is sent: an order that got lost on the way would then be missing
      // among the charged dishes.
      ordered.push(dish.product_name)
      const productdata = JSON.stringify(dish)
      const identificator = TABLES[Math.floor(roll() * TABLES.length)]
      // Up to 30 ms of delay lets the order land before, during or after the cashier's step.
      await sleep(roll() * 30)
      await server.post('/presale/product/insert', { identificator, productdata, quantity: 1 })
    }
    /** What the cashier does, and perhaps a waiter beside him. */
    const work = (step: () => Promise<unknown>) => Promise.all([step(), isOpen && roll() < 0.6 && order()])

    async function reachPayment() {
      while (sale().saleStatus !== STATUS_WAITING_PAYMENT_METHOD) {
        const told = dialog()
        await work(() => dispatch(goToPayment()))
        const refusal = dialog()
        // A save is refused when a waiter was faster. Only a dialog that this attempt opened is
        // answered, with its second button, and the loop tries again.
        if (refusal !== told && refusal?.title === 'Falha ao gravar comanda') await refusal.buttons[1]?.onClick?.()
      }
    }

    async function serve(number: string) {
      await work(() => open(number))
      // Sometimes the first table joins the bill, which for that table itself means opening it
      // twice.
      if (roll() < 0.3) await work(() => open(TABLES[0]))
      if (roll() < 0.5) await fill({ productList: [...sale().productList, makeDish('balcão')] })
      if (sale().productList.length === 0) return dispatch(resetSaleState())
      await reachPayment()
      // A bill given up keeps the waiter's dishes on the table for a later round; dishes entered
      // at the counter may disappear with it.
      if (isOpen && roll() < 0.3) return work(() => dispatch(cancelOpenSale(null)))
      await fill({ paymentList: [makePayment({ idpaymentmethod: 'cash', value: sale().totalFinal })] })
      await work(async () => expect(await dispatch(finalizeSale())).toBe(true))
      await dispatch(finishSaleEarly())
    }

    for (let bill = 0; bill < 10; bill += 1) await serve(TABLES[bill % TABLES.length] ?? '')
    // The last round takes no orders and gives up no bill, so whatever is left on the three tables
    // must be charged now.
    isOpen = false
    for (const number of TABLES) await serve(number)

    const charged = await db.documentproduct.toArray()
    const names = charged.map(line => line.product_name)
    expect(names.filter(name => name?.startsWith('garçom')).sort()).toEqual([...ordered].sort())
    // No name twice: neither a waiter's dish nor one from the counter was charged a second time.
    expect(new Set(names).size).toBe(names.length)
    const drawer = sumBy(await db.documentpayment.toArray(), ({ total_payment }) => total_payment)
    expect(roundDecimals(drawer, 2)).toBe(
      roundDecimals(
        sumBy(charged, ({ total_item }) => total_item),
        2,
      ),
    )
  },
  120_000,
)
