/*
 * Prints the goods of a document as a heading and, for each product, its name, figures,
 * complements, note and discounts. buildItemLines drives it: buildItem gathers the parts of one
 * product from the smaller helpers and orders them by the settings. The widths in the heading and
 * in the calculation belong together, so a change to one has to be matched in the other or the
 * columns no longer line up.
 */
import { parseJson } from '@/helper/Function/json'
import { roundDecimals } from '@/helper/Function/numbers'
import { formatQuantity } from '@/helper/Function/product/units'
import { formatPizzaPrintLines } from '@/order/rules/formatPizzaPrintLines'
import type { DocumentProductRecord } from '@/type/database'
import { buildItemLine, spread } from './blocks'
import { type DocumentContext, money, NARROW_COLUMNS, WIDE_COLUMNS } from './documentContext'

type Paper = Pick<DocumentContext, 'columns' | 'settings'>
type Complements = Record<string, Record<string, { quantity?: number }>>

/** The lines sold, under their heading. */
export function buildItemLines(context: DocumentContext): string[] {
  const { builder, products } = context
  return [
    builder.text(buildHeading(context)),
    builder.line(),
    ...products.flatMap(product => buildItem(context, product)),
  ]
}

export function buildHeading({ columns, settings }: Paper): string {
  // The number passed in is the width of the fixed text: at 48 columns the wide heading has 39
  // fixed characters and gets 9 blanks. Math.max keeps repeat from throwing on paper narrower than
  // that text.
  const gap = (used: number) => ' '.repeat(Math.max(0, columns - used))
  if (columns > WIDE_COLUMNS) return `#   Descrição ${gap(39)} Qtde X Preço       Total`
  if (settings.printer.completeProductName && columns <= NARROW_COLUMNS) return `${gap(24)} Qtde X Preço      Total`
  return `Produto ${gap(32)} Qtde X Preço      Total`
}

/**
 * Fixed fields hold the figures of all items in line: 10 for the amount, 3 for " X ", 8 for the
 * price, 1 blank and 8 for the total make 30 characters, or 29 on paper up to 42 columns. Longer
 * values are not cut, they push the line wider.
 */
export function buildCalculation(
  { columns }: Paper,
  { quantity, unit, price }: Pick<DocumentProductRecord, 'quantity' | 'unit' | 'price'>,
): string {
  const amount = `${formatQuantity(quantity, unit)} ${unit ?? ''}`
  const total = money(quantity * price)
  return `${amount.padStart(10)} X ${money(price).padEnd(8)} ${total.padStart(columns > WIDE_COLUMNS ? 8 : 7)}`
}

export function chooseCode(
  { settings }: Paper,
  { product_code, product_plu }: Pick<DocumentProductRecord, 'product_code' | 'product_plu'>,
): string {
  const { printProductCode, printPluInsteadEan } = settings.printer
  if (!printProductCode) return ''
  // Whichever code is preferred, the other one steps in when it is missing or empty.
  return String((printPluInsteadEan ? product_plu || product_code : product_code || product_plu) ?? '')
}

function listMakings({ columns, settings }: DocumentContext, product: DocumentProductRecord): string[] {
  if (!settings.printer.printProductComplements) return []
  return describeMakings(product.pizzasnapshot, parseJson<Complements>(product.complements), columns)
}

/** What stands under a line: the flavours of a pizza, and each unit of its complements. */
export function describeMakings(pizzasnapshot: unknown, chosenByGroup: Complements | null, columns: number): string[] {
  // Each flavour is filled up with blanks to the width of the paper; longer ones stay as they are.
  const flavors = formatPizzaPrintLines(pizzasnapshot).map(line => line.padEnd(columns))
  return [...flavors, ...listComplements(chosenByGroup)]
}

/**
 * A quantity becomes repeated lines: "Bacon" with quantity 2 in group "Extras" gives "+ Extras:
 * Bacon" twice. A missing quantity counts as 1, and 0 gives no line.
 */
export function listComplements(chosenByGroup: Complements | null): string[] {
  return Object.entries(chosenByGroup ?? {}).flatMap(([group, chosen]) =>
    Object.entries(chosen).flatMap(([name, { quantity = 1 }]) =>
      Array.from({ length: Number(quantity) }, () => `+ ${group}: ${name}`),
    ),
  )
}

function buildItem(context: DocumentContext, product: DocumentProductRecord): string[] {
  const { builder, columns, settings } = context
  const { completeProductName, printProductNote, printProductDiscount } = settings.printer
  const sequential = String(product.sequential ?? '').padStart(3, '0')
  const calculation = buildCalculation(context, product)
  const code = chooseCode(context, product)
  const extras = listMakings(context, product).map(line => builder.text(line))
  const note = printProductNote && product.note ? [builder.text(`Obs: ${product.note}`)] : []

  // With complete names the name has a line to itself and the figures follow below the extras and
  // the note. Otherwise name, code and figures go to buildItemLine together, and the extras come
  // after.
  const lines = completeProductName
    ? [
        builder.text(`${sequential} ${product.product_name}`),
        ...extras,
        ...note,
        builder.text(placeCalculation(calculation, code, columns)),
      ]
    : [buildItemLine(builder, sequential, product.product_name, code, calculation), ...extras, ...note]

  const vipDiscount = product.total_vip_discount ?? 0
  // Shown whatever printProductDiscount says; that setting governs only the other discounts.
  if (vipDiscount > 0) lines.push(builder.text(spread('    Desconto VIP', `- ${money(vipDiscount)}`, columns)))
  // The VIP part is taken out of the sum because it has its own line: 2 and 5 with 2 of VIP leave
  // 5. Without rounding, 0.1 + 0.2 - 0.3 would leave a tiny positive rest and print a discount of
  // 0,00.
  const discount = roundDecimals((product.total_discount ?? 0) + (product.total_promotion ?? 0) - vipDiscount, 2)
  if (printProductDiscount && discount > 0) {
    lines.push(builder.text(spread('    Desconto', `- ${money(discount)}`, columns)))
  }
  return lines
}

/** The calculation at the right; before it as much of the code as fits. */
export function placeCalculation(calculation: string, code: string, columns: number): string {
  if (!code) return calculation.padStart(columns)
  const figures = calculation.trim()
  // The figures are never shortened, the code is. At 32 columns, figures of 23 characters leave 8
  // for the code, so a code of 13 digits shows its first 8; 8 + 1 + 23 fill the line.
  const shownCode = code.slice(0, Math.max(0, columns - figures.length - 1))
  return `${shownCode} ${figures.padStart(columns - shownCode.length - 1)}`
}
