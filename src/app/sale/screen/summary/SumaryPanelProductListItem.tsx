/*
 * Draws one line of the sale as a summary row: codes, quantity and price, name with marks and
 * details, amounts and controls. The money comes from getLineAmounts, which is given the sale's
 * status only while this line is the selected one, so a value being typed is held back there and
 * other rows get null. Those rows therefore do not redraw as the status changes. The measuring
 * props pass through to ItemRow untouched.
 */
import { Fragment, memo } from 'react'
import { useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { formatQuantity } from '@/helper/Function/product/units'
import { formatPizzaFlavorLines } from '@/order/rules/formatPizzaFlavorLines'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import type { SaleProduct } from '@/type/SaleProduct'
import { describeComplements } from './describeComplements'
import { ItemControls } from './ItemControls'
import { ItemRow, type RowMeasuring } from './ItemRow'
import { getLineAmounts } from './lineAmounts'

interface ItemProps extends RowMeasuring {
  line: SaleProduct
  index: number
}

export const SumaryPanelProductListItem = memo(function SumaryPanelProductListItem({
  line,
  index,
  ...measuring
}: ItemProps) {
  // While the discount of this very line is typed, the old one is not shown.
  const typingStatus = useAppState(({ SceneSale }) =>
    SceneSale.selectedProductListIndex === index ? SceneSale.saleStatus : null,
  )
  // The total follows the typing too: 2 at 10.00 with a unit_discount of 1 shows 18, but 20 while
  // a new discount is typed.
  const { discount, vipDiscount, surcharge, total } = getLineAmounts(line, typingStatus)
  const unit = line.unit ?? line.product_unit
  // Empty codes go, and so does a repeat of the first: a PLU and a code that are both "12" show a
  // single "12".
  const codes = [line.product_plu, line.product_code].filter((code, place, all) => code && all.indexOf(code) === place)
  // The texts also serve as React keys below, so no two marks may read the same.
  const marks = [
    line.idproductcombo ? '(item de combo)' : '',
    isFromServiceOrder(line) ? '(item da OS)' : '',
    line.is_wholesale ? '(atacado)' : '',
  ].filter(Boolean)
  const details = [
    ...formatPizzaFlavorLines(line.pizzasnapshot),
    ...describeComplements(line.complements),
    line.note,
  ].filter(Boolean)
  return (
    <ItemRow
      {...measuring}
      indexes={[index]}
      cancelled={line.cancelled}
      code={codes.length > 0 ? `Código: ${codes.join(' / ')}` : ''}
      quantity={`${formatQuantity(line.quantity, unit)} ${unit} x ${formatMoney(line.price)}`}
      name={
        <>
          <strong>{line.product_name}</strong>
          {marks.map(mark => (
            <Fragment key={mark}>
              {' '}
              <small>{mark}</small>
            </Fragment>
          ))}
          {details.length > 0 && <small className="details">{details.join('\n')}</small>}
        </>
      }
      amounts={[
        { label: 'DESCONTO', value: discount },
        { label: 'DESCONTO VIP', value: vipDiscount, minus: true },
        { label: 'ACRÉSCIMO', value: surcharge },
      ]}
      total={total}
      controls={<ItemControls line={line} index={index} />}
    />
  )
})
