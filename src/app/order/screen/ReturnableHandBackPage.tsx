/*
 * Looks up a receipt by its code and offers to hand back what remains on it. The code and the
 * records found live in the SceneRoutineReturnable state: typing writes the code there, Enter
 * dispatches the search, and the table draws productListOut. The button dispatches the return
 * without arguments, so it depends on that same state.
 */
import { onEnter } from '@/core/keyboard/onEnter'
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { returnRemainingProducts, searchReturnableReceipt } from '@/order/returnable/handBackReturnables'
import { countRemaining, setRoutineReturnable } from '@/order/returnable/returnableRoutine'

/** What is left on a receipt, and the button that hands it back. */
export function ReturnableHandBackPage() {
  const dispatch = useAppDispatch()
  // An edit of the code empties productListOut in the same update, so the rows of the former
  // receipt and their button vanish as soon as the text differs from what was searched.
  const { sequential, productListOut: records } = useAppState(state => state.SceneRoutineReturnable)
  // One record with something left is enough: remainders of 0 and 3 enable the button, 0 and 0
  // disable it and show the notice instead. An empty list shows neither.
  const hasRemaining = records.some(record => countRemaining(record) > 0)
  // The column for used units adds those used and those already returned: 2 used and 1 returned
  // show as 3.
  return (
    <>
      <TextField
        label="Escaneie ou digite o código do recibo"
        name="sequential"
        className="ReceiptNumber"
        size="lg"
        inputMode="numeric"
        autoFocus
        value={sequential}
        onChange={text => dispatch(setRoutineReturnable({ sequential: text, productListOut: [] }))}
        onKeyDown={onEnter(() => dispatch(searchReturnableReceipt()))}
      />
      {records.length > 0 && (
        <>
          <table className="table">
            <thead>
              <tr>
                <th>Código</th>
                <th>Produto</th>
                <th className="number">Quantidade</th>
                <th className="number">Utilizado</th>
                <th className="number">Restante</th>
              </tr>
            </thead>
            <tbody>
              {records.map(record => (
                <tr key={record.idreturnablecontrol}>
                  <td>{record.plucode}</td>
                  <td className="words">{record.productname}</td>
                  <td className="number">{record.quantity}</td>
                  <td className="number">{record.used + record.returned}</td>
                  <td className="number">{countRemaining(record)}</td>
                </tr>
              ))}
            </tbody>
          </table>
          <Button
            text="Devolver produtos restantes"
            color="success"
            icon="check"
            size="lg"
            disabled={!hasRemaining}
            onClick={() => dispatch(returnRemainingProducts())}
          />
          {!hasRemaining && <p className="RoutineNotice outgoing">Não há produtos para devolução.</p>}
        </>
      )}
    </>
  )
}
