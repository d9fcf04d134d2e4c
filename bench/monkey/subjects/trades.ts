/*
 * Exercises the sales that need more than a scan: pizzas to assemble, a service order, deposits on
 * a customer order and returnable bottles. Typed codes and hotkey actions open these at the
 * product prompt, and the answers for the statuses that follow carry them on or break them off,
 * sometimes with a lost answer or a power cut. The checks then set the terminal's books and cash
 * movements against what the Portal holds.
 */
import type { CashierControlMovementRecord as Movement } from '../../../src/app/type/database'
import type { PizzaSnapshot } from '../../../src/app/type/pizza'
import type { Terminal } from '../../../test/terminal'
import { action, amount, enter, inOrder, move, powerCut, press, rush, scan, touch } from '../moves'
import { readBooks, sumCents, sumDeletedIncomes } from '../readBooks'
import type { CreateSubject } from '../Subject'
import { COUNTERS } from './counter'

const [PIZZA, BEER] = ['801', '807']
/**
 * The reference is made from the product, as in "cerveja-600-plu", so two products never share
 * one.
 */
const plu = (idproduct: string, code: string) => ({ reference: `${idproduct}-plu`, idproduct, codetype: 'plu', code })

/** What the demo store holds on its order 301 and its voucher 1001. */
const FIRST_DEPOSIT_CENTS = 1000
/**
 * Counted in bottles, not in money. The beer can be ordered by eight, so one sale may ask for more
 * than the voucher's six.
 */
const VOUCHER_BOTTLES = 6

/**
 * Holds for one call only; without that limit, the deposits after it would lose their answers too.
 */
const loseDepositAnswer = move('a resposta do sinal se perde', ({ portal }) =>
  portal.script({ path: '/customerorder/deposit', times: 1, lose: true }),
)

/** Pizzas with their crusts, a service order, deposits on an order, and a voucher for bottles. */
export const trades: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel)) return null
  return {
    store: {
      settings: {
        general: { activeReturnableControl: true },
        pizza: { enabled: true, priceRule: dice.pick(['average', 'highest']) },
        customerOrder: { active: true },
        serviceOrder: { active: true, posSale: true },
        hotkey: { LOAD_SERVICE_ORDER: 45, CUSTOMER_ORDER: 36 }, // Insert, Home
      },
      records: { productcode: [plu('pizza-grande', PIZZA), plu('cerveja-600', BEER)] },
    },
    answers: {
      // The service order and the customer order are opened only while no sale is open.
      STATUS_WAITING_PRODUCT: view => [
        [2, enter(dice.pick([PIZZA, `2*${PIZZA}`, `8*${BEER}`]))],
        [view.isOpen ? 0 : 2, action(dice.pick(['LOAD_SERVICE_ORDER', 'CUSTOMER_ORDER']))],
      ],
      // Types the beginning of a flavour's name and confirms it, touches one, or rushes two keys
      // so that the second may arrive before the screen has followed the first.
      STATUS_WAITING_PIZZA_ASSEMBLY: view => [
        [4, inOrder(enter(dice.pick(['cala', 'port', 'quatro'])), press('Enter'))],
        [2, touch(view, /^(marguerita|pizza média)/i)],
        [1, rush('Enter', dice.pick(['Enter', 'Escape'] as const))],
      ],
      STATUS_WAITING_PRODUCT_COMPLEMENTS: () => [
        [1, press(...dice.several(2, ['ArrowDown', 'ArrowRight', 'ArrowLeft'] as const), 'Enter')],
      ],
      STATUS_WAITING_SERVICE_ORDER_CODE: () => [[1, enter(dice.pick(['501', '501', '7']))]],
      // While a value is asked, amounts weigh 51 against 6 for Enter and Escape; otherwise only
      // those two are left. The lost answer must be scripted before the amount is entered, and the
      // power cut comes 10 to 100 ms after it, while the deposit may be under way.
      STATUS_MANAGING_CUSTOMER_ORDER: view => [
        [view.asksValue ? 40 : 0, amount(view, dice.pick([0.01, 5, 50]))],
        [view.asksValue ? 10 : 0, inOrder(loseDepositAnswer, amount(view, 20))],
        [view.asksValue ? 1 : 0, inOrder(amount(view, 20), powerCut(dice.between(10, 100)))],
        [4, press('Enter')],
        [2, press('Escape')],
      ],
      // When a value is asked here, it is answered with the code of the order whose deposit pays.
      STATUS_WAITING_PAYMENT_METHOD: view => [
        [view.asksValue ? 40 : 0, enter('301')],
        [0.5, touch(view, /^sinal de encomenda/i)],
        [0.5, action('RETURNABLE_DISCOUNT')],
      ],
      STATUS_WAITING_RETURNABLE_SEQUENTIAL: () => [[1, scan('00001001')]],
    },
    check: async ({ terminal }) => [...(await findSaleFaults(terminal)), ...(await findDepositFaults(terminal))],
  }
}

