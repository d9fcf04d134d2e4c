/*
 * Gives the working day its stretches: a table from a name to a function that puts both checkouts
 * through one kind of trouble. The tills' dice choose purchases and mishaps, and the errands and
 * `ringUp` play them and keep the tally. Where one checkout hands something to the other, the
 * handing over is awaited first. What is scripted at the Portal outlasts the function, until its
 * caller resets it.
 */
import { sendEverything } from '../findRecordFaults'
import type { Dice } from '../monkey/Dice'
import {
  billComanda,
  billComandaOffline,
  billOrder,
  lookIntoComanda,
  moveCash,
  sellAndCancel,
  sellAndTakeBack,
  sellForVoucher,
  serveComanda,
  spendVoucher,
} from './errands'
import { choosePurchase, WAYS_WITHOUT_LINE } from './purchases'
import { type PowerCut, ringUp } from './ringUp'
import type { Till } from './Till'

/** A stretch of the day, which both checkouts work at once. `number` counts the day's hours from 1. */
type Hour = (tills: readonly Till[], number: number) => Promise<unknown>

const atEach =
  (work: (till: Till) => Promise<void>): Hour =>
  tills =>
    Promise.all(tills.map(work))

/**
 * The upper bound is drawn first, so short delays are the more frequent: 80 ms can come out of all
 * three bounds, 700 ms only out of 1000.
 */
const chooseCut = (dice: Dice): PowerCut => ({
  after: dice.chance(0.8) ? 'payment' : 'scan',
  ms: dice.between(0, dice.pick([100, 400, 1000])),
})

const dropLine = async ([{ terminal, count }]: readonly Till[]) => {
  // Both checkouts share one Portal, so scripting it through the first till takes the line from
  // both.
  await terminal.portal.script({ path: '*', times: Number.POSITIVE_INFINITY, drop: true })
  count('quedas da rede')
}

/** Above the demo store's own comandas. */
export const FIRST_COMANDA = 1000

const LOSABLE = ['/fiscal/transmit', '/synchronize/document', '/synchronize/cashiercontrol']

/** The day goes through these again and again. Between two of them the line is mended. */
export const HOURS: Record<string, Hour> = {
  pedidos: async (tills, number) => {
    // `billOrder` bills at the first till it is given, so the reversed copy lets each checkout
    // bill one of the two orders.
    const inTurn = tills[0].dice.chance(0.5) ? tills : [...tills].reverse()
    await billOrder(inTurn, 'ifood', `Maria ${number}`)
    await billOrder([...inTurn].reverse(), 'food99', `Paulo ${number}`)
  },

  'promoções e clube': atEach(async till => {
    await ringUp(till, choosePurchase(till, 'promotion'))
    await ringUp(till, choosePurchase(till, 'member'))
  }),

  comandas: async (tills, number) => {
    // Index by index, `tills` serves what `payers` bills, so each comanda crosses to the other
    // checkout. The cards stay apart between hours: hour 3 takes 1006 and 1007, hour 4 takes 1008
    // and 1009.
    const payers = [...tills].reverse()
    const comandas = payers.map((payer, index) => ({
      card: String(FIRST_COMANDA + number * tills.length + index),
      purchase: choosePurchase(payer, 'any'),
    }))
    await Promise.all(tills.map((till, index) => serveComanda(till, comandas[index].card, comandas[index].purchase)))
    await Promise.all(
      payers.map((till, index) => {
        const cut = till.dice.chance(0.3) ? { ...chooseCut(till.dice), after: 'payment' as const } : undefined
        return billComanda(till, comandas[index].card, comandas[index].purchase, cut)
      }),
    )
  },

  'comanda sem rede': async (tills, number) => {
    const [waiter, payer] = tills[0].dice.chance(0.5) ? tills : [...tills].reverse()
    const card = String(FIRST_COMANDA + number * tills.length)
    const purchase = choosePurchase(payer, 'any', payer.dice.pick(WAYS_WITHOUT_LINE))
    const late = choosePurchase(waiter, 'single')
    await serveComanda(waiter, card, purchase)
    await lookIntoComanda(payer, card, purchase)
    await payer.terminal.page.setOfflineMode(true)
    payer.count('quedas da rede')
    // Served once the payer is offline, so the payer's list lacks this line, and
    // `billComandaOffline` waits for just the lines seen before.
    await serveComanda(waiter, card, late, purchase.products.length)
    await billComandaOffline(payer, card, purchase)
    await payer.terminal.page.setOfflineMode(false)
    // The bill has to be sent first, for `billComanda` then waits for exactly one line.
    await sendEverything(payer.terminal)
    await payer.terminal.synchronize()
    // Only what was ordered during the payment is still due.
    await billComanda(waiter, card, late)
  },

  'sem rede': async (tills, number) => {
    await dropLine(tills)
    await atEach(async till => {
      const purchase = choosePurchase(till, 'any', till.dice.pick(WAYS_WITHOUT_LINE))
      await ringUp(till, purchase, till.dice.chance(0.3) ? chooseCut(till.dice) : undefined)
      await moveCash(till, 'bleed')
    })(tills, number)
  },

  'respostas perdidas': atEach(async till => {
    const { terminal, dice, count } = till
    for (const path of LOSABLE) await terminal.portal.script({ path, lose: true, times: dice.between(1, 2) })
    terminal.card.play(dice.pick([{ lose: true }, { message: 'Saldo insuficiente' }]))
    count('respostas perdidas')
    await ringUp(till, choosePurchase(till, 'any', dice.pick(['card', 'both'] as const)))
    await moveCash(till, 'reinforcement')
  }),

  'devoluções e cancelamentos': atEach(async till => {
    await sellAndTakeBack(till)
    await sellAndCancel(till)
  }),

  'vales-troca': async tills => {
    const vouchers = await Promise.all(tills.map(sellForVoucher))
    // The returns must be sent before the path is dropped below, or they would be held back with
    // the sales.
    await Promise.all(tills.map(({ terminal }) => sendEverything(terminal)))
    // The Portal hears of no sale, so it takes each voucher for unused until the hour is over.
    await tills[0].terminal.portal.script({
      path: '/synchronize/document',
      times: Number.POSITIVE_INFINITY,
      drop: true,
    })
    // Swaps the two, so each checkout spends the voucher that the other issued.
    vouchers.reverse()
    await Promise.all(
      tills.map((till, index) =>
        spendVoucher(till, vouchers[index], till.dice.chance(0.5) ? chooseCut(till.dice) : undefined),
      ),
    )
  },

  'quedas de energia': atEach(async till => {
    await ringUp(till, choosePurchase(till, 'any'), chooseCut(till.dice))
    // The movement may or may not be stored by then; `moveCash` counts the rows to find out.
    await moveCash(till, till.dice.pick(['bleed', 'reinforcement']), till.dice.between(0, 200))
  }),
}
