/*
 * Lets the cashier choose the complements of the product being entered, by buttons or by arrow
 * keys. The choice is kept in the open dialog and changed by the list through updater functions.
 * Confirming first checks it against the groups, then writes it to the sale and confirms the
 * product. For an assembled pizza the dialog also shows the total with the complements chosen so
 * far.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { getAssembledPizzaUnitCents } from '@/order/pizza/pizzaAssembly'
import {
  type ComplementGroup,
  countChosen,
  describeMissingComplements,
  getChosenQuantity,
  readComplementGroups,
  stepComplement,
} from '@/order/rules/complementGroups'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { confirmProduct } from '@/sale/item/confirmProduct'
import { resetProduct } from '@/sale/item/resetProduct'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ProductRecord } from '@/type/database'
import type { ProductComplementSelection } from '@/type/SaleProduct'
import { STATUS_WAITING_PRODUCT_COMPLEMENTS } from '@/type/sale'
import './pizza.css'

/** What goes with the product being entered: a crust, extras, a cooking point. */
export function ProductComplementsDialog() {
  // Null in any other status, which unmounts the dialog together with its choice.
  const product = useAppState(({ SceneSale }) =>
    SceneSale.saleStatus === STATUS_WAITING_PRODUCT_COMPLEMENTS ? SceneSale.product : null,
  )
  // The key makes another product start with an empty choice and the cursor on the first row.
  return product && <OpenComplements key={product.idproduct} product={product} />
}

function confirmComplements(productComplements: ProductComplementSelection): AppThunk<Promise<void>> {
  const answer: AppThunk<Promise<void>> = async dispatch => {
    // Written first, because `confirmProduct` is handed no choice of its own.
    dispatch(updateSaleReducer({ productComplements }))
    await dispatch(confirmProduct())
  }
  return runSaleCommand(answer, { joinAs: 'confirmComplements' })
}

function OpenComplements({ product }: { product: ProductRecord }) {
  const dispatch = useAppDispatch()
  // Read again only for another product, not at each change of the choice.
  const groups = useMemo(() => readComplementGroups(product), [product])
  const [choice, setChoice] = useState<ProductComplementSelection>({})
  // Computed from the local choice, so the total follows each step before anything is stored. Null
  // shows no total.
  const pizzaCents = useAppState(state => getAssembledPizzaUnitCents(state, choice))
  const confirm = () => {
    // A text names what is still missing; the dialog then stays open with the choice untouched.
    const missing = describeMissingComplements(choice, groups)
    if (missing) showFastMessage(escapeHtml(missing), 'danger')
    else dispatch(confirmComplements(choice))
  }
  return (
    <StatusDialog
      status={STATUS_WAITING_PRODUCT_COMPLEMENTS}
      title={product.name}
      className="ChoiceDialog"
      buttons={
        pizzaCents !== null && (
          <output className="ChoicePrice">
            <span>
              Total da pizza: <strong>{formatMoney(pizzaCents / 100)}</strong>
            </span>
          </output>
        )
      }
      onConfirm={confirm}
      onCancel={() => dispatch(resetProduct())}
    >
      <ComplementList groups={groups} choice={choice} onChange={setChoice} />
    </StatusDialog>
  )
}

interface ComplementListProps {
  groups: readonly ComplementGroup[]
  choice: ProductComplementSelection
  /**
   * Takes a function instead of a finished choice, so that each step builds on the latest one.
   */
  onChange: (change: (choice: ProductComplementSelection) => ProductComplementSelection) => void
}

function ComplementList({ groups, choice, onChange }: ComplementListProps) {
  // One flat list lets a single cursor run through all groups: with groups of two and three
  // complements the rows are 0 to 4, and row 2 is the first of the second group.
  const rows = groups.flatMap(group => group.complements.map(complement => ({ group, complement })))
  const [cursor, setCursor] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  // Shared by the buttons and the arrows. The arrows do not pass the disabled state of the plus
  // button, so for them the limits are left to `stepComplement`.
  const step = (index: number, by: 1 | -1) => {
    const row = rows[index]
    if (row) onChange(chosen => stepComplement(chosen, row.group, row.complement, by))
  }
  useKeys('overlay', (_event, { actions, overlay }) => {
    // Keys count only in the overlay that holds this list. Without rows there is nothing to walk
    // through, and the remainder by zero below would give NaN.
    if (!overlay?.contains(list.current) || rows.length === 0) return false
    // Both directions wrap. With five rows, down from 4 gives 5 % 5 = 0, and up from 0 gives 4 % 5
    // = 4; adding the length first keeps the number from going below zero.
    if (actions.includes('MOVE_DOWN')) setCursor((cursor + 1) % rows.length)
    else if (actions.includes('MOVE_UP')) setCursor((cursor + rows.length - 1) % rows.length)
    else if (actions.includes('MOVE_RIGHT')) step(cursor, 1)
    else if (actions.includes('MOVE_LEFT')) step(cursor, -1)
    else return false
    // Reached only when one of the four arrows was used; other keys return false above.
    return true
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row that was walked to comes into view
  useLayoutEffect(() => {
    // With `nearest` a row that is already in view does not move the list.
    list.current?.querySelector('.current')?.scrollIntoView({ block: 'nearest' })
  }, [cursor])

  return (
    <div ref={list} className="ComplementGroups">
      {groups.map(group => (
        <section key={group.name}>
          <h3>{group.name.toUpperCase()}</h3>
          {group.complements.map(complement => {
            // Found by identity, which works because the rows hold the very objects of `groups`.
            // Two complements with equal names thus keep separate rows.
            const index = rows.findIndex(row => row.complement === complement)
            return (
              <div key={index} className={`ComplementRow ${index === cursor ? 'current' : ''}`}>
                <span>
                  {complement.name}
                  {complement.price > 0 && <small>+ {formatMoney(complement.price)}</small>}
                </span>
                <Button
                  {...STEP}
                  icon="minus"
                  aria-label={`Menos ${complement.name}`}
                  onClick={() => step(index, -1)}
                />
                <output>{getChosenQuantity(choice, group, complement)}</output>
                <Button
                  {...STEP}
                  icon="plus"
                  aria-label={`Mais ${complement.name}`}
                  disabled={countChosen(choice, group) >= group.maximum}
                  onClick={() => step(index, 1)}
                />
              </div>
            )
          })}
        </section>
      ))}
    </div>
  )
}

/** The arrows do what these buttons do, so the focus never stops on one. */
const STEP = { color: 'light', tabIndex: -1, keepsFocusAway: true } as const
