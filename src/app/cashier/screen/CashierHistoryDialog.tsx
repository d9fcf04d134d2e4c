/*
 * Lists the cash movements held in HelperCashierHistory and offers to print or delete one of them.
 * The selected row index in that state links the parts: clicks and list keys set it, and the
 * reprint and delete actions are called without naming a row. The buttons inside a row therefore
 * select it first and then run the same actions as the footer.
 */
import { formatInstant } from '@/cashier/books/CashierSlip'
import {
  closeCashierHistory,
  deleteCashierHistoryMovement,
  reprintCashierHistoryMovement,
  updateCashierHistory,
} from '@/cashier/movement/cashierHistory'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import './movement.css'

/**
 * An operation that is absent from this map is shown by its stored code.
 */
const OPERATION_NAMES: Record<string, string> = {
  income: 'Receita',
  expense: 'Despesa',
  reinforcement: 'Reforço',
  bleed: 'Sangria',
}

/** The movements of the open cashier: each can be printed again or deleted. */
export function CashierHistoryDialog() {
  const dispatch = useAppDispatch()
  const { visible, activeRowIndex } = useAppState(state => state.HelperCashierHistory)
  if (!visible) return null
  // The test is against null because 0 is a valid selection, the first row. Without a selection
  // both row actions are disabled, while the button that goes back stays usable.
  const action = { color: 'light', keepsFocusAway: true, disabled: activeRowIndex === null } as const
  return (
    <Modal
      show
      size="xl"
      className="CashierHistoryDialog"
      title="Histórico de movimentações de caixa"
      footer={
        <>
          <Button
            text="Voltar"
            color="light"
            icon="undo"
            keyAction="CANCEL"
            keepsFocusAway
            onClick={() => dispatch(closeCashierHistory())}
          />
          <Button
            {...action}
            text="Reimprimir"
            icon="print"
            keyAction="REPRINT_SALE"
            onClick={() => dispatch(reprintCashierHistoryMovement())}
          />
          <Button
            {...action}
            text="Excluir"
            icon="trash"
            keyAction="DELETE_CASHIER_MOVEMENT"
            onClick={() => dispatch(deleteCashierHistoryMovement())}
          />
        </>
      }
    >
      <Movements />
    </Modal>
  )
}

function Movements() {
  const dispatch = useAppDispatch()
  const { data, activeRowIndex } = useAppState(state => state.HelperCashierHistory)
  const select = (index: number) => {
    // An index without a row is ignored, so an empty list or a step past the end leaves the
    // selection as it was.
    if (data[index]) dispatch(updateCashierHistory({ activeRowIndex: index }))
  }
  // The action receives no row, so the selection has to be stored before it is dispatched. In the
  // other order it would start with the row that was selected earlier.
  const actOn = (index: number, action: typeof deleteCashierHistoryMovement | typeof reprintCashierHistoryMovement) => {
    select(index)
    // The type argument gives both actions one result type, since the parameter may be either of
    // them.
    return dispatch<unknown>(action())
  }

  // With nothing selected the list keys are given row 0 as their place, but the store keeps null,
  // so the footer actions stay disabled until a row is really selected.
  const list = useListKeys({ length: data.length, selected: activeRowIndex ?? 0, select })

  // Rows are keyed by the movement's id, so deleting one does not hand its element to the next. A
  // move type other than "in" is shown as money going out, and the name in paymentmethod_name
  // serves when paymentmethod is null or undefined.
  return (
    <div ref={list} className="movements">
      <table className="table">
        <thead>
          <tr>
            <th>Movimentado em</th>
            <th>Tipo</th>
            <th>Operação</th>
            <th>Forma de pagamento</th>
            <th className="number">Valor</th>
            <th aria-label="Ações" />
          </tr>
        </thead>
        <tbody>
          {data.map((row, index) => (
            <tr
              key={row.idcashiercontrolmovement}
              aria-selected={index === activeRowIndex}
              onClick={() => select(index)}
            >
              <td>{formatInstant(row.created)}</td>
              <td>{row.movetype === 'in' ? 'Entrada' : 'Saída'}</td>
              <td>{OPERATION_NAMES[row.operation] ?? row.operation}</td>
              <td>{row.paymentmethod ?? row.paymentmethod_name}</td>
              <td className="number">{formatMoney(row.amount)}</td>
              <td className="actions">
                <Button
                  color="light"
                  icon="print"
                  title="Imprimir comprovante"
                  keepsFocusAway
                  onClick={() => actOn(index, reprintCashierHistoryMovement)}
                />
                <Button
                  color="light"
                  icon="trash"
                  title="Excluir movimentação"
                  keepsFocusAway
                  onClick={() => actOn(index, deleteCashierHistoryMovement)}
                />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}
