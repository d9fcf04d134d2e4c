/*
 * Builds the bill of an open order as a list of printer texts: header, highlighted numbers, items,
 * totals, note and customer. The builder, its width and the settings travel together through the
 * helpers, while the order itself is only read. Cancelled products are left out both of the item
 * list and of the sums, so the two agree. The totals are worked out afresh from the products,
 * because a service fee stored with them may be out of date.
 */
import { cleanPrinterText } from '@/device/print/cleanPrinterText'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'
import { sumBy } from '@/helper/Function/lists'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { roundDecimals } from '@/helper/Function/numbers'
import { splitByLength } from '@/helper/Function/text'
import type { WholePreSale } from '@/order/portal/readPreSaleAnswers'
import { formatForecastDate } from '@/order/rules/forecastDate'
import { parsePortalFlag, parseYesFlag } from '@/order/rules/orderSettings'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import { getServiceFee, shouldAutoApply10Percent } from '@/sale/totals/serviceFee'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'
import { PRESALETYPE_DELIVERY } from '@/type/sale'
import {
  buildHighlightBlock,
  buildItemLine,
  buildStoreHeader,
  type HighlightPair,
  isHighlightInverted,
  spread,
} from './blocks'
import { buildPreSaleCustomerBlock } from './buildPreSaleCustomerBlock'
import { money } from './documentContext'
import { buildCalculation, buildHeading, chooseCode, describeMakings, placeCalculation } from './itemLines'

/**
 * Passed on as it is to the helpers of itemLines, so that the heading and the items are laid out
 * for the same width.
 */
interface Paper {
  builder: PrintBuilder
  columns: number
  settings: HelperSettings
}

/** The bill of a comanda or a delivery order, before it is paid. */
export function buildPreSalePrintout(settings: HelperSettings, preSale: WholePreSale): string[] {
  const builder = new PrintBuilder(settings)
  const paper = { builder, columns: builder.columns, settings }
  const customerBlock = buildPreSaleCustomerBlock(builder, preSale, settings.printer.compactCustomerData)
  // Line breaks and the blanks around them become one blank, which makes the note a single running
  // text.
  const note = preSale.note?.replace(/\s*\n\s*/g, ' ')
  // The customer block is printed once, in one of two places: a bare name goes above the items, a
  // full customer record to the end. Items are numbered after the cancelled ones are filtered out,
  // so the numbers on paper have no gaps.
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    ...buildHead(paper, preSale),
    ...(preSale.customer ? [] : customerBlock),
    builder.text(buildHeading(paper)),
    builder.line(),
    ...preSale.products.filter(line => !line.cancelled).flatMap((line, index) => buildItem(paper, line, index + 1)),
    ...buildTotals(paper, preSale),
    ...(note ? [builder.line(), builder.centered('OBSERVAÇÃO', true), builder.text(note, true)] : []),
    ...(preSale.customer ? [builder.line(), ...customerBlock] : []),
    builder.feed(),
    builder.centered(`Impresso em ${dateLibrary(trustedNow()).format('DD/MM/YYYY HH:mm:ss')}`),
    builder.feed(3),
  ]
}

function buildHead({ builder, columns, settings }: Paper, preSale: WholePreSale): string[] {
  const { term, placeTerm, activePlaceControl, printUserAndTerminalOnPayment } = settings.presale
  const isDelivery = preSale.presaletype === PRESALETYPE_DELIVERY
  const pairs: HighlightPair[] = [[isDelivery ? 'PEDIDO' : term.toUpperCase(), preSale.identificator]]
  // The place is added even when it is empty, and a delivery has none. With two pairs the block
  // can set them side by side.
  if (activePlaceControl && !isDelivery) pairs.push([placeTerm.toUpperCase(), preSale.place ?? ''])
  const lines = [buildHighlightBlock(builder, pairs, isHighlightInverted(settings))]

  const created = parseCloudDate(preSale.created)
  if (created) lines.push(builder.centered(dateLibrary(created).format('[Data:] DD/MM/YYYY   [Hora:] HH:mm:ss')))
  // Stays false for orders other than deliveries, which then print no forecast.
  const forecast = isDelivery && formatForecastDate(preSale.forecastdeliverydate)
  // The forecast is printed in double size only if twice its length fits: 16 characters fill 32
  // columns exactly, 17 stay at normal size.
  if (forecast) {
    lines.push(
      builder.centered(parseYesFlag(preSale.instorepickup) ? 'RETIRADA PREVISTA' : 'ENTREGA PREVISTA', true),
      builder.text(forecast, true, columns, 'center', forecast.length * 2 <= columns ? 2 : undefined),
    )
  }
  if (printUserAndTerminalOnPayment) {
    const origin = `Terminal: ${settings.general.terminalNumber}   Operador: ${getLoggedUser()?.name ?? ''}`
    // Cut to the width so that a long operator name does not take a second line.
    lines.push(builder.centered(origin.slice(0, columns)))
  }
  lines.push(builder.line())
  if (preSale.usersellername) lines.push(builder.centered(`Vendedor: ${preSale.usersellername}`), builder.line())
  return lines
}

