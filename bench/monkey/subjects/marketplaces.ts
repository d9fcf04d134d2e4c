import { setTimeout as sleep } from 'node:timers/promises'
import { findTwice } from '../../findRecordFaults'
import type { Monkey } from '../Monkey'
import { inOrder, move, powerCut, touch } from '../moves'
import { readBooks } from '../readBooks'
import type { CreateSubject, Move } from '../Subject'
import { COUNTERS } from './counter'

const IFOOD_ORDERS = ['1001', '1002', '1004', '1005', '1006']
const FOOD99_ORDERS = ['4711', '4712', '4713']
const CUSTOMER = 'Cliente do pedido'
const LOOKS = 15

/** Orders of iFood and 99Food ring at any moment, and are billed between two customers or over one. */
export const marketplaces: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel) || dice.chance(0.5)) return null
  let placed = 0
  const place = (number: string) => {
    const name = `${CUSTOMER} ${++placed}`
    const changes = IFOOD_ORDERS.includes(number) ? { customer: { name } } : { receive_address: { name } }
    return move(`chega o pedido ${number}`, ({ portal }) => portal.order(number, changes))
  }
  const bill = () => {
    const [scene, numbers] = dice.pick([
      ['/IFoodManager', IFOOD_ORDERS] as const,
      ['/Food99Manager', FOOD99_ORDERS] as const,
    ])
    return inOrder(
      place(dice.pick(numbers)),
      move(`abre ${scene}`, terminal => terminal.evaluate(address => window._history?.push(address), scene)),
      touchOnceThere(/^Pedido: /),
      touchOnceThere(/^Gerar cupom fiscal/, dice.pick([1, 2])),
      dice.chance(0.2) ? powerCut(dice.between(20, 400)) : touchOnceThere(/^Confirmar$/, dice.pick([1, 2])),
    )
  }
  return {
    // A grocery's orders come through the Portal, which the manager scene asks as soon as it opens.
    store: { settings: { ifood: { active: true, operationType: 'grocery' }, food99: { active: true } } },
    mischief: () => [[1, place(dice.pick([...IFOOD_ORDERS, ...FOOD99_ORDERS]))]],
    answers: { STATUS_WAITING_PRODUCT: view => [[view.isCovered ? 0 : view.isOpen ? 0.3 : 6, bill()]] },
    check: findOrderFaults,
  }
}

/** Closes the notices of new orders on the way, and gives up on a control that doesn't come. */
function touchOnceThere(label: RegExp, count = 1): Move {
  return {
    told: `toca ${count} × ${label}`,
    async play(monkey) {
      for (let look = 0; look < LOOKS; look++) {
        const view = await monkey.look()
        const wanted = touch(view, label, count)
        if (wanted) return wanted.play(monkey)
        await touch(view, /^Fechar$/)?.play(monkey)
        await sleep(100)
      }
    },
  }
}

/** No order has two coupons, and each coupon is known to its order. An order is told by its customer's name. */
async function findOrderFaults({ terminal }: Monkey): Promise<string[]> {
  const orders = [...(await terminal.rows('ifoodorder')), ...(await terminal.rows('food99order'))]
  const coupons = (await readBooks(terminal)).filter(
    ({ status, operation, customer_name }) =>
      status === 'active' && operation === 'sale' && customer_name?.startsWith(CUSTOMER),
  )
  return [
    ...findTwice(coupons.map(({ customer_name }) => String(customer_name))).map(name => `${name} tem dois cupons.`),
    ...coupons
      .filter(coupon => !orders.some(({ iddocument }) => iddocument === coupon.iddocument))
      .map(({ customer_name }) => `O cupom de ${customer_name} não está ligado ao pedido.`),
  ]
}
