import type { Dice } from '../monkey/Dice'
import { billComanda, billOrder, moveCash, sellAndCancel, sellAndTakeBack, serveComanda } from './errands'
import { choosePurchase } from './purchases'
import { type PowerCut, ringUp } from './ringUp'
import type { Till } from './Till'

/** A stretch of the day, which both checkouts work at once. `number` counts the day's hours from 1. */
type Hour = (tills: readonly Till[], number: number) => Promise<unknown>

const atEach =
  (work: (till: Till) => Promise<void>): Hour =>
  tills =>
    Promise.all(tills.map(work))

const chooseCut = (dice: Dice): PowerCut => ({
  after: dice.chance(0.8) ? 'payment' : 'scan',
  ms: dice.between(0, dice.pick([100, 400, 1000])),
})

const dropLine = async ([{ terminal, count }]: readonly Till[]) => {
  await terminal.portal.script({ path: '*', times: Number.POSITIVE_INFINITY, drop: true })
  count('quedas da rede')
}

/** Above the demo store's own comandas. */
export const FIRST_COMANDA = 1000

const LOSABLE = ['/fiscal/transmit', '/synchronize/document', '/synchronize/cashiercontrol']

/** The day goes through these again and again. Between two of them the line is mended. */
export const HOURS: Record<string, Hour> = {
  pedidos: async (tills, number) => {
    const inTurn = tills[0].dice.chance(0.5) ? tills : [...tills].reverse()
    await billOrder(inTurn, 'ifood', `Maria ${number}`)
    await billOrder([...inTurn].reverse(), 'food99', `Paulo ${number}`)
  },

  'promoções e clube': atEach(async till => {
    await ringUp(till, choosePurchase(till.dice, 'promotion'))
    await ringUp(till, choosePurchase(till.dice, 'member'))
  }),

  comandas: async (tills, number) => {
    const comandas = tills.map(({ dice }, index) => ({
      card: String(FIRST_COMANDA + number * tills.length + index),
      purchase: choosePurchase(dice, 'any'),
    }))
    await Promise.all(tills.map((till, index) => serveComanda(till, comandas[index].card, comandas[index].purchase)))
    comandas.reverse()
    await Promise.all(
      tills.map((till, index) => {
        const cut = till.dice.chance(0.3) ? { ...chooseCut(till.dice), after: 'payment' as const } : undefined
        return billComanda(till, comandas[index].card, comandas[index].purchase, cut)
      }),
    )
  },

  'sem rede': async (tills, number) => {
    await dropLine(tills)
    await atEach(async till => {
      await ringUp(till, choosePurchase(till.dice, 'any'), till.dice.chance(0.3) ? chooseCut(till.dice) : undefined)
      await moveCash(till, 'bleed')
    })(tills, number)
  },

  'respostas perdidas': atEach(async till => {
    const { terminal, dice, count } = till
    for (const path of LOSABLE) await terminal.portal.script({ path, lose: true, times: dice.between(1, 2) })
    terminal.card.play(dice.pick([{ lose: true }, { message: 'Saldo insuficiente' }]))
    count('respostas perdidas')
    await ringUp(till, choosePurchase(dice, 'any', dice.pick(['card', 'both'] as const)))
    await moveCash(till, 'reinforcement')
  }),

  'devoluções e cancelamentos': atEach(async till => {
    await sellAndTakeBack(till)
    await sellAndCancel(till)
  }),

  'quedas de energia': atEach(till => ringUp(till, choosePurchase(till.dice, 'any'), chooseCut(till.dice))),
}
