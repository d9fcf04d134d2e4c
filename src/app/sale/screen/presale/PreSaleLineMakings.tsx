import { formatPizzaFlavorLines } from '@/order/rules/formatPizzaFlavorLines'
import type { SaleProduct } from '@/type/SaleProduct'

/** What the guest asked for besides the product: the flavours of a pizza, the note. */
export function PreSaleLineMakings({ line }: { line: SaleProduct }) {
  const makings = formatPizzaFlavorLines(line.pizzasnapshot).join('\n')
  return (
    <>
      {makings && <span className="makings">{makings}</span>}
      {line.note && <span className="line-note">{line.note}</span>}
    </>
  )
}
