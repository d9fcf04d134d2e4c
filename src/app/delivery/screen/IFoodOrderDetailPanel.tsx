/*
 * Shows one iFood order in full: status, customer, totals, items and payments. The stored detail
 * is read once and turned into lists of facts, which the shared detail components lay out. A
 * notice pointing to the reload button comes first when some fields could not be read, and the
 * rest is still shown below it.
 */
import { memo } from 'react'
import { findUnreadableFields, type IFoodOrderDetail, readIFoodDetail } from '@/delivery/ifood/IFoodOrderDetail'
import { formatIFoodQuantity, getIFoodOrderStatusLabel, getIFoodPaymentMethodLabel } from '@/delivery/ifood/labels'
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { formatMoney } from '@/helper/Function/numbers'
import type { IFoodOrderRecord } from '@/type/database'
import { type Fact, Facts, OrderItems, UnreadableNotice, withPositions } from './orderDetail'

/**
 * Memoized on the row, so typing in the scene's search does not render the panel again while the
 * same row stays selected.
 */
export const IFoodOrderDetailPanel = memo(function IFoodOrderDetailPanel({ row }: { row: IFoodOrderRecord }) {
  const detail = readIFoodDetail(row.detail)
  const { total } = detail
  // Any type other than TAKEOUT is shown as 'Entrega' here.
  const overview: Fact[] = [
    ['Status', getIFoodOrderStatusLabel(row), 5],
    ['Tipo', detail.orderType === 'TAKEOUT' ? 'Retirada' : 'Entrega', 3],
    ['Inicio', formatOrderTime(detail.createdAt), 4],
  ]
  // The amounts are shown as the detail gives them; nothing is added up here, so the total does
  // not depend on the other three.
  const totals: Fact[] = [
    ['Subtotal', formatMoney(total.subTotal), 3],
    ['Entrega', formatMoney(total.deliveryFee), 3],
    ['Desconto', formatMoney(total.benefits), 3],
    ['Total', formatMoney(total.orderAmount), 3],
  ]
  // Keeps the item's own fields and adds the formatted quantity, a space and the unit as one text.
  const items = detail.items.map(item => ({
    ...item,
    quantityText: `${formatIFoodQuantity(item.quantity)} ${item.unit}`,
  }))
  return (
    <>
      {findUnreadableFields(detail).length > 0 && <UnreadableNotice button="Recarregar detalhes do iFood" />}
      <Facts facts={overview} />
      <Facts title="Cliente" facts={describeCustomer(detail)} />
      <Facts title="Totais" facts={totals} />
      <OrderItems items={items} />
      <Payments methods={detail.payments.methods} />
    </>
  )
})

/**
 * The address is taken out of `delivery` before the type is checked, so the detail has to carry a
 * delivery object for a takeout order too.
 */
function describeCustomer({ customer, orderType, delivery: { deliveryAddress: address } }: IFoodOrderDetail): Fact[] {
  const facts: Fact[] = [
    ['Nome', customer.name, 5],
    ['Pedidos', customer.ordersCountOnMerchant, 2],
    ['Telefone', customer.phone.number, 5],
  ]
  if (orderType !== 'DELIVERY') return facts
  // An empty city or state is dropped before joining: Santos and SP give 'Santos/SP', and Santos
  // alone gives 'Santos' without a slash.
  facts.push(
    ['CEP', address.postalCode, 3],
    ['Cidade', [address.city, address.state].filter(Boolean).join('/'), 4],
    ['Bairro', address.neighborhood, 5],
    ['Endereço', address.formattedAddress, address.complement ? 7 : 12],
  )
  return address.complement ? [...facts, ['Complemento', address.complement, 5]] : facts
}

/**
 * The position serves as key, so two payments by the same method stay apart. An empty card brand
 * adds nothing to the label. A `changeFor` of 50 adds the line about change, and 0 leaves it out.
 */
function Payments({ methods }: { methods: IFoodOrderDetail['payments']['methods'] }) {
  return (
    <section>
      <h3>Pagamentos</h3>
      {withPositions(methods).map(([position, { method, card, value, prepaid, cash }]) => (
        <article key={position}>
          <p className="pair">
            <span>{getIFoodPaymentMethodLabel(method) + (card.brand && ` (${card.brand})`)}</span>
            <span>{formatMoney(value)}</span>
            <span
              className={`badge ${prepaid ? 'success' : 'danger'}`}
              title={
                prepaid
                  ? 'O cliente já efetuou o pagamento pelo aplicativo.'
                  : 'O cliente fará o pagamento na entrega do pedido.'
              }
            >
              {prepaid ? 'Pago' : 'Pendente'}
            </span>
          </p>
          {cash.changeFor > 0 && <b>Troco para {formatMoney(cash.changeFor)}</b>}
        </article>
      ))}
    </section>
  )
}