function buildItem(paper: Paper, line: SaleProduct, number: number): string[] {
  const { builder, columns, settings } = paper
  const sequential = String(number).padStart(3, '0')
  const calculation = buildCalculation(paper, { ...line, unit: line.product_unit })
  const code = chooseCode(paper, line)
  const makings = describeMakings(line.pizzasnapshot, line.complements, columns).map(text => builder.text(text))
  // The number is joined to the name before splitting, so it counts towards the width of the first
  // piece. Cleaning comes first because it can make the text longer.
  const name = splitByLength(cleanPrinterText(`${sequential} ${line.product_name}`), columns) ?? []
  const lines = settings.printer.completeProductName
    ? [
        ...name.map(piece => builder.text(piece)),
        ...makings,
        builder.text(placeCalculation(calculation, code, columns)),
      ]
    : [buildItemLine(builder, sequential, line.product_name, code, calculation), ...makings]

  // The figures above are those before the discount, which therefore gets a row of its own under
  // the item.
  if (line.total_discount > 0)
    lines.push(builder.text(spread('    Desconto', `- ${money(line.total_discount)}`, columns)))
  // A note of one line gets the word Observacao in front; a longer one is printed line by line
  // without it.
  const note = line.note ? line.note.split(/\r?\n/) : []
  return [...lines, ...note.map(text => builder.text(note.length > 1 ? text : `Observacao: ${text}`))]
}

/**
 * Each sum is rounded to the cent, which lets buildTotals compare two of them for equality. A
 * cancelled line counts as zero in all of them.
 */
function sumPreSaleProducts(products: readonly SaleProduct[]) {
  const sum = (read: (line: SaleProduct) => number) =>
    roundDecimals(
      sumBy(products, line => (line.cancelled ? 0 : read(line))),
      2,
    )
  return {
    // Each line to the cent, as it is printed and as the cashier charges it.
    totalItems: sum(line => roundDecimals(line.quantity * line.price, 2)),
    totalDiscount: sum(line => line.total_discount),
    totalPromotion: sum(line => line.total_promotion),
    totalSurcharge: sum(line => line.total_surcharge),
    totalDeliveryFee: sum(line => line.prorated_delivery_fee),
    totalServiceFee: sum(line => line.prorated_service_fee),
    methodSurcharge: sum(line => line.prorated_paymentmethod_surcharge ?? 0),
  }
}

function buildTotals({ builder, columns, settings }: Paper, preSale: WholePreSale): string[] {
  const sums = sumPreSaleProducts(preSale.products)
  const { totalItems, totalDiscount, totalPromotion, totalSurcharge, totalDeliveryFee, totalServiceFee } = sums
  // Amounts are padded to nine characters and the row is set to the right, so they stand under
  // each other whatever the length of the label.
  const row = (label: string, value: number, bold = true) =>
    builder.text(`${label} ${money(value).padStart(9)}`, bold, columns, 'right')
  // Rounds before testing, so a remainder below half a cent prints no row.
  const rowIfAny = (label: string, value: number, bold = true) =>
    roundDecimals(value, 2) > 0 ? [row(label, value, bold)] : []

  const reductions = totalDiscount + totalPromotion
  // The fee of an earlier bill knows nothing of what was ordered since, nor that it was waived.
  const otherSurcharge = roundDecimals(totalSurcharge - totalServiceFee, 2)
  const isWaived = parsePortalFlag(preSale.surchargewaived)
  // The fee is worked out anew only if nothing but the surcharge of the payment method remains
  // beside the old fee. A delivery fee or another surcharge makes the two sums differ, and the
  // stored surcharge is kept.
  const takesFee =
    otherSurcharge === sums.methodSurcharge &&
    !isWaived &&
    shouldAutoApply10Percent(settings, getPreSaleType(preSale), true)
  // For a waived fee the stored one is taken out and the rest stays: of a surcharge of 14.00 with
  // 9.00 service fee, 5.00 is still charged.
  const keptSurcharge = isWaived ? otherSurcharge : totalSurcharge
  // The fee is based on the products after discounts and promotions. Items of 100.00 with 10.00
  // off ask for the fee on 90.00; should that be 9.00, with no other surcharge, the total is
  // 99.00.
  const fee = getServiceFee(totalItems - reductions)
  const surcharge = takesFee ? fee + sums.methodSurcharge : keptSurcharge
  const total = roundDecimals(totalItems - reductions + surcharge, 2)
  // What was already paid does not change the total. It only adds the rows for the paid and the
  // remaining amount, where the latter is the total less this sum.
  const paid = sumBy(preSale.payments, payment => payment.value)
  return [
    ...(totalDiscount > 0 || totalSurcharge > 0 ? [row('Subtotal', totalItems)] : []),
    ...rowIfAny('Desconto', totalDiscount),
    ...rowIfAny('Promoções', totalPromotion),
    ...rowIfAny('Taxa de entrega', totalDeliveryFee),
    ...rowIfAny('Taxas', surcharge - totalDeliveryFee),
    row('TOTAL', total),
    ...(paid > 0 ? [builder.feed(), row('PAGO', paid, false), row('RESTANTE', total - paid)] : []),
    ...rowIfAny(
      'TROCO',
      sumBy(preSale.payments, payment => payment.change),
      false,
    ),
  ]
}
