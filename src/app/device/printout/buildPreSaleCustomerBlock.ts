/*
 * Builds the customer section of an order printout as a list of texts. Fields without a value are
 * dropped, and the compact setting decides between one line per field and a label with its value
 * in larger letters below.
 */
import type { PrintBuilder } from '@/device/print/PrintBuilder'
import type { WholePreSale } from '@/order/portal/readPreSaleAnswers'
import { parseYesFlag } from '@/order/rules/orderSettings'

/** Whom an order is for and where it goes; in large letters for the courier, unless the shop saves paper. */
export function buildPreSaleCustomerBlock(builder: PrintBuilder, preSale: WholePreSale, isCompact: boolean): string[] {
  const { customer, customername } = preSale
  const title = builder.centered('DADOS DO CLIENTE')
  // Without a customer record, a bare name is still printed; with neither, the empty list leaves
  // out the title as well.
  if (!customer) return customername ? [title, builder.text(`Nome: ${customername}`)] : []

  const isPickup = parseYesFlag(preSale.instorepickup)
  // Empty parts go before joining, so a missing second phone leaves no separator behind.
  const join = (separator: string, ...parts: (string | null)[]) => parts.filter(Boolean).join(separator)
  const address = {
    Bairro: customer.neighborhood,
    Endereço: join(', ', customer.address, customer.addressnumber),
    Complemento: customer.addresscomplement,
    Referência: customer.addressreference,
    CEP: customer.cep,
  }
  // An order that is picked up needs no address, and a notice takes its place below.
  const fields = {
    Nome: customer.name,
    Telefone: join('  /  ', customer.phone, customer.phone2),
    ...(!isPickup && address),
  }
  const lines = Object.entries(fields)
    .filter(([, value]) => value)
    .map(([label, value]) =>
      isCompact
        ? builder.text(`${label}: ${value}`)
        : builder.text(`${label}:`) + builder.text(value, false, undefined, 'left', 2),
    )
  if (isPickup) lines.push(builder.text('RETIRADA NA LOJA', true, builder.columns, 'center', 2))
  return [title, lines.join(isCompact ? '' : builder.feed()), builder.line()]
}
