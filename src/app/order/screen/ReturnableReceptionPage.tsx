/*
 * Collects the packaging that a customer hands in, line by line, and confirms the lines together.
 * The draft line and the list productListIn live in the SceneRoutineReturnable state; the
 * component itself holds just the references that move the focus. A found product opens the
 * quantity and note fields, including the line appends to the list, and the confirm button appears
 * once the list has a line.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import { getKeyNote } from '@/core/keyboard/keyRoad'
import { onEnter } from '@/core/keyboard/onEnter'
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppDispatch, useAppState } from '@/core/store'
import {
  addReturnableItem,
  confirmReturnableReceipt,
  findReturnableProduct,
} from '@/order/returnable/receiveReturnables'
import { setRoutineReturnable } from '@/order/returnable/returnableRoutine'
import type { ReturnableLine } from '@/type/orders'

/** Code, Enter, quantity, Enter, note, Enter: one line of what the customer brought. */
export function ReturnableReceptionPage() {
  const dispatch = useAppDispatch()
  // While product is null the quantity, the note and the include button are disabled, so a code
  // has to be looked up before anything can be added.
  const { product, plucode, quantity, note, productListIn } = useAppState(state => state.SceneRoutineReturnable)
  // These references let the effect below put the cursor where work goes on: in the quantity once
  // a product is found, in the code while there is none.
  const codeField = useRef<KeyboardField>(null)
  const quantityField = useRef<KeyboardField>(null)
  const noteField = useRef<KeyboardField>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reception that was confirmed begins at the code again
  useLayoutEffect(() => (product ? quantityField : codeField).current?.focus(), [product, productListIn])

  // Enter on an empty quantity means one: "" becomes "1", while a typed "3" stays as it is.
  const leaveQuantity = () => {
    if (!quantity) dispatch(setRoutineReturnable({ quantity: '1' }))
    // The focus is moved by hand, because neither product nor productListIn changes here and the
    // effect therefore does not run.
    noteField.current?.focus()
  }
  // A bottle scanned while the quantity is asked types its code here: that is no quantity.
  const onQuantityKey = (event: KeyboardEvent) => {
    // Just the quantity is emptied. The product and the focus stay, so the operator can type the
    // quantity for the same line again.
    const dropScan = () => dispatch(setRoutineReturnable({ quantity: '' }))
    // The note on the native event tells a scan from typing. A key without such a note, or whose
    // note has no scanned product, leaves the field in the normal way.
    onEnter(getKeyNote(event.nativeEvent)?.scannedProduct ? dropScan : leaveQuantity)(event)
  }
  // An edit of the code drops the product found before, which locks the other fields until the
  // next lookup; otherwise a line could carry one product under the code of another. The quantity
  // keeps digits, commas and dots: "1,5kg" becomes "1,5".
  return (
    <>
      <div className="ReturnableFields">
        <TextField
          label="Código do produto"
          name="plucode"
          inputRef={codeField}
          value={plucode}
          onChange={text => dispatch(setRoutineReturnable({ plucode: text, product: null }))}
          onKeyDown={onEnter(() => dispatch(findReturnableProduct(plucode)))}
        />
        <TextField label="Nome do produto" className="wide" value={product?.name} disabled />
        <TextField
          label="Quantidade"
          inputMode="numeric"
          maxLength={6}
          inputRef={quantityField}
          disabled={!product}
          value={quantity}
          onChange={text => dispatch(setRoutineReturnable({ quantity: text.replace(/[^\d,.]/g, '') }))}
          onKeyDown={onQuantityKey}
        />
        <TextField
          label="Observação"
          inputRef={noteField}
          disabled={!product}
          value={note}
          onChange={text => dispatch(setRoutineReturnable({ note: text }))}
          onKeyDown={onEnter(() => dispatch(addReturnableItem()))}
        />
        <Button text="Incluir produto" icon="plus" disabled={!product} onClick={() => dispatch(addReturnableItem())} />
      </div>
      {productListIn.length > 0 && (
        <>
          <ReceivedLines lines={productListIn} />
          <Button
            text="Confirmar recebimento dos produtos"
            color="success"
            icon="check"
            size="lg"
            onClick={() => dispatch(confirmReturnableReceipt())}
          />
        </>
      )}
    </>
  )
}

/**
 * The table is for reading: a line already included can't be changed or removed here.
 */
function ReceivedLines({ lines }: { lines: readonly ReturnableLine[] }) {
  return (
    <table className="table">
      <thead>
        <tr>
          <th>Código</th>
          <th>Produto</th>
          <th className="number">Quantidade</th>
          <th>Observação</th>
        </tr>
      </thead>
      <tbody>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines are only appended
          <tr key={index}>
            <td>{line.plucode}</td>
            <td className="words">{line.productname}</td>
            <td className="number">{line.quantity}</td>
            <td className="words">{line.note}</td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}
