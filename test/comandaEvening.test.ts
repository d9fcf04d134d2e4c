/** A Friday night: two checkouts and a waiter's pad on one Portal, each busy with other guests at the same time. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { randomFrom } from '../bench/randomFrom'
import type { AppState } from '../src/app/core/store'
import type { SalePayment } from '../src/app/type/SalePayment'
import type { SaleProduct } from '../src/app/type/SaleProduct'
import type { PreSale } from '../src/app/type/SceneSale'
import { openTerminal, type Terminal } from './terminal'

const ROUNDS = 5
/**
 * With the seed fixed, each run draws the same joins, portions and give-ups, so a failing round
 * can be repeated. A different seed or order of draws gives another evening.
 */
const SEED = 40
const JUICE = '108'
/**
 * What each comanda must still carry after every round. The nulls are checked too, so a name or
 * document leaking from a comanda joined on the same bill is caught.
 */
const GUESTS: Record<string, Partial<PreSale>> = {
  7: { customername: 'João', customercpfcnpj: '248.153.602-94', note: 'Aniversário', iduserseller: 'ana' },
  12: { customername: 'Rita', customercpfcnpj: null, note: 'Alergia a camarão', iduserseller: 'caio' },
  15: { customername: null, customercpfcnpj: '529.982.247-25', note: null, iduserseller: 'ana' },
  21: { customername: 'Bia', customercpfcnpj: '316.749.250-34', note: 'Mesa da janela', iduserseller: null },
}
const NUMBERS = Object.keys(GUESTS)

const checkouts: Terminal[] = []
let pad: Terminal

/**
 * Money is compared as whole cents because fractions drift: 19.99 * 100 gives 1998.9999999999998,
 * which rounds to 1999.
 */
const toCents = (value: unknown) => Math.round(Number(value) * 100)
const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)
const rest = (terminal: Terminal) => terminal.reach('HelperLoading', veil => !veil.show)

/**
 * Reads the Portal and not a terminal, since the Portal is where the work of all three meets.
 * Cancelled lines are left out. A comanda that has vanished becomes an empty object with zero
 * totals, and the comparison with its guest then fails.
 */
async function readComandas() {
  const rows = await pad.portal.records('presale')
  return NUMBERS.map(number => {
    const comanda = rows.find(({ identificator }) => identificator === number) ?? {}
    const lines = ((comanda.products ?? []) as SaleProduct[]).filter(line => !line.cancelled)
    const payments = (comanda.payments ?? []) as SalePayment[]
    return {
      number,
      comanda,
      served: sum(lines.map(line => line.quantity)),
      total: sum(lines.map(line => toCents(line.price * line.quantity))),
      paid: sum(payments.map(payment => toCents(payment.value))),
    }
  })
}

async function serveJuice(number: string) {
  await pad.click(`Opções de ${number}`)
  await pad.click('Incluir produtos')
  await pad.click('Pesquise pelo produto...')
  const count = (sale: AppState['SceneSale']) => Number(sale.selectedPreSale?.totalquantity ?? 0)
  // Taken before the juice is typed, so that the wait below is for this item and not for one
  // served earlier.
  const before = count(await pad.state('SceneSale'))
  await pad.type(JUICE)
  await pad.press('Enter')
  // The notice of the juice before may still be there.
  await pad.reach('SceneSale', sale => count(sale) === before + 1)
  await rest(pad)
  await pad.click('Concluir')
  await pad.see('Unir comandas')
}

async function openBill(checkout: Terminal, numbers: string[]) {
  for (const number of numbers) {
    await checkout.action('START_PRESALE')
    await checkout.reachStatus('STATUS_WAITING_PRESALE_IDENTIFICATOR')
    await checkout.type(number)
    await checkout.press('Enter')
    await checkout.reach('SceneSale', sale => sale.preSaleListForPayment.at(-1)?.identificator === number)
    await rest(checkout)
  }
  await checkout.action('FINISH_SALE')
  await checkout.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
}

/** Answers what was paid, in cents. */
async function payPart(checkout: Terminal, portion: number): Promise<number> {
  const { totalRemaining } = await checkout.state('SceneSale')
  // Rounded down, and the portion stays below 0.9, so something is always left to pay and the sale
  // never completes: 1995 cents at 0.5 pays 997. At zero cents the method is not even opened.
  const cents = Math.floor(toCents(totalRemaining) * portion)
  if (cents === 0) return 0
  await checkout.click('DINHEIRO')
  await checkout.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await checkout.type(String(cents))
  await checkout.press('Enter')
  await checkout.reach('SceneSale', sale => toCents(sale.totalRemaining) === toCents(totalRemaining) - cents)
  await checkout.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  return cents
}

