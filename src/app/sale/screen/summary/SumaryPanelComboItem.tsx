/*
 * Folds the lines of one combo into a single receipt row. Name, note, quantity and unit price are
 * taken from the first line, while discount and total are worked out from all of them. The row
 * gets the sale index of each of its lines, so it is drawn as active whichever of them is
 * selected.
 */
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'
import { describeAllComplements } from './describeComplements'
import { ComboControls } from './ItemControls'
import { ItemRow, type RowMeasuring } from './ItemRow'
import { getComboAmounts } from './lineAmounts'

interface ComboItemProps extends RowMeasuring {
  comboInstanceUuid: string
  items: readonly { product: SaleProduct; index: number }[]
}

/** The lines of one combo, shown as the one thing that the customer ordered. */
export function SumaryPanelComboItem({ comboInstanceUuid, items, ...measuring }: ComboItemProps) {
  const lines = items.map(item => item.product)
  const [first] = lines
  if (!first) return null
  const { discount, total } = getComboAmounts(lines)
  // Counts different products, not lines: product ids 7, 7 and 9 give 2.
  const productCount = new Set(lines.map(line => line.idproduct)).size
  const complements = lines
    .map(line => ({ name: line.product_name, chosen: describeAllComplements(line.complements) }))
    .filter(({ chosen }) => chosen)
    .map(({ name, chosen }) => `${name}: ${chosen}`)
  // Lines of the same product with the same choices give equal texts, which the set reduces to
  // one; an empty note is dropped.
  const details = [...new Set(complements), first.note].filter(Boolean)
  return (
    <ItemRow
      {...measuring}
      indexes={items.map(item => item.index)}
      code={`Combo · ${productCount} itens`}
      quantity={`${formatNumber(first.comboQuantity, 0)} UN x ${formatMoney(first.comboUnitPrice)}`}
      name={
        <>
          <strong>{first.comboName}</strong>
          {details.length > 0 && <small className="details">{details.join('\n')}</small>}
        </>
      }
      amounts={[{ label: 'DESCONTO', value: discount }]}
      total={total}
      controls={<ComboControls comboInstanceUuid={comboInstanceUuid} name={first.comboName ?? ''} />}
    />
  )
}
