/*
 * Draws the dialog in which the drawer's notes, coins and other amounts are counted. The counts,
 * the selected row and the typed keys live in SceneCashierOpenClose: fields, buttons and key
 * presses dispatch actions from cashCalculator, and the dialog is drawn again from the state they
 * leave. The outer component decides on visibility and holds the footer; the inner one takes the
 * keys and moves the focus, and exists only while the dialog is shown. Pieces are summed in cents,
 * while other values and payment rows hold plain money values.
 */
import { useEffect, useRef } from 'react'
import { centsToValue, countTotalCents, sumPiecesCents } from '@/cashier/books/cashCount'
import { getMoneyInput } from '@/cashier/movement/typeAmountKey'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { parseInputValue } from '@/core/valueGetter/rawInput'
import { formatMoney } from '@/helper/Function/numbers'
import {
  CALCULATOR_EXTRA_INDEX,
  CALCULATOR_ROWS,
  useCalculatorTotalInCash as carryTotalToCash,
  clearCashCalculator,
  type DenominationKind,
  editCalculatorExtraValue,
  findCashPaymentMethodIndex,
  handleCalculatorKey,
  hideCashCalculator,
  printCalculatorCount,
  QUANTITY_FIELDS,
  removeCalculatorExtraValue,
  setCalculatorIndex,
  setCalculatorQuantity,
} from './cashCalculator'
import './calculator.css'

/**
 * The sums stay in cents up to this point and are converted just for display.
 */
const formatCents = (cents: number) => formatMoney(centsToValue(cents))

/** The operator counts the drawer by notes and coins. */
export function CashCalculatorDialog() {
  const dispatch = useAppDispatch()
  const scene = useAppState(state => state.SceneCashierOpenClose)
  // Returning null also unmounts Count, so its key handler and focus effect end with the dialog.
  // The hooks stand above this line because React needs them called in the same order on each
  // draw.
  if (!scene.calculatorVisible) return null
  const plain = { color: 'light', keepsFocusAway: true } as const
  return (
    <Modal
      show
      size="xl"
      className="CashCalculatorDialog"
      title="Calculadora de caixa"
      footer={
        <>
          <Button {...plain} text="Limpar" icon="trash" hotkey="F7" onClick={() => dispatch(clearCashCalculator())} />
          <Button
            {...plain}
            text="Imprimir contagem"
            icon="print"
            hotkey="F9"
            onClick={() => dispatch(printCalculatorCount())}
          />
          <Button
            text="Usar no Dinheiro"
            color="success"
            icon="check"
            hotkey="F8"
            disabled={findCashPaymentMethodIndex(scene) < 0}
            onClick={() => dispatch(carryTotalToCash())}
          />
          <Button {...plain} text="Fechar" icon="times" onClick={() => dispatch(hideCashCalculator())} />
        </>
      }
    >
      <Count />
    </Modal>
  )
}

function Count() {
  const dispatch = useAppDispatch()
  const scene = useAppState(state => state.SceneCashierOpenClose)
  const isCovered = useAppState(state => state.HelperValueGetter.visible)
  const columns = useRef<HTMLDivElement>(null)
  // Without a cash row the index is below zero, the lookup gives undefined, and the footer says
  // that there is no cash method instead of naming the row to be overwritten.
  const target = scene.paymentMethodList[findCashPaymentMethodIndex(scene)]

  // The keys are taken only when the overlay they belong to contains this count. For another
  // overlay, or none, nothing is dispatched.
  useKeys(
    'overlay',
    (event, note) => note.overlay?.contains(columns.current) && dispatch(handleCalculatorKey(event, note)),
  )
  // The selected index doubles as a position among the dialog's inputs. This holds as long as the
  // fields are drawn in the order of CALCULATOR_ROWS, with the banknotes before the coins; another
  // input in front of them would shift the focus by one row. The effect also depends on isCovered,
  // so the focus returns to the same row once the value getter closes.
  useEffect(() => {
    if (isCovered) return
    // The entry of other values has no field: its keys go to the dialog.
    const field = columns.current?.querySelectorAll('input')[scene.calculatorIndex]
    // The div can take the focus because of its tabIndex of -1.
    const control = field ?? columns.current
    control?.focus()
    // With the old quantity selected, the next digit replaces it instead of being added behind it.
    field?.select()
  }, [scene.calculatorIndex, isCovered])

  return (
    <div ref={columns} tabIndex={-1} className="columns">
      <section>
        <Denominations kind="banknote" title="Cédulas (informe a quantidade)" totalLabel="Total cédulas" />
      </section>
      <section>
        <Denominations kind="coin" title="Moedas (informe a quantidade)" totalLabel="Total moedas" />
        <ExtraValues />
      </section>
      <footer>
        <p>
          {target
            ? `Ao usar, substitui o valor de "${target.name}"${target.value === null ? '' : ` (hoje ${formatMoney(target.value)})`}`
            : 'Não há forma de pagamento em dinheiro nesta tela'}
        </p>
        <p className="counted">
          Total apurado <output>{formatCents(countTotalCents(scene))}</output>
        </p>
      </footer>
    </div>
  )
}

