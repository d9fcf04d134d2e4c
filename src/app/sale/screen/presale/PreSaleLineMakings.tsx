import { formatPizzaFlavorLines } from '@/order/rules/formatPizzaFlavorLines'
import type { SaleProduct } from '@/type/SaleProduct'

/** What the guest asked for besides the product: the flavours of a pizza, and the note. */
export function PreSaleLineMakings({ line }: { line: SaleProduct }) {
  const flavors = formatPizzaFlavorLines(line.pizzasnapshot).join('\n')
  return (
    <>
      {flavors && <span className="flavors">{flavors}</span>}
      {line.note && <span className="line-note">{line.note}</span>}
    </>
  )
}
