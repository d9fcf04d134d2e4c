import { formatMoney } from '@/helper/Function/numbers'
import { removeAccents } from '@/helper/Function/text'

const LINE_LENGTH = 20
const ELLIPSIS = '...'
const ONE_LINE_MODEL = /^(sc50|tc30)\d/i

/** What the cheapest flavour of a pizza size costs; null for a size without flavours. */
export type PizzaPrice = { cents: number | null }

/** The message that shows a product on a price checker of this model. */
export function formatPriceCheckerReply(
  name: string | null | undefined,
  price: number | null | undefined,
  model: string | null,
  pizzaPrice: PizzaPrice | null = null,
): string {
  const lineCount = ONE_LINE_MODEL.test(model?.trim() ?? '') ? 1 : 4
  const lines = wrapPriceCheckerName(name || 'PRODUTO', lineCount).map(line => line.padEnd(LINE_LENGTH))
  return `#${lines.join('').padEnd(lineCount * LINE_LENGTH)}|${describePrice(price, pizzaPrice).slice(0, LINE_LENGTH)}`
}

function describePrice(price: number | null | undefined, pizzaPrice: PizzaPrice | null): string {
  if (!pizzaPrice) return Number(price) > 0 ? formatMoney(price) : 'SEM PRECO'
  const cents = pizzaPrice.cents ?? 0
  return cents > 0 ? `A PARTIR ${formatMoney(cents / 100)}` : 'SEM SABOR'
}

/** The name in lines of plain ASCII that fit the display, without the "#" and "|" that divide messages. */
export function wrapPriceCheckerName(name: string, maxLines = 4): string[] {
  const words = removeAccents(name)
    .split(/[^\x21-\x7e]|[#|]/)
    .filter(Boolean)
  const lines: string[] = []
  // A word longer than a line comes in pieces; a piece that fills its line leaves no room for another.
  for (const piece of words.flatMap(word => word.match(/.{1,20}/g) ?? [])) {
    const last = lines.at(-1)
    if (last !== undefined && last.length + 1 + piece.length <= LINE_LENGTH)
      lines[lines.length - 1] = `${last} ${piece}`
    else lines.push(piece)
  }
  if (lines.length <= maxLines) return lines
  const shorten = (line: string) => line.slice(0, LINE_LENGTH - ELLIPSIS.length).trimEnd() + ELLIPSIS
  return lines.slice(0, maxLines).map((line, index) => (index === maxLines - 1 ? shorten(line) : line))
}
