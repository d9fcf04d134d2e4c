/*
 * Lays out the slip for a weighed plate: store header, product, weights, price, total and a
 * barcode with its digits below. buildWeighingTicket returns the pieces in paper order, all
 * written by one PrintBuilder made from the settings. It converts units but does not work out the
 * total, so weight, price, total and barcode must already agree in the WeighingTicket.
 */
import { PrintBuilder, type PrintContent } from '@/device/print/PrintBuilder'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import type { HelperSettings } from '@/type/HelperSettings'
import { buildStoreHeader } from './blocks'

/**
 * Money comes in two units: unitPrice is printed as it stands, while totalCents is divided by 100,
 * so 2345 prints as 23,45.
 */
export interface WeighingTicket {
  productName: string
  netGrams: number
  /**
   * Zero or less leaves the tare line off the ticket.
   */
  tareGrams: number
  /** Reais a kilogram. */
  unitPrice: number
  totalCents: number
  /** A scale label of 13 digits. */
  barcode: string
}

/**
 * Three decimals keep the single gram visible: 350 becomes "0,350 kg".
 */
export const formatGrams = (grams: number) => `${formatNumber(grams / 1000, 3)} kg`

/** What the guest of a buffet takes to the cashier. */
export function buildWeighingTicket(settings: HelperSettings, ticket: WeighingTicket): PrintContent {
  const builder = new PrintBuilder(settings)
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    builder.centered('TICKET DE PESAGEM', true),
    builder.centered(dateLibrary(trustedNow()).format('DD/MM/YYYY HH:mm:ss')),
    builder.line(),
    builder.text(ticket.productName),
    builder.text(`Peso líquido: ${formatGrams(ticket.netGrams)}`),
    ticket.tareGrams > 0 ? builder.text(`Tara do prato: ${formatGrams(ticket.tareGrams)}`) : '',
    builder.text(`Preço do kg: ${formatMoney(ticket.unitPrice)}`),
    builder.line(),
    builder.centered('TOTAL', true),
    builder.text(formatMoney(ticket.totalCents / 100), true, builder.columns, 'center', 2),
    builder.feed(),
    builder.barcode(ticket.barcode, 80, 2),
    builder.centered(ticket.barcode),
    builder.feed(),
    builder.centered('Apresente este ticket no caixa'),
    builder.feed(),
  ]
}
