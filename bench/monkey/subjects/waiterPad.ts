/*
 * Plays a waiter who opens comandas, adds and corrects items and concludes, while calls to the
 * Portal are lost, delayed or refused. Moves are drawn from the controls in view, with scans and
 * changes to the line thrown in between. The check judges the calls that the pad made, not the
 * comandas as they ended, because an item sent twice or a list saved whole may leave no trace in
 * the result.
 */
import { findTwice } from '../../findRecordFaults'
import type { Monkey } from '../Monkey'
import { enter, inOrder, move, press, scan, touch, touchControl } from '../moves'
import type { View } from '../readView'
import type { CreateSubject } from '../Subject'
import { BARCODES } from './counter'

/**
 * The first path covers everything below /presale/, the others upset a single kind of call.
 */
const PATHS = ['/presale/*', '/presale/product/insert', '/presale/product/list', '/presale/update']

/** A waiter at his pad: he opens comandas, orders, corrects and concludes, over a line that comes and goes. */
export const waiterPad: CreateSubject = (dice, saleModel) => {
  if (saleModel !== 'SALEMODEL_PRESALECOLLECTOR') return null
  // Draws one among all controls that match, so that the play spreads over the list, and touches
  // it twice one time in three. Without a match there is no move.
  const touchOne = (view: View, label: RegExp) => {
    const controls = view.controls.filter(control => label.test(control.label))
    return controls.length > 0 ? touchControl(dice.pick(controls), dice.pick([1, 1, 2])) : undefined
  }
  // Serves as the way out of both the product prompt and the item list.
  const conclude = (view: View) => [touch(view, /^Concluir/)]
  const presale = { active: true, ...dice.switches(0.3, 'activePlaceControl', 'requireSellerPassword') }
  const general = {
    // The password is a seller's.
    activeSellerControl: true,
    ...dice.switches(0.4, 'accumulateProductQuantity', 'allowOfflinePresalePayment', 'askForProductNote'),
  }
  return {
    store: { settings: { presale, general, pizza: { enabled: true } } },
    mischief: () => {
      // Path and trouble are drawn together, and the move's name tells both, so a failed play
      // shows what the line was doing.
      const rule = { path: dice.pick(PATHS), ...dice.pick([{ lose: true }, { delayMs: 800 }, { status: 500 }]) }
      return [
        [12, scan(dice.pick([...BARCODES, '7890000000017']))],
        [10, move(`Portal: ${JSON.stringify(rule)}`, ({ portal }) => portal.script(rule))],
      ]
    },
    answers: {
      // The blank after the numbers keeps 12 from matching 120. Two drawn digits reach other
      // comandas than the four named ones.
      STATUS_LISTING_PRESALES: view => [
        [4, touchOne(view, /^(7|12|15|21) /)],
        [3, touchOne(view, /^Opções de/)],
        [1, enter(dice.digits(2))],
      ],
      STATUS_SHOWING_PRESALE_MENU: view => [[1, touchOne(view, /^(Incluir|Visualizar|Imprimir|Efetuar|Reabrir)/)]],
      // Name and password are two entries, and the name must go first.
      STATUS_WAITING_USER_SELLER: () => [[1, inOrder(enter('caio'), enter('5555'))]],
      STATUS_WAITING_PRESALE_PLACE: () => [[1, enter(dice.digits(2))]],
      // A price anywhere in the label marks a product, while the two categories are known by how
      // their labels begin.
      STATUS_WAITING_PRODUCT: view => [
        [4, scan(dice.pick(BARCODES))],
        [4, touchOne(view, /R\$|^(Lanches|Bebidas)/)],
        [2, press('F2')],
        [1, press('F4')],
      ],
      STATUS_LISTING_PRESALE_PRODUCTS: view => [
        [5, touchOne(view, /^(Mais|Menos) /)],
        [2, press(dice.pick(['Escape', 'F4']))],
      ],
    },
    waysOut: { STATUS_WAITING_PRODUCT: conclude, STATUS_LISTING_PRESALE_PRODUCTS: conclude },
    check: findPadFaults,
  }
}

/** The pad sells nothing, sends no item twice and never replaces the lines of a comanda. */
async function findPadFaults({ terminal }: Monkey): Promise<string[]> {
  const inserts = await terminal.portal.calls('/presale/product/insert')
  const updates = await terminal.portal.calls('/presale/update')
  // Object() turns missing product data into an empty object, so reading the identifier from it
  // does not throw.
  const sentTwice = findTwice(inserts.map(({ fields }) => Object(fields.productdata).internal_uuid))
  // It is the presence of the key that counts: an update with an empty product list replaces the
  // lines as well. Object() is needed because "in" throws on undefined.
  const wholeSaves = updates.filter(({ fields }) => 'products' in Object(fields.data))
  return [
    ...sentTwice.map(line => `O item ${line} foi enviado duas vezes.`),
    ...wholeSaves.map(({ fields }) => `Os itens da comanda ${fields.idpresale} foram substituídos.`),
    ...(await terminal.rows('document')).map(() => 'A comanda digital emitiu um documento.'),
  ]
}
