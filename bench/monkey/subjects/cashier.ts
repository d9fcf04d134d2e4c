/*
 * Moves cash in and out of the drawer at the counters and audits the result. The answers open a
 * movement, fill in whichever prompt is showing, and throw in hasty keys or a power cut. When the
 * cash limit blocks selling, `sells` and `waysOut` both turn to `emptyDrawer`, which walks through
 * a whole bleed. `check` joins two separate audits: one of the movements themselves, one of the
 * cash paid out for returns.
 */
import type { CashierControlMovementRecord as Movement } from '../../../src/app/type/database'
import type { Terminal } from '../../../test/terminal'
import { action, amount, enter, inOrder, move, powerCut, press, rush, touch } from '../moves'
import { readBooks, sumCents } from '../readBooks'
import type { View } from '../readView'
import type { CreateSubject, Move } from '../Subject'
import { COUNTERS } from './counter'

/** Money into the drawer and out of it, its history, and the limit that stops the selling. */
export const cashier: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel)) return null
  const maxCashForBleed = dice.pick([null, null, 200])
  const switches = {
    // A mere warning stands over the next customer after each sale.
    ...dice.switches(0.8, 'blockOnBleedLimit'),
    ...dice.switches(0.5, 'showBalanceOnBleed', 'askMovementConfirmation'),
  }
  return {
    store: { settings: { cashier: { maxCashForBleed, ...switches } } },
    answers: {
      STATUS_WAITING_PRODUCT: view => [[view.needsBleed ? 500 : 1, action('CASHIER_MOVEMENT')]],
      STATUS_MOVING_CASHIER: view => {
        // An amount still at zero means that nothing has been typed yet. Once it is filled, the
        // weight of 30 falls to 0 and the confirming moves take over.
        const isAmountOpen = /valor a ser movimentado\s+R\$\s0,00/i.test(view.text)
        // The description's prompt can share the screen with the one for a person's CPF; the
        // second test keeps the text out of that field.
        const isDescriptionOpen = /descrição do/i.test(view.text) && !/CPF da pessoa/i.test(view.text)
        return [
          [isAmountOpen ? 30 : 0, amount(view, dice.pick([0.01, 20, 50, 999]))],
          [isDescriptionOpen ? 30 : 0, enter('Gelo')],
          [4, press('Enter')],
          [4, press('ArrowRight', 'Enter')],
          [20, touch(view, /^confirmar (sangria|reforço|recebimento|pagamento)/i, dice.pick([1, 2]))],
          [1, rush('Enter', 'Enter', dice.pick(['Enter', 'Escape', 'F2'] as const))],
          [1, action('REPRINT_SALE')],
          [0.1, powerCut(dice.between(10, 200))],
        ]
      },
      STATUS_VIEWING_CASHIER_HISTORY: () => [
        [2, inOrder(press('ArrowDown'), action(dice.pick(['REPRINT_SALE', 'DELETE_CASHIER_MOVEMENT'])))],
        [2, press('Escape')],
      ],
    },
    // The counter's own `sells` gives no move while a bleed is needed, so this one has to supply
    // it. It does so at the first status alone, where the movement can be opened.
    sells: view => (view.needsBleed && view.status === view.firstStatus ? emptyDrawer(view) : undefined),
    waysOut: { STATUS_WAITING_PRODUCT: view => (view.needsBleed && !view.dialog ? [emptyDrawer(view)] : []) },
    check: async ({ terminal }) => [...(await findMovementFaults(terminal)), ...(await findRefundFaults(terminal))],
  }
}

/** Bleeds all the cash that the limit's dialog names. */
function emptyDrawer(view: View): Move {
  // Dropping all but the digits and dividing by 100 reads the Brazilian format: "1.234,56" becomes
  // 123456, then 1234.56. This relies on two decimals being shown. Without a match the amount is
  // 0.
  const [, cash = ''] = /dinheiro em caixa \(R\$\s([\d.,]+)\)/.exec(view.text) ?? []
  const chooseBleed = move('escolhe a sangria', async terminal => {
    // Each click opens the choice that the next one needs. The wait for focus comes before Enter,
    // which would otherwise go to whatever had the focus until then.
    for (const text of ['Fazer sangria', 'Saída', 'Retirada para sangria']) await terminal.click(text)
    await terminal.page.waitForSelector('.paymentMethod .btn:focus')
    await terminal.press('Enter')
  })
  const confirm = move('confirma', async terminal => {
    await terminal.click('Confirmar sangria')
    // The extra question depends on a setting drawn at random, so the terminal's state is asked
    // whether there is one to answer.
    if ((await terminal.state('HelperSettings')).cashier.askMovementConfirmation) await terminal.click('Sim, retirar')
  })
  const bleed = inOrder(chooseBleed, amount(view, Number(cash.replace(/\D/g, '')) / 100), confirm)
  // An earlier bleed may just lift the gate, or a new order come in between. Whoever is stuck for good is told later.
  return { ...bleed, play: monkey => bleed.play(monkey).catch(() => {}) }
}

/** Every movement has an amount and the direction of its operation, and the Portal holds the same ones. */
async function findMovementFaults(terminal: Terminal): Promise<string[]> {
  const stored = await terminal.rows<Movement>('cashiercontrolmovement')
  const cashiers = await terminal.portal.records('cashiercontrol')
  const sent = cashiers.flatMap(row => (row.cashiercontrolmovement ?? []) as Movement[])
  // Sorting makes the comparison blind to order but not to number: two equal movements on the disk
  // and one at the Portal give different texts.
  const list = (movements: Movement[]) =>
    movements
      .map(movement => `${movement.operation} ${movement.amount}`)
      .sort()
      .join(', ')
  // The two comparisons must agree: 'in' goes with income and reinforcement, and with no other
  // operation. Another operation marked 'in' gives `true === false` and is unsound, as is an
  // amount of zero or less.
  const isSound = (movement: Movement) =>
    movement.amount > 0 && (movement.movetype === 'in') === ['income', 'reinforcement'].includes(movement.operation)
  const unsound = stored.filter(movement => !isSound(movement))
  return [
    ...(unsound.length > 0 ? [`Movimentações sem valor ou no sentido errado: ${list(unsound)}.`] : []),
    ...(list(stored) === list(sent) ? [] : [`Movimentações no disco: ${list(stored)}; no Portal: ${list(sent)}.`]),
  ]
}

/** No return pays out more cash than it is worth. */
async function findRefundFaults(terminal: Terminal): Promise<string[]> {
  const movements = await terminal.rows<Movement>('cashiercontrolmovement')
  const returns = (await readBooks(terminal)).filter(({ operation }) => operation === 'sale-return')
  return returns.flatMap(document => {
    // A refund is tied to its return by this description alone, so the text must match what the
    // terminal writes, to the letter.
    const name = `Devolução doc. #${document.document_number}`
    const refunds = movements.filter(({ description }) => description === name)
    // Refunds of one return are added up first: 70.00 and 60.00 against a return of 120.00 is
    // 13000 > 12000 and gets reported. Paying out less passes.
    return sumCents(refunds, 'amount') > sumCents([document], 'total_document') ? [`${name} foi paga a mais.`] : []
  })
}
