/*
 * Plays a tablet that is fixed to one table, while the table's record changes behind it and its
 * calls are lost, delayed or refused. The cashier is no second terminal: his changes are written
 * straight into the Portal's records. Guests touch whatever the view offers, and the faults are
 * looked for afterwards in the Portal's tables and in the tablet's own documents.
 */
import { findTwice } from '../../findRecordFaults'
import type { Monkey } from '../Monkey'
import { inOrder, move, pause, touch, touchControl } from '../moves'
import type { View } from '../readView'
import type { CreateSubject } from '../Subject'

const TABLE = '40'
const PATHS = ['/presale/list', '/presale/product/list', '/presale/update', '/presale/service-request']

/** Guests order at their table, while the cashier closes, reopens and bills it and the line comes and goes. */
export const tableTablet: CreateSubject = (dice, saleModel) => {
  if (saleModel !== 'SALEMODEL_CATALOG') return null
  // The control is touched twice, which tries whether one order can go out two times. Without
  // controls there is nothing to draw from, and no move.
  const touchAny = ({ controls }: View) => (controls.length > 0 ? touchControl(dice.pick(controls), 2) : undefined)
  const bill = changeTable({ presaletype: 'billed' })
  const repairPortal = move('o Portal volta ao normal', ({ portal }) => portal.script())
  const presale = { active: true, term: 'mesa', fixedPresaleIdentificator: TABLE }
  return {
    store: { settings: { presale, general: dice.switches(0.5, 'accumulateProductQuantity') } },
    mischief: () => {
      // One path gets one kind of trouble, for example lost answers on /presale/update. It is
      // drawn while the move is built, so the move's name can tell it.
      const rule = { path: dice.pick(PATHS), ...dice.pick([{ lose: true }, { delayMs: 800 }, { status: 500 }]) }
      return [
        [10, move(`Portal: ${JSON.stringify(rule)}`, ({ portal }) => portal.script(rule))],
        [20, changeTable({ status: dice.pick(['open', 'open', 'closed']) })],
        [4, bill],
      ]
    },
    answers: {
      STATUS_WAITING_PRODUCT: view => [
        [3, touchAny(view)],
        [1, touch(view, /^(Meu pedido|Minha conta)/)],
      ],
      // Calling and closing may be touched twice as well; the way back to the menu weighs as much
      // as a call, so that ordering goes on.
      STATUS_LISTING_PRESALE_PRODUCTS: view => [
        [4, touch(view, /^Chamar/, dice.pick([1, 2]))],
        [1, touch(view, /^Fechar mesa/, dice.pick([1, 2]))],
        [4, touch(view, /^Voltar ao cardápio/)],
      ],
    },
    waysOut: {
      // The tablet hears of it at its next look at the table, unless that fails, too.
      STATUS_WAITING_PRODUCT: () => [inOrder(repairPortal, bill, pause(16_000))],
      STATUS_LISTING_PRESALE_PRODUCTS: view => [touch(view, /^Voltar ao cardápio/)],
    },
    check: findTableFaults,
  }
}

/**
 * Plays the cashier's hand on the table: reads the records afresh when the move is played, and
 * writes the whole row back with the given fields laid over it.
 */
function changeTable(fields: Record<string, string>) {
  return move(`no caixa: ${JSON.stringify(fields)}`, async ({ portal }) => {
    const tables = await portal.records('presale')
    // Rows already billed belong to earlier parties and must stay as they are. When no other row
    // exists the move does nothing, so a second bill in a row is harmless to the play.
    const table = tables.find(row => row.identificator === TABLE && row.presaletype !== 'billed')
    // The new update value makes the row differ from the last one even when the fields repeat what
    // it held, such as opening an open table.
    if (table) await portal.records('presale', [{ ...table, ...fields, update: crypto.randomUUID() }])
  })
}

/** The tablet sells nothing, and no item stands twice on a bill or on the bills of two parties. */
async function findTableFaults({ terminal }: Monkey): Promise<string[]> {
  // Billed rows are kept here on purpose: an item on the bill of one party and again on the next
  // party's row appears twice in the joined lines, and is found.
  const tables = (await terminal.portal.records('presale')).filter(row => row.identificator === TABLE)
  const lines = tables.flatMap(({ products }) => (products ?? []) as { internal_uuid: string }[])
  return [
    ...findTwice(lines.map(line => line.internal_uuid)).map(line => `O item ${line} está duas vezes na mesa.`),
    ...(await terminal.rows('document')).map(() => 'O cardápio digital emitiu um documento.'),
  ]
}
