/**
 * The two promotion clubs that the terminal calls by itself. Both give every customer 5 % off each line; a test that needs
 * other figures scripts the path.
 */

import { randomUUID } from 'node:crypto'
import { Answer, Refusal } from '../answer'
import { asList } from '../asList'
import type { Row } from '../tables'
import type { OutsideCall } from './services'

/**
 * Incoming calls are compared with these same values, so a terminal has to be configured with
 * them.
 */
export const DEMO_CRESCEVENDAS = {
  serverUrl: 'https://api.crescevendas.example',
  authEmail: 'loja@mercadomodelo.example',
  authToken: 'token-crescevendas-demo',
}
export const DEMO_MERCAFACIL = { serverUrl: 'https://api.mercafacil.example', token: 'token-mercafacil-demo' }

const CASHBACK_BALANCE = 20

const ok = (body: Row) => new Answer(200, {}, body)
/**
 * Multiplying by 5 gives the discount in cents, which is rounded before it is turned back into
 * reais: 19.95 gives 99.75, then 100, then 1.00.
 */
const discountOn = (total: number) => Math.round(total * 5) / 100

export function answerCresceVendas({ address, headers, text }: OutsideCall): Answer {
  const { authEmail, authToken } = DEMO_CRESCEVENDAS
  if (headers['x-adminuser-email'] !== authEmail || headers['x-adminuser-token'] !== authToken) throw new Refusal(401)
  const body: Row = JSON.parse(text)
  switch (address.pathname) {
    case '/admin/api/v2/shops': {
      // One path serves two steps of a sale. A body with a payment reports the finished sale and
      // is merely acknowledged; without one it asks for discounts.
      if (body.payment) return ok({ response: { received: true } })
      const products = asList(body.items).map(({ code, unit_value, quantity }) => ({
        code,
        quantity,
        discount_value: discountOn(Number(unit_value) * Number(quantity)),
      }))
      return ok({ response: { discounts: { products, subtotal: 0 } } })
    }
    case '/admin/api/v2/shops/check_balance':
      // The limit itself still passes: 20 is covered, 20.01 is not.
      return ok({ response: { has_balance: Number(body.balance) <= CASHBACK_BALANCE } })
    case '/admin/api/v2/shops/cancel':
      return ok({ response: { cancelled: true } })
    default:
      throw new Refusal(404)
  }
}

export function answerMercafacil({ state, address, headers, text }: OutsideCall): Answer {
  if (headers.authorization !== `Bearer ${DEMO_MERCAFACIL.token}`) throw new Refusal(401)
  const { transaction_id, items }: Row = JSON.parse(text)
  const call = address.pathname.replace('/v2.2/transaction/', '')
  const id = call === 'start' ? randomUUID() : String(transaction_id)
  // Both calls store the items, and a later pre-apply replaces the earlier ones. Calls of other
  // kinds need a transaction that exists, or they end in the 404 below.
  if (call === 'start' || call === 'pre-apply') state.tables.put('clubtransaction', id, { items: items ?? [] })
  const transaction = state.tables.get('clubtransaction', id)
  if (!transaction) throw new Refusal(404, 'Transação não encontrada.')
  if (call !== 'apply') return ok({ transaction_id: id, should_display_message: false })
  // The discounts are worked out from the stored items, not from this call's body, and come in the
  // same order without a product code.
  return ok({
    loyalty: true,
    items: asList(transaction.items).map(item => ({ discount_value: discountOn(Number(item.total_value)) })),
    printer_lines: [{ type: 'text', value: 'Você ganhou 10 pontos' }],
  })
}
