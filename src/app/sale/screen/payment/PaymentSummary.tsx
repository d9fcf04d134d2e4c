/*
 * Lists the amounts of the sale that is shown, one row for each entry that getPaymentSummary
 * derives from the state. The rows are compared by content, so a change elsewhere in the store
 * does not draw them again.
 */
import { countFigures } from '@/core/kit/countFigures'
import { useAppState } from '@/core/store'
import { formatNumber } from '@/helper/Function/numbers'
import { getShownSale } from '@/sale/screen/summary/getShownSale'
import { getPaymentSummary, type PaymentSummaryRow } from './getPaymentSummary'

export function PaymentSummary() {
  const rows = useAppState(state => getPaymentSummary(getShownSale(state)), isSameSummary)
  return (
    <dl className="card PaymentSummary">
      {rows.map(({ label, value, kind, hint }) => (
        <div key={label} className={kind}>
          <dt>
            {label}
            {hint && <small>{hint}</small>}
          </dt>
          <dd style={countFigures(formatNumber(value))}>
            <small>R$</small> {formatNumber(value)}
          </dd>
        </div>
      ))}
    </dl>
  )
}

/**
 * Order counts, and kind and hint are not compared: they have to follow from label and value, or
 * their change would not be drawn.
 */
function isSameSummary(left: PaymentSummaryRow[], right: PaymentSummaryRow[]): boolean {
  return (
    left.length === right.length &&
    left.every(({ label, value }, index) => label === right[index]?.label && value === right[index]?.value)
  )
}
