/*
 * Builds and prints the paper ticket of a stored iFood order. The row's detail is parsed once and
 * handed to one builder for each block; each returns a string, and an empty string stands for a
 * block that doesn't apply. The order of the list passed to printOrderTicket is the order of the
 * blocks on the ticket.
 */
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { type OrderTicket, printOrderTicket } from '@/delivery/order/orderTicket'
import { db } from '@/helper/Database/database'
import type { IFoodIntegration } from './IFoodIntegration'
import { type IFoodOrderDetail, readIFoodDetail } from './IFoodOrderDetail'
import { formatIFoodPhone, formatIFoodQuantity, formatIFoodSchedule, getIFoodPaymentMethodLabel } from './labels'

/** Prints the ticket that goes with the order to the kitchen and to the customer's door. */
export async function printIFoodOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  const row = await db.ifoodorder.get(orderId)
  // An order that isn't stored prints nothing and raises no error.
  if (!row) return
  const detail = readIFoodDetail(row.detail)
  const schedule = formatIFoodSchedule(detail)
  await printOrderTicket(ifood, ticket => [
    ticket.highlight('PEDIDO', detail.displayId),
    ticket.builder.centered(detail.orderType === 'TAKEOUT' ? 'PARA RETIRAR' : 'PARA ENTREGAR'),
    schedule ? ticket.builder.centered('PEDIDO AGENDADO', true) + ticket.builder.centered(schedule) : '',
    ticket.header(formatOrderTime(detail.createdAt), detail.customer.name, formatIFoodPhone(detail)),
    buildIFoodItemsBlock(ticket, detail),
    buildIFoodTotalsBlock(ticket, detail),
    buildIFoodPaymentsBlock(ticket, detail),
    buildIFoodDeliveryBlock(ticket, detail),
  ])
}

function buildIFoodItemsBlock(ticket: OrderTicket, { items }: IFoodOrderDetail): string {
  // The total line appears only where it adds something to the unit price. One unit without
  // options gets none, 2 units get "Total dos itens", and 0.512 kg or one unit with options gets
  // "Total do item".
  const lines = items.map(({ quantity, unit, name, unitPrice, totalPrice, options, observations }) =>
    [
      ticket.item(`${formatIFoodQuantity(quantity)} ${unit}`, name, unitPrice),
      ...options.map(option => ticket.amount(` +${option.quantity} ${option.unit}: ${option.name}`, option.price)),
      ticket.note(observations),
      quantity !== 1 || options.length
        ? ticket.amount(quantity > 1 ? 'Total dos itens' : 'Total do item', totalPrice)
        : '',
    ].join(''),
  )
  return ticket.block('ITENS DO PEDIDO') + lines.join(ticket.builder.line())
}

function buildIFoodTotalsBlock(ticket: OrderTicket, { total }: IFoodOrderDetail): string {
  // The discount is stored as a positive amount and shown as a negative one: 5 becomes -5.
  // Subtracting from 0 keeps a missing discount at 0, where a unary minus would give -0.
  return [
    ticket.block('TOTAIS'),
    ticket.amount('Total dos itens', total.subTotal),
    ticket.amount('Taxa de entrega', total.deliveryFee),
    ticket.amount('Taxa adicional', total.additionalFees),
    ticket.amount('Desconto', 0 - total.benefits),
    ticket.amount('VALOR TOTAL', total.orderAmount),
  ].join('')
}

function buildIFoodPaymentsBlock(ticket: OrderTicket, { payments }: IFoodOrderDetail): string {
  // Builds the block for one side of the payments, so that whoever delivers sees what is still to
  // be collected apart from what is already paid.
  const buildGroup = (title: string, prepaid: boolean) => {
    // The change line follows its own payment and appears only for an amount above zero.
    const lines = payments.methods
      .filter(payment => payment.prepaid === prepaid)
      .map(
        ({ method, value, cash }) =>
          ticket.amount(getIFoodPaymentMethodLabel(method), value) +
          (cash.changeFor > 0 ? ticket.amount('Troco para', cash.changeFor) : ''),
      )
    // Without a payment of this kind the heading is dropped too.
    return lines.length ? ticket.block(title) + lines.join('') : ''
  }
  return buildGroup('PAGO ONLINE', true) + buildGroup('COBRAR DO CLIENTE', false)
}

function buildIFoodDeliveryBlock(ticket: OrderTicket, detail: IFoodOrderDetail): string {
  // Takeout and table orders have no address to print, so the delivery fields are read only after
  // this check.
  if (detail.orderType !== 'DELIVERY') return ''
  const { deliveredBy, deliveryDateTime, deliveryAddress: address } = detail.delivery
  return (
    ticket.deliveryBlock(detail.displayId) +
    ticket.fields({
      'Entrega por': deliveredBy === 'MERCHANT' ? 'Estabelecimento' : 'Entregador iFood',
      'Horário da entrega': formatOrderTime(deliveryDateTime),
      Cliente: detail.customer.name,
      Telefone: formatIFoodPhone(detail),
      Endereço: address.formattedAddress,
      Complemento: address.complement,
      Referência: address.reference,
      Bairro: address.neighborhood,
      Cidade: `${address.city} - ${address.state}`,
      CEP: address.postalCode,
    })
  )
}
