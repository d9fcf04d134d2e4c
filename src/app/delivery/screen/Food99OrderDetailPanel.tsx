/*
 * Shows the selected 99Food order in full: notices, general facts, customer, totals, items and the
 * consumer's remark. Everything is derived from the row on each render, without state or requests
 * of its own. The contents of the order come from normalizeFood99Order, while the status, the
 * consumer's pending requests and the error message are read from the row's own columns. The
 * shared parts of orderDetail do the layout.
 */
import { memo } from 'react'
import {
  formatFood99Quantity,
  getFood99DeliveryFee,
  getFood99FleetLabel,
  getFood99OrderStatusLabel,
  getFood99PaymentLabel,
} from '@/delivery/food99/labels'
import { isDocumentedElsewhere } from '@/delivery/food99/linkFood99Document'
import { findUnreadableFields, normalizeFood99Order } from '@/delivery/food99/normalizeFood99Order'
import { hasPendingCancelRequest, hasPendingRefundRequest, parseRequest } from '@/delivery/order/customerRequests'
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { formatMoney } from '@/helper/Function/numbers'
import type { Food99OrderRecord } from '@/type/database'
import { type Fact, Facts, Notice, OrderItems, UnreadableNotice } from './orderDetail'

/**
 * With memo the panel renders again only when it gets another row object, so typing in the search
 * doesn't normalize the order anew. A changed order must therefore come as a new object; a row
 * altered in place would go on showing old data.
 */
export const Food99OrderDetailPanel = memo(function Food99OrderDetailPanel({ row }: { row: Food99OrderRecord }) {
  const order = normalizeFood99Order(row.detail, row)
  const { customer, address, total } = order
  // Label and amount come from one call because they belong together: the totals below must use
  // both, not a fixed label with this fee.
  const [feeLabel, fee] = getFood99DeliveryFee(order)
  // The start falls back to the time the row was created when the order doesn't give its own.
  const overview: Fact[] = [
    ['Status', getFood99OrderStatusLabel(row), 4],
    ['Quem entrega', getFood99FleetLabel(order.deliveryType), 4],
    ['Início', formatOrderTime(order.createdAt ?? row.created), 4],
    ['Código de retirada', order.pickupCode, 4],
    ['Pagamento', getFood99PaymentLabel(order), 8],
  ]
  const recipient: Fact[] = [
    ['Nome', customer.name, 7],
    ['Telefone', customer.phone, 5],
    ['CEP', address.postalCode, 4],
    ['Cidade', address.city, 4],
    ['Bairro', address.neighborhood, 4],
    ['Endereço', address.streetAndNumber, 12],
  ]
  // Added only when there is one, so an address without a complement doesn't show an empty field;
  // the other facts are listed even without a value.
  if (address.complement) recipient.push(['Complemento', address.complement, 12])
  const totals: Fact[] = [
    ['Subtotal', formatMoney(total.subTotal), 3],
    ['Desconto da loja', formatMoney(total.benefits), 3],
    [feeLabel, formatMoney(fee), 3],
    ['Total da venda', formatMoney(total.orderAmount), 3],
  ]
  // Warnings stand above the facts, so that unreadable fields or a pending request are seen before
  // the figures. The items get their code and quantity text added here, since OrderItems doesn't
  // know the names 99Food's items use.
  return (
    <>
      {findUnreadableFields(order).length > 0 && <UnreadableNotice button="Recarregar detalhes" />}
      <Notices row={row} />
      <Facts facts={overview} />
      <Facts title="Cliente" facts={recipient} />
      <Facts title="Totais" facts={totals} />
      {order.requiresReview && (
        <Notice color="warning">
          O total calculado pelos itens não confere com o valor pago pelo consumidor ({formatMoney(total.customerPaid)}
          ). A venda abrirá na tela de vendas para conferência.
        </Notice>
      )}
      <OrderItems
        items={order.items.map(item => ({
          ...item,
          code: item.externalCode,
          quantityText: formatFood99Quantity(item),
        }))}
      />
      {order.remark && (
        <section>
          <h3>Observação do consumidor</h3>
          <p className="remark">{order.remark}</p>
        </section>
      )}
    </>
  )
})

/**
 * The conditions are independent, so several notices can stand at once, such as an error together
 * with a pending refund. The reason for a cancellation shows only once the status is CANCELLED.
 */
function Notices({ row }: { row: Food99OrderRecord }) {
  // Two reasons "A" and "B" give "A; B", and the notice reads "Motivos: A; B." before the
  // instruction. Without reasons this is an empty string, which drops that whole sentence.
  const reasons = parseRequest(row.refundrequest)
    .reasons.map(reason => reason.description)
    .join('; ')
  return (
    <>
      {row.errormessage && (
        <Notice color="danger" icon="triangle-exclamation">
          Erro na 99: {row.errormessage}
        </Notice>
      )}
      {hasPendingCancelRequest(row) && (
        <Notice color="danger">
          O consumidor pediu o cancelamento deste pedido. Responda pelo botão "Responder cancelamento".
        </Notice>
      )}
      {hasPendingRefundRequest(row) && (
        <Notice color="warning">
          {`O consumidor pediu reembolso. ${reasons && `Motivos: ${reasons}. `}Responda pelo botão "Responder reembolso".`}
        </Notice>
      )}
      {row.status === 'CANCELLED' && row.cancellationreason && (
        <Notice color="secondary">Motivo do cancelamento: {row.cancellationreason}</Notice>
      )}
      {isDocumentedElsewhere(row) && (
        <Notice color="info" icon="receipt">
          Cupom emitido em outro caixa. A impressão do cupom só está disponível no caixa que o emitiu.
        </Notice>
      )}
    </>
  )
}
