/** The pieces of an order's ticket that are the same for both marketplaces. */

import { cleanPrinterText } from '@/device/print/cleanPrinterText'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { buildHighlightBlock, buildStoreHeader, isHighlightInverted, spread } from '@/device/printout/blocks'
import { formatMoney } from '@/helper/Function/numbers'
import { splitByLength } from '@/helper/Function/text'
import type { HelperSettings } from '@/type/HelperSettings'
import type { MarketplaceIntegration } from './MarketplaceIntegration'

/** Blanks between an item's name and its price. */
const PRICE_GAP = 3

export class OrderTicket {
  readonly builder: PrintBuilder

  constructor(private readonly settings: HelperSettings) {
    this.builder = new PrintBuilder(settings)
  }

  highlight(label: string, displayId: string): string {
    return buildHighlightBlock(this.builder, [[label, displayId]], isHighlightInverted(this.settings))
  }

  /** Who sold, when, and to whom. */
  header(orderedAt: string, name: string | null, phone: string | null): string {
    const customer = this.fields({ 'Data do pedido': orderedAt, Cliente: name, Telefone: phone })
    return this.builder.line() + buildStoreHeader(this.builder, this.settings) + customer
  }

  /** Opens a block with its title, or with a line that was built already. */
  block(title: string, heading = this.builder.centered(title, true)): string {
    return this.builder.feed(1) + this.builder.line() + heading + this.builder.line()
  }

  deliveryBlock(displayId: string): string {
    return this.block('', this.highlight('ENTREGA - PEDIDO', displayId))
  }

  fields(values: Record<string, string | null>): string {
    return Object.entries(values)
      .map(([label, value]) => this.builder.text(`${label}: ${value ?? ''}`))
      .join('')
  }

  /** The amount ends at the last column; the label is measured as it will be printed, where "…" takes three. */
  amount(label: string, value: number | null): string {
    return this.builder.text(spread(cleanPrinterText(label), formatMoney(value), this.builder.columns))
  }

  /** The first line of the name carries the unit price. */
  item(quantity: string, name: string, unitPrice: number): string {
    const width = Math.max(1, this.builder.columns - formatMoney(unitPrice).length - PRICE_GAP)
    const [first = '', ...rest] = splitByLength(cleanPrinterText(name), width) ?? []
    const furtherLines = rest.map(piece => this.builder.text(piece)).join('')
    return this.builder.text(quantity, true) + this.amount(first, unitPrice) + furtherLines
  }

  note(observations: string | null): string {
    return observations ? this.builder.text(`Obs: ${observations.replace(/\s*\n\s*/g, ' ')}`) : ''
  }
}

/** Tickets are printed on receipt printers only. */
export async function printOrderTicket(
  { dispatch, getState }: MarketplaceIntegration,
  buildBlocks: (ticket: OrderTicket) => string[],
): Promise<void> {
  const { HelperSettings: settings } = getState()
  if (settings.printer.model !== 'escpos') return
  const ticket = new OrderTicket(settings)
  await printContent(getState(), dispatch, [ticket.builder.reset(), ...buildBlocks(ticket), ticket.builder.feed(3)])
}