function Denominations({ kind, title, totalLabel }: { kind: DenominationKind; title: string; totalLabel: string }) {
  const dispatch = useAppDispatch()
  // Notes and coins keep their quantities in separate fields, each keyed by the piece's cents, so
  // a note and a coin of equal value would not share a count.
  const quantities = useAppState(state => state.SceneCashierOpenClose[QUANTITY_FIELDS[kind]])
  const selected = useAppState(state => state.SceneCashierOpenClose.calculatorIndex)
  // The index is taken before the filter, so it stays the position in the whole list. If seven
  // notes came first, the first coin would carry 7 and not 0, which is what calculatorIndex and
  // the focus effect expect.
  const rows = CALCULATOR_ROWS.map((row, index) => ({ ...row, index })).filter(row => row.kind === kind)
  // A quantity of zero, or none, leaves the row's sum blank. Three pieces of 5000 cents give 15000
  // cents, shown as 150 in money. Focusing a field by hand stores its index, so the marked row
  // follows the mouse as well as the keys.
  return (
    <>
      <h3>{title}</h3>
      {rows.map(({ cents, index }) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the field inside is its control
        <label key={cents} className={index === selected ? 'line selected' : 'line'}>
          <span>{formatCents(cents)}</span>
          <TextField
            inputMode="numeric"
            placeholder="Qtd."
            value={quantities[cents]}
            onFocus={() => dispatch(setCalculatorIndex(index))}
            onChange={typed => dispatch(setCalculatorQuantity(kind, cents, typed))}
          />
          <span>{quantities[cents] ? formatCents(cents * quantities[cents]) : ''}</span>
        </label>
      ))}
      <p className="subtotal">
        {totalLabel} <output>{formatCents(sumPiecesCents(quantities))}</output>
      </p>
    </>
  )
}

function ExtraValues() {
  const dispatch = useAppDispatch()
  const { extraValues, calculatorIndex } = useAppState(state => state.SceneCashierOpenClose)
  // The store keeps the raw typed text and the amount is derived from it here, with the input
  // rules of getMoneyInput. Until it is above zero the button shows its placeholder.
  const typed = useAppState(state => parseInputValue(state.SceneCashierOpenClose.extraRaw, getMoneyInput(state)).value)
  // Preventing the default of the mouse press keeps the focus where it was, so a click on the
  // entry does not pull the keys away from the dialog.
  return (
    <>
      <h3>Outros valores (digite e Enter)</h3>
      <button
        type="button"
        tabIndex={-1}
        className={calculatorIndex === CALCULATOR_EXTRA_INDEX ? 'line selected' : 'line'}
        onMouseDown={event => event.preventDefault()}
        onClick={() => dispatch(editCalculatorExtraValue())}
      >
        {typed > 0 ? formatMoney(typed) : 'Novo valor...'}
      </button>
      <div className="extras">
        {extraValues.map((value, position) => (
          <Button
            // biome-ignore lint/suspicious/noArrayIndexKey: equal amounts differ only by their place
            key={position}
            color="light"
            size="sm"
            icon="times"
            title="Remover valor"
            text={formatMoney(value)}
            keepsFocusAway
            onClick={() => dispatch(removeCalculatorExtraValue(position))}
          />
        ))}
      </div>
    </>
  )
}
