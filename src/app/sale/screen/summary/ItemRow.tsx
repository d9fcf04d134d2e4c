import type { ReactNode } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'

/** What is asked here is about the selected line: a touch on another must not move the answer there. */
const ASKING_ABOUT_LINE: readonly (is.SaleStatus | null)[] = [
  is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
  is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
  is.STATUS_CONFIRMING_PRODUCT_CANCELATION,
]

/** How the virtual list measures a row: as it is drawn, and again when its content changes. */
export interface RowMeasuring {
  measure?: (element: HTMLElement | null) => void
  position?: number
}

interface ItemRowProps extends RowMeasuring {
  /** The places of the row's lines in the sale. */
  indexes: readonly number[]
  cancelled?: boolean
  code: string
  quantity: string
  name: ReactNode
  amounts: readonly { label: string; value: number; minus?: boolean }[]
  total: number
  controls?: ReactNode
}

/** One row of the receipt: what, how many, how much. A click selects it, a second one confirms it. */
export function ItemRow({
  indexes,
  cancelled = false,
  code,
  quantity,
  name,
  amounts,
  total,
  controls,
  measure,
  position,
}: ItemRowProps) {
  const dispatch = useAppDispatch()
  const isActive = useAppState(({ SceneSale }) => indexes.includes(SceneSale.selectedProductListIndex ?? -1))
  const isNew = useAppState(
    ({ SceneSale }) =>
      SceneSale.selectedPreSale !== null && indexes.some(index => SceneSale.alteredProductIndexList.includes(index)),
  )
  const classes = [
    'SumaryPanelProductListItem',
    isActive && 'active',
    cancelled && 'cancelled',
    isNew && !isActive && 'new',
  ]
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys of the sale move the selection
    <li
      ref={measure}
      data-index={position}
      className={classes.filter(Boolean).join(' ')}
      onClick={() => dispatch(selectRow(indexes))}
      onDoubleClick={() => dispatch(confirmRow(indexes))}
    >
      <small className="sequence">
        Nº: {(indexes[0] ?? 0) + 1}
        {code && `\u2002${code}`}
      </small>
      <small className="measure">{quantity}</small>
      <div className="name">{name}</div>
      <div className="amounts">
        {amounts
          .filter(({ value }) => value > 0)
          .map(({ label, value, minus }) => (
            <span key={label}>
              <small>{label}</small>
              {minus && '- '}
              {formatMoney(value)}
            </span>
          ))}
        <span>
          <small>TOTAL</small>
          <strong>{formatMoney(total)}</strong>
        </span>
      </div>
      {controls}
    </li>
  )
}

function selectRow([index = null]: readonly (number | null)[]): AppThunk {
  return (dispatch, getState) => {
    if (ASKING_ABOUT_LINE.includes(getState().SceneSale.saleStatus)) return
    dispatch(updateSaleReducer({ selectedProductListIndex: index }))
  }
}

function confirmRow(indexes: readonly number[]): AppThunk {
  return (dispatch, getState) => {
    const { selectedProductListIndex } = getState().SceneSale
    if (indexes.includes(selectedProductListIndex ?? -1)) dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
  }
}
