/*
 * Prints the slip for a customer's order: when it is opened, when a deposit is paid and when one
 * is given back. The kind selects the title and the wording of the amount, and the rest of the
 * layout is shared. The function returns a thunk, so it has to be dispatched, and printSlip
 * receives the title and a callback that writes the body.
 */
import type { AppThunk } from '@/core/store'
import { dateIsoToBr } from '@/helper/Function/dates'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import type { CustomerOrder, CustomerOrderProduct } from '@/type/orders'
import { printSlip } from './printSlip'

/**
 * The keys also define the permitted kinds through keyof typeof, so a new kind starts with a title
 * here.
 */
const TITLES = { deposit: 'SINAL DE ENCOMENDA', refund: 'DEVOLUCAO DE SINAL', open: 'ENCOMENDA' }

/**
 * amount is the money moved just now, while the deposit held comes from order.balance and is
 * printed for every kind. For "open" the amount is ignored.
 */
export interface CustomerOrderReceipt {
  order: CustomerOrder
  kind: keyof typeof TITLES
  amount?: number
  paymentMethodName?: string
}

/** What the customer shows when collecting an order: the goods, the money that just moved, the deposit held. */
export function printCustomerOrderReceipt(receipt: CustomerOrderReceipt): AppThunk<Promise<void>> {
  const { order, kind, amount = 0, paymentMethodName } = receipt
  const time = order.forecasttime && ` às ${order.forecasttime}`
  return printSlip(TITLES[kind], builder => [
    builder.line(),
    builder.text(`Encomenda nº ${order.code}`, true),
    builder.text(`Cliente: ${order.customername}`),
    order.customerphone && builder.text(`Telefone: ${order.customerphone}`),
    order.forecastdate && builder.text(`Retirada prevista: ${dateIsoToBr(order.forecastdate)}${time}`),
    builder.line(),
    ...order.products.map(product => builder.text(describeProduct(product))),
    order.note && builder.text(`Obs.: ${order.note}`),
    builder.line(),
    kind === 'open'
      ? ''
      : builder.text(`${kind === 'refund' ? 'Valor devolvido' : 'Sinal recebido'}: ${formatMoney(amount)}`, true),
    paymentMethodName ? builder.text(`Forma de pagamento: ${paymentMethodName}`) : '',
    builder.text(`Saldo do sinal: ${formatMoney(order.balance)}`, true),
    builder.text('O sinal sera abatido do valor final na retirada.'),
    builder.centered('Comprovante sem valor fiscal.'),
    builder.feed(3),
  ])
}

function describeProduct({ productname, quantity, saleunit }: CustomerOrderProduct): string {
  // A quantity of 0 or none prints the bare name; otherwise it has three decimals, as in "Queijo
  // (0,400 KG)".
  return quantity ? `${productname} (${formatNumber(quantity, 3)} ${saleunit ?? ''})` : productname
}
