/** The pieces of which both marketplaces build an order's detail. All texts are drawn as they are, never as markup. */

import type { ReactNode } from 'react'
import { Alert } from '@/core/kit/Alert'
import { formatMoney } from '@/helper/Function/numbers'

/** A label, its value, and its width in twelfths. */
export type Fact = readonly [label: string, value: string | number | null, width: number]

/**
 * The label serves as the React key, so two facts in one list must not share one. Null and an
 * empty text are drawn as "-", while 0 stays 0, and a missing or empty title leaves out the
 * heading.
 */
export function Facts({ title, facts }: { title?: string; facts: readonly Fact[] }) {
  return (
    <section>
      {title && <h3>{title}</h3>}
      <dl>
        {facts.map(([label, value, width]) => (
          <div key={label} style={{ gridColumn: `span ${width}` }}>
            <dt>{label}</dt>
            <dd>{value === null || value === '' ? '-' : value}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}

/**
 * Texts and prices as OrderItems draws them: the quantity arrives already formatted, while both
 * prices are still numbers that go through formatMoney.
 */
interface ShownItem {
  name: string
  options: readonly { name: string; quantity: number }[]
  observations: string | null
  /** With its unit. */
  quantityText: string
  unitPrice: number
  totalPrice: number
  code?: string | null
  /**
   * Tested with Boolean() below, because React would draw a bare 0 if the number itself stood
   * before the &&.
   */
  shopDiscount?: number
}

/** Lines of an order have no identity but their place. */
export function withPositions<Item>(items: readonly Item[]): [position: number, item: Item][] {
  // Counts from 1, since the place is shown to people as well as used as key: ['a', 'b'] becomes
  // [[1, 'a'], [2, 'b']].
  return items.map((item, index) => [index + 1, item])
}

/**
 * Options are counted anew within each item, and their place is only a key. An option's quantity
 * appears from 2 on: 1 gives "- Bacon", 2 gives "- Bacon (x2)".
 */
export function OrderItems({ items }: { items: readonly ShownItem[] }) {
  return (
    <section>
      <h3>Produtos</h3>
      {withPositions(items).map(([position, item]) => (
        <article key={position}>
          <p>
            <small>#{position}</small> <strong>{item.name}</strong> {item.code && <small>cód. {item.code}</small>}
          </p>
          {withPositions(item.options).map(([place, { name, quantity }]) => (
            <p key={place}>{`- ${name}${quantity > 1 ? ` (x${quantity})` : ''}`}</p>
          ))}
          {item.observations && (
            <p className="remark">
              <b>Observações:</b> {item.observations}
            </p>
          )}
          <p className="pair">
            <span>
              Quantidade: <strong>{item.quantityText}</strong>
            </span>
            <span>Preço: {formatMoney(item.unitPrice)}</span>
            <span>Total: {formatMoney(item.totalPrice)}</span>
          </p>
          {Boolean(item.shopDiscount) && <p>Desconto da loja: {formatMoney(item.shopDiscount)}</p>}
        </article>
      ))}
    </section>
  )
}

/**
 * Takes the children out of the props, so that what is left, color and icon, goes to Alert
 * unchanged.
 */
export function Notice({
  children,
  ...alert
}: {
  color: 'danger' | 'warning' | 'secondary' | 'info'
  icon?: string
  children: ReactNode
}) {
  return (
    <Alert {...alert}>
      <span>{children}</span>
    </Alert>
  )
}

/**
 * The caller passes the caption of its own reload button, which must match what the operator sees
 * there.
 */
export function UnreadableNotice({ button }: { button: string }) {
  return (
    <Notice color="warning" icon="triangle-exclamation">
      Não foi possível exibir os detalhes deste pedido. Tente recarregar os dados pelo botão "{button}".
    </Notice>
  )
}