/** Every pizza has flavours, no voucher pays for more bottles than it holds, and nothing stays reserved without a sale. */
async function findSaleFaults(terminal: Terminal): Promise<string[]> {
  const documents = await readBooks(terminal)
  // A pizza without a snapshot is read as an empty object, so it has no flavour count and is a
  // fault, just as a count of 0 is.
  const faults = documents
    .flatMap(({ documentproduct }) => documentproduct)
    .filter(({ idproduct }) => idproduct?.startsWith('pizza-'))
    .filter(({ pizzasnapshot }) => !(JSON.parse(pizzasnapshot || '{}') as Partial<PizzaSnapshot>).flavor_count)
    .map(({ product_name }) => `${product_name} saiu sem sabores.`)
  for (const { document_number, returnable_data } of documents) {
    // sumCents turns amounts into hundredths, and the division brings them back to bottles: 4 and
    // 3 give 700, then 7, which is above 6. The limit is held against each sale by itself.
    const used = sumCents<{ used: number }>(JSON.parse(returnable_data || '[]'), 'used') / 100
    if (used > VOUCHER_BOTTLES) faults.push(`A venda ${document_number} abateu ${used} vasilhames.`)
  }
  // Looks at the first service order only, so the Portal must hold at least one.
  const [serviceOrder] = await terminal.portal.records('serviceorder')
  const isBilled = documents.some(({ id_service_order }) => id_service_order)
  // A release that the network lost is told to the operator.
  const wasReleased = (await terminal.portal.calls('/serviceorder/release')).length > 0
  // A reservation is a fault only if no document names a service order and no release was even
  // tried.
  if (serviceOrder.reservedby && !isBilled && !wasReleased) faults.push('A OS ficou reservada sem venda.')
  return faults
}

/** An open order holds what the drawer took for it. */
async function findDepositFaults(terminal: Terminal): Promise<string[]> {
  // An order that is gone or no longer open has had its balance used, so there is nothing to
  // compare.
  const order = (await terminal.portal.records('customerorder')).find(({ code }) => code === '301')
  if (order?.status !== 'open') return []
  const movements = await terminal.rows<Movement>('cashiercontrolmovement')
  const deposits = movements.filter(row => row.operation === 'income' && row.idcustomerorder === order.idcustomerorder)
  // The deposit that the order starts with has no movement in this drawer, so it is added by hand:
  // one further deposit of 5,00 makes 1500 taken.
  const [taken, held] = [FIRST_DEPOSIT_CENTS + sumCents(deposits, 'amount'), sumCents([order], 'balance')]
  // The Portal may never hold less than the drawer took, and may hold more only up to the incomes
  // that were deleted. With 1500 taken, 3500 held passes if 2000 were deleted, as with a deposit
  // of 20,00 that was withdrawn here; 1400 held is a fault in any case.
  if (taken <= held && held <= taken + (await sumDeletedIncomes(terminal))) return []
  return [`O caixa recebeu ${taken} centavos de sinal, e o Portal tem ${held}.`]
}
