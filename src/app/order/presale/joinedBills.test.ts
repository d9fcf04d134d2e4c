// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { sumBy } from '@/helper/Function/lists'
import { addPayment } from '@/payment/entry/addPayment'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { makeLine } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { toCents } from '@/sale/totals/splitCents'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { openRestaurant } from './preSaleFixture'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1 } as const
/**
 * Each guest differs in name, document, note or seller, with some of them null, so details that
 * slip from one comanda to another show up.
 */
const GUESTS: Record<string, Partial<PreSale>> = {
  7: { customername: 'João', customercpfcnpj: '248.153.602-94', note: 'Aniversário', iduserseller: 'ana' },
  12: { customername: 'Rita', customercpfcnpj: null, note: 'Alergia a camarão', iduserseller: 'caio' },
  15: { customername: null, customercpfcnpj: '529.982.247-25', note: null, iduserseller: 'ana' },
}

/** Numbers below `limit`, the same in every run of the seed. */
function createDice(seed: number) {
  // The product stays far below 2^53, so the arithmetic is exact. Seed 1 gives 48271 first, and
  // `roll(3)` is then 1; seed 0 would stay 0 for good.
  let state = seed
  return (limit: number) => {
    state = (state * 48271) % 2147483647
    return state % limit
  }
}

test.each([1, 2, 3])(
  'evening %i: joined, paid in parts, given up and opened again, each comanda stays its guest’s',
  async seed => {
    const roll = createDice(seed)
    const { portal, open, sale, dispatch, onPortal } = await openRestaurant({ records: { paymentmethod: [CASH] } })
    const ordered: Record<string, string[]> = {}
    const order = async (number: string, idproduct: string) => {
      // The lines already on the Portal are kept and one is added, as when a waiter orders while
      // no sale is open.
      const products = [
        ...(((await onPortal(number))?.products ?? []) as SaleProduct[]),
        makeLine({ idproduct, price: 7.35 }),
      ]
      // The product id serves as the stamp, too: it differs in every round, so each order counts
      // as a change.
      await portal.records('presale', [{ idpresale: `comanda-${number}`, update: idproduct, products }])
      ordered[number] = products.map(line => line.idproduct)
    }
    for (const [number, guest] of Object.entries(GUESTS)) {
      await portal.records('presale', [{ idpresale: `comanda-${number}`, ...guest }])
      await order(number, 'first')
    }
    let paid = 0
    for (let round = 0; round < 8; round += 1) {
      await order(Object.keys(GUESTS)[roll(3)] ?? '7', `round-${round}`)
      // The random comparator shuffles the comandas, so that the first one opened, and with it the
      // selected one, varies.
      const numbers = Object.keys(GUESTS).sort(() => roll(3) - 1)
      // Opens one to three comandas into the same bill.
      for (const number of numbers.slice(0, 1 + roll(3))) await open(number)
      await dispatch(goToPayment())
      // Less than the whole rest: of 1470 cents at most 1469 are paid. With nothing left, `|| 1`
      // makes the part 0, where a limit of 0 would give NaN.
      const part = roll(toCents(sale().totalRemaining) || 1)
      if (part > 0) {
        await dispatch(selectPaymentMethod(0))
        await dispatch(addPayment({ paymentValue: part / 100 }))
      }
      // 0 takes the new payment back and puts the bill away, 1 gives the sale up, 2 puts it away
      // with the payment. Only 2 leaves money on the comandas, so only then does `paid` grow.
      const end = roll(3)
      if (end === 0 && part > 0) {
        dispatch(cancelPayment(sale().paymentList.length - 1))
        // The cancellation isn't awaited, so the sale must reach this status before the bill is
        // put away.
        await expect.poll(() => sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
      }
      if (end === 1) await dispatch(cancelOpenSale(null))
      else await dispatch(putPreSaleAway())
      if (end === 2) paid += part

      const comandas = await Promise.all(Object.keys(GUESTS).map(onPortal))
      const paidOf = (comanda: Record<string, unknown> | undefined) =>
        sumBy((comanda?.payments ?? []) as SalePayment[], payment => toCents(payment.value))
      // Compared in whole cents, so rounding while splitting a payment can neither lose nor add
      // one.
      expect(sumBy(comandas, paidOf)).toBe(paid)
      for (const comanda of comandas) {
        const lines = (comanda?.products ?? []) as SaleProduct[]
        expect(comanda).toMatchObject(GUESTS[String(comanda?.identificator)] ?? {})
        expect(lines.map(line => line.idproduct)).toEqual(ordered[String(comanda?.identificator)])
        // The sum over all comandas would still be right if one guest's money landed on another's;
        // this limit is per comanda.
        expect(paidOf(comanda)).toBeLessThanOrEqual(sumBy(lines, line => toCents(line.price * line.quantity)))
      }
    }
  },
)

test("who pays for a friend pays his own comanda, too, where the friend's opens at the second try", async () => {
  const { portal, open, sale } = await openRestaurant()
  await open('7')
  const own = sale().totalFinal
  await portal.script({ path: '/presale/product/list', status: 500 })
  await open('12')
  // The failed opening leaves the first bill as it was: same total, same single presale.
  expect(sale()).toMatchObject({ totalFinal: own, preSaleListForPayment: [{ identificator: '7' }] })
  await open('12')
  expect(sale().preSaleListForPayment).toMatchObject([{ identificator: '7' }, { identificator: '12' }])
  expect(sale().totalFinal).toBeGreaterThan(own)
})
