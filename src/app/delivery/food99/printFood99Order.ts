import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { type OrderTicket, printOrderTicket } from '@/delivery/order/orderTicket'
import { db } from '@/helper/Database/database'
import type { Food99Integration } from './Food99Integration'
import { formatFood99Quantity, getFood99DeliveryFee } from './labels'
import { FOOD99, type Food99Order, MERCHANT, normalizeFood99Order } from './normalizeFood99Order'

/** Prints the ticket that goes with the order to the kitchen and to the customer's door. */
export async function printFood99Order(food99: Food99Integration, orderId: string): Promise<void> {
  const row = await db.food99order.get(orderId)
  if (!row) return
  const order = normalizeFood99Order(row.detail, row)
  await printOrderTicket(food99, ticket => [
    ticket.highlight('PEDIDO 99FOOD', order.displayId),
    order.pickupCode ? ticket.builder.centered(`CODIGO DE RETIRADA: ${order.pickupCode}`, true) : '',
    ticket.builder.centered('PARA ENTREGAR'),
    ticket.header(formatOrderTime(order.createdAt ?? row.created), order.customer.name, order.customer.phone),
    buildFood99ItemsBlock(ticket, order),
    buildFood99TotalsBlock(ticket, order),
    buildFood99PaymentBlock(ticket, order),
    buildFood99DeliveryBlock(ticket, order),
  ])
}

function buildFood99ItemsBlock(ticket: OrderTicket, { items }: Food99Order): string {
  const lines = items.map(item =>
    [
      ticket.item(formatFood99Quantity(item), item.name, item.unitPrice),
      ...item.options.map(option => ticket.builder.text(` +${option.quantity} ${option.name}`)),
      ticket.note(item.observations),
      item.quantity !== 1 || item.unit === 'Kg' || item.shopDiscount > 0
        ? ticket.amount('Total do item', item.totalPrice)
        : '',
      item.shopDiscount > 0 ? ticket.amount('Desconto da loja', -item.shopDiscount) : '',
    ].join(''),
  )
  return ticket.block('ITENS DO PEDIDO') + lines.join(ticket.builder.line())
}

function buildFood99TotalsBlock(ticket: OrderTicket, order: Food99Order): string {
  const { total } = order
  return [
    ticket.block('TOTAIS'),
    ticket.amount('Total dos itens', total.subTotal),
    total.benefits > 0 ? ticket.amount('Desconto da loja', -total.benefits) : '',
    order.deliveryType === FOOD99 || total.deliveryFee > 0 ? ticket.amount(...getFood99DeliveryFee(order)) : '',
    ticket.amount('VALOR TOTAL', total.orderAmount),
  ].join('')
}

function buildFood99PaymentBlock(ticket: OrderTicket, { payments, total }: Food99Order): string {
  if (!payments.cashOnDelivery) return ticket.block('PAGO NO APP')
  return [
    ticket.block('COBRAR DO CLIENTE'),
    ticket.amount('Dinheiro', total.customerPaid || total.orderAmount),
    payments.changeFor > 0 ? ticket.amount('Troco para', payments.changeFor) : '',
  ].join('')
}

function buildFood99DeliveryBlock(ticket: OrderTicket, order: Food99Order): string {
  const { builder } = ticket
  const { customer, address, remark } = order
  const fields = ticket.fields({
    Entrega: order.deliveryType === MERCHANT ? 'loja' : 'frota da 99',
    Cliente: customer.name,
    Telefone: customer.phone,
    Endereço: address.streetAndNumber,
    Complemento: address.complement,
    Bairro: address.neighborhood,
    Cidade: address.city,
    CEP: address.postalCode,
  })
  const remarkLines = remark
    ? [
        builder.line(),
        builder.centered('OBSERVACAO DO CONSUMIDOR', true),
        ...remark.split('\n').map(line => builder.text(line)),
      ]
    : []
  return [ticket.deliveryBlock(order.displayId), fields, ...remarkLines].join('')
}
