/*
 * Lists the lines of a sold document and lets them be marked for return by box, by key or all at
 * once. The marks live in productListForReturn of the sale state, which selectAll and toggle
 * replace with a new array; confirmProductsForReturn is therefore dispatched without an argument.
 * The current row and the digits typed so far belong to ReturnLines alone and are gone when the
 * dialog closes.
 */
import { useRef, useState } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { getKeyName } from '@/core/kit/getKeyName'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { formatQuantity } from '@/helper/Function/product/units'
import { confirmProductsForReturn } from '@/sale/engine/document/saleReturn'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ReturnProduct } from '@/type/SceneSale'
import { STATUS_CONFIRMING_PRODUCTS_FOR_RETURN } from '@/type/sale'
import { getReturnLineAmounts } from './getReturnLineAmounts'
import { StatusDialog } from './StatusDialog'
import { typeLineNumber } from './typeLineNumber'
import './dialogs.css'

/** Which lines of a sold document come back. */
export function ReturnProductsDialog() {
  const dispatch = useAppDispatch()
  const lines = useAppState(state => state.SceneSale.productListForReturn)
  // The check of the length matters because every is true for an empty list, which would then show
  // as fully marked.
  const areAllSelected = lines.length > 0 && lines.every(line => line.selected)
  // Sets the same mark on copies of all lines; the button in the footer and the box in the table's
  // head both end here.
  const selectAll = (selected: boolean) =>
    dispatch(updateSaleReducer({ productListForReturn: lines.map(line => ({ ...line, selected })) }))
  return (
    <StatusDialog
      status={STATUS_CONFIRMING_PRODUCTS_FOR_RETURN}
      title="Selecione os produtos para devolução"
      size="lg"
      className="belowPrompt"
      onCancel={() => dispatch(resetSaleState())}
      onConfirm={() => dispatch(confirmProductsForReturn())}
      buttons={
        <Button
          text={areAllSelected ? 'Desmarcar todos' : 'Marcar todos'}
          hotkey={areAllSelected ? 'Y' : 'T'}
          color="light"
          icon="square-check"
          keepsFocusAway
          onClick={() => selectAll(!areAllSelected)}
        />
      }
    >
      <ReturnLines lines={lines} areAllSelected={areAllSelected} onSelectAll={selectAll} />
    </StatusDialog>
  )
}

interface ReturnLinesProps {
  lines: readonly ReturnProduct[]
  areAllSelected: boolean
  onSelectAll: (selected: boolean) => unknown
}

function ReturnLines({ lines, areAllSelected, onSelectAll }: ReturnLinesProps) {
  const dispatch = useAppDispatch()
  const [current, setCurrent] = useState(0)
  // Carries the digits from one key to the next. It is a ref because nothing on screen depends on
  // it; typeLineNumber gets it with the time of the key and returns what takes its place.
  const typed = useRef({ text: '', at: 0 })
  // If there is no name for the key, the legend leaves out its hint on marking.
  const toggleKey = useAppState(state => getKeyName(state.HelperSettings.hotkey.TOGGLE_RETURN_PRODUCT))

  // Turns the mark of one line over in a copy; the other lines stay the same objects.
  const toggle = (index: number) =>
    dispatch(
      updateSaleReducer({
        productListForReturn: lines.map((line, at) => (at === index ? { ...line, selected: !line.selected } : line)),
      }),
    )
  // Moving through the list drops the digits typed before: after a 1 and a move, a 2 does not
  // build on that 1.
  const select = (index: number) => {
    typed.current = { text: '', at: 0 }
    setCurrent(index)
  }
  const table = useListKeys<HTMLTableElement>({ length: lines.length, selected: current, select })
  // Returns true for a key that was used here and false for one that is left to others.
  useKeys('overlay', (event, { actions, overlay }) => {
    // With no overlay, or with one that does not hold this table, the keys are not meant for this
    // list.
    if (!overlay?.contains(table.current)) return false
    // Comes before the digits, so a digit that the settings bind to this action marks the line
    // instead of counting as a number.
    if (actions.includes('TOGGLE_RETURN_PRODUCT')) {
      toggle(current)
    } else if (/^\d$/.test(event.key)) {
      typed.current = typeLineNumber(typed.current, event.key, event.timeStamp, lines.length)
      // The numbers on screen count from 1 and the list from 0: a typed 3 gives index 2. A 0 gives
      // -1, finds no line and leaves the current row as it is.
      const index = Number(typed.current.text) - 1
      if (!lines[index]) return false
      setCurrent(index)
    } else return false
    return true
  })

  return (
    <>
      <div className="DialogTable">
        {/* A box that was touched gives the focus up: the keys belong to the list. */}
        <table ref={table} className="table ReturnLines" onFocus={event => event.target.blur()}>
          <thead>
            <tr>
              <th className="number">#</th>
              <th>
                <LineCheck label="Todos os produtos" checked={areAllSelected} onChange={onSelectAll} />
              </th>
              <th>Produto</th>
              <th className="number">Quantidade</th>
              <th className="number">Preço</th>
              <th className="number">Desconto Unit</th>
              <th className="number">Total</th>
            </tr>
          </thead>
          <tbody>
            {lines.map((line, index) => {
              const { unitDiscount, total } = getReturnLineAmounts(line)
              return (
                <tr key={line.iddocumentproduct ?? index} className={index === current ? 'active' : ''}>
                  <td className="number">{index + 1}</td>
                  <td>
                    <LineCheck
                      label={line.product_name}
                      checked={line.selected === true}
                      onChange={() => toggle(index)}
                    />
                  </td>
                  <td>{line.product_name}</td>
                  <td className="number">{formatQuantity(line.quantity, line.unit)}</td>
                  <td className="number">{formatMoney(line.price)}</td>
                  <td className="number">{formatMoney(unitDiscount)}</td>
                  <td className="number">{formatMoney(total)}</td>
                </tr>
              )
            })}
          </tbody>
        </table>
      </div>
      <ul className="DialogLegend">
        <li>Setas ↑ ↓ mudam o item</li>
        {toggleKey && <li>{toggleKey} marca ou desmarca</li>}
        <li>Digite o número do item para ir direto até ele</li>
      </ul>
    </>
  )
}

interface LineCheckProps {
  /** What a screen reader says. */
  label: string
  checked: boolean
  /**
   * Gets the new state of the box. The head hands it to selectAll, while the rows ignore it and
   * turn the stored mark over.
   */
  onChange: (checked: boolean) => unknown
}

/**
 * The box shows what the sale state says, so a click is seen only once the update has come back as
 * checked. It stays out of the tab order, in line with the table that blurs whatever gets the
 * focus.
 */
function LineCheck({ label, checked, onChange }: LineCheckProps) {
  return (
    <label className="form-check">
      <input
        className="form-check-input"
        type="checkbox"
        tabIndex={-1}
        aria-label={label}
        checked={checked}
        onChange={event => void onChange(event.target.checked)}
      />
    </label>
  )
}