async function endBill(checkout: Terminal, isGivenUp: boolean) {
  await rest(checkout) // the payment is being saved
  if (isGivenUp) {
    await checkout.press('Escape')
    await checkout.reachStatus('STATUS_WAITING_PRODUCT')
    await checkout.action('CANCEL_OPEN_SALE')
    await checkout.reachStatus('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
    await checkout.press('Enter')
  } else {
    await checkout.action('SAVE_PRESALE')
  }
  // The status alone would not do: on the way to giving up, the sale already waits for a product
  // while the comanda is still open.
  await checkout.reach('SceneSale', sale => sale.saleStatus === 'STATUS_WAITING_PRODUCT' && !sale.selectedPreSale)
  await rest(checkout)
}

beforeAll(async () => {
  const presale = { active: true, activeRemotePrinter: false }
  const counter = { saleModel: 'SALEMODEL_TRADITIONAL', operator: 'sup', settings: { presale } }
  const first = await openTerminal(counter)
  checkouts.push(first)
  const { portal } = first
  await portal.records(
    'presale',
    NUMBERS.map(number => ({ idpresale: `comanda-${number}`, ...GUESTS[number] })),
  )
  // Shares the Portal created with the first checkout, as the pad does. The guests are written
  // before these two open.
  checkouts.push(await openTerminal({ ...counter, portal }))
  pad = await openTerminal({ portal, saleModel: 'SALEMODEL_PRESALECOLLECTOR', settings: { presale } })
}, 300_000)
afterAll(async () => {
  // The first checkout brought the Portal that the others use, so it is closed last. The pad may
  // be undefined if an earlier opening failed.
  for (const terminal of [pad, ...checkouts.reverse()]) await terminal?.close()
})

test('joined, paid in parts, given up and opened again, each comanda stays its guest’s', async () => {
  await serveJuice('21') // an empty comanda has nothing to pay
  const random = randomFrom(SEED)
  const served = Object.fromEntries((await readComandas()).map(comanda => [comanda.number, comanda.served]))
  let paid = 0
  for (let round = 0; round < ROUNDS; round += 1) {
    // Each number gets a random rank and is sorted by it. The first goes to the waiter; the other
    // three are split one and two, or two and one, between the checkouts, so no comanda is handled
    // in two places at once.
    const [thirsty = '', ...others] = NUMBERS.map(number => ({ number, rank: random() }))
      .sort((one, other) => one.rank - other.rank)
      .map(({ number }) => number)
    const joined = 1 + Math.floor(random() * 2)
    const bills = [others.slice(0, joined), others.slice(joined)]
    // All draws are made before the parallel work starts; drawing inside it would let timing
    // decide the numbers.
    const plans = bills.map(numbers => ({ numbers, portion: random() * 0.9, isGivenUp: random() < 0.4 }))
    const work = async ({ numbers, portion, isGivenUp }: (typeof plans)[number], checkout: Terminal) => {
      await openBill(checkout, numbers)
      const cents = await payPart(checkout, portion)
      await endBill(checkout, isGivenUp)
      // A payment given up must leave no trace on the Portal, so it adds nothing to the expected
      // sum.
      return isGivenUp ? 0 : cents
    }
    const [taken] = await Promise.all([
      Promise.all(checkouts.map((checkout, index) => work(plans[index] as (typeof plans)[number], checkout))),
      serveJuice(thirsty),
    ])
    paid += sum(taken)
    served[thirsty] = (served[thirsty] ?? 0) + 1

    const comandas = await readComandas()
    for (const { number, comanda, served: lines, total, paid: paidHere } of comandas) {
      expect(comanda, JSON.stringify(plans)).toMatchObject(GUESTS[number] ?? {})
      expect([number, lines]).toEqual([number, served[number]])
      expect(paidHere).toBeLessThanOrEqual(total)
    }
    // How a part payment is shared between joined comandas is left open. Only the sum is fixed,
    // while the check above keeps each one from being paid beyond its total.
    expect(sum(comandas.map(comanda => comanda.paid))).toBe(paid)
  }
}, 600_000)
