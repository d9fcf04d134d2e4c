import { sumOf } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'

/** Each line is rounded by itself: the cents by which they then miss the total go onto the largest, one a line at most. */
export function reconcileItemTotals<Line extends { total_item: number }>(
  lines: readonly Line[],
  total: number,
): Line[] {
  const cents = lines.map(line => toCents(line.total_item))
  const gap = toCents(total) - sumOf(cents)
  if (Math.abs(gap) > lines.length) {
    throw new Error(
      'A soma dos itens não fecha com o total da venda. Revise os descontos e acréscimos antes de finalizar.',
    )
  }
  const largest = gap === 0 ? -1 : cents.indexOf(Math.max(...cents))
  return lines.map((line, index) => ({ ...line, ...(index === largest && { total_item: (cents[index] + gap) / 100 }) }))
}
