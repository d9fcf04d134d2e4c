/*
 * Works out what a club member gains on a cart, and remembers each answer under its idempotency
 * key together with a hash of the cart. A repeated request gets the stored answer, transaction id
 * included, before member or voucher is looked up again.
 */
import { createHash, randomUUID } from 'node:crypto'
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import type { Row } from '../tables'

/** Share of each line that a member gets off, and gets back later. */
const DISCOUNT = 0.05
const CASHBACK = 0.01

export const clubs: Paths = {
  /** Validates a cart for a member of the club; the same key brings the same answer, and no other cart. */
  'POST /verantis/validate': (state, { fields, headers }) => {
    const items = asList(fields.items)
    const { cnpj_cpf, voucher } = (fields.customer ?? {}) as Row
    // Without a key each request gets a random one, so it's validated afresh.
    const key = headers['idempotency-key'] ?? randomUUID()
    const cart = createHash('sha256')
      .update(JSON.stringify([cnpj_cpf, voucher, items]))
      .digest('hex')
    const known = state.tables.get('clubvalidation', key)
    if (known && known.cart !== cart) throw new Refusal(409, 'Esta chave já validou outro carrinho.')
    if (known) return known.answer as Row

    // Punctuation is dropped on both sides, so a formatted number matches a bare one.
    const digits = (value: unknown) => String(value ?? '').replace(/\D/g, '')
    const member = state.tables
      .list('customer')
      .find(customer => customer.fidelity === true && digits(customer.cpfcnpj) === digits(cnpj_cpf))
    // A known voucher is enough without a member; both balances are then null.
    if (!member && !state.tables.get('voucher', voucher))
      throw new Refusal(422, 'Participante não encontrado no clube.')

    // A line of 50 brings a discount of `2.50` and a cashback of `0.50`.
    const answer = {
      verantis_transaction_id: randomUUID(),
      key: `VT-${cart.slice(0, 8).toUpperCase()}`,
      points_balance: member ? '120' : null,
      cashback_balance: member ? Number(member.cashback).toFixed(2) : null,
      items: items.map(({ line, total }) => ({
        line: Number(line),
        discount_total: (Number(total) * DISCOUNT).toFixed(2),
        cashback: (Number(total) * CASHBACK).toFixed(2),
      })),
    }
    state.tables.put('clubvalidation', key, { cart, answer })
    return answer
  },
}
