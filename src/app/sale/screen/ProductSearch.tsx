/*
 * Turns typing, scanning and touching into product searches. Text with letters searches while it
 * is typed; a number waits for Enter or the button, and both go through the same submit. The field
 * is uncontrolled: it keeps its own text, while the store holds the line and the results that the
 * list is drawn from. A scan detector follows the keys, so that submit can tell a scanned code
 * from typed text.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { hasDialogWithButtons, markKeyUsed, useAppDispatch, useAppState } from '@/core'
import { Button } from '@/core/kit/Button'
import { useOnScreenKeyboard } from '@/core/kit/useOnScreenKeyboard'
import { formatNumber, isNumeric } from '@/helper/Function'
import {
  classifyEntrySource,
  createScanDetector,
  getKeyEventTime,
  isSaleStartingWithKey,
  setInteractiveHuman,
} from '@/sale/input'
import { isAlwaysAskQuantity, runProductSearch, selectProduct } from '@/sale/item'
import * as is from '@/type/sale'

/**
 * In other statuses the field gives up the focus.
 */
const SEARCHABLE_STATUSES: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_WAITING_PRODUCT,
  is.STATUS_SEARCHING_PRODUCT,
  is.STATUS_WAITING_CONSULT_PRICE,
  is.STATUS_SEARCHING_PRODUCT_CONSULTING,
])
/** "3*789" is a quantity and a code. */
const CODE = /^(\d+\*)?\d+$/

/** Finds products by code or name, typed or scanned; a touch on one sells it. */
export function ProductSearch() {
  const dispatch = useAppDispatch()
  const field = useRef<HTMLInputElement>(null)
  // Made once per mount, because it has to remember the timing of keys from one render to the
  // next.
  const [detector] = useState(() => createScanDetector({ interKeyMs: 60, minLength: 6, maxEnterGapMs: 150 }))
  const products = useAppState(state => state.SceneSale.searchProductResult)
  const line = useAppState(state => state.SceneSale.interactiveHumanIn)
  const asksQuantity = useAppState(isAlwaysAskQuantity)
  const isReady = useAppState(
    state =>
      SEARCHABLE_STATUSES.has(state.SceneSale.saleStatus) &&
      !hasDialogWithButtons(state) &&
      !state.HelperAskPermission.visible &&
      !state.HelperValueGetter.visible,
  )

  useEffect(() => {
    if (isSaleStartingWithKey()) return
    // Elsewhere the keys belong to what the sale asks.
    if (isReady) field.current?.focus()
    else field.current?.blur()
  }, [isReady])
  // Empties the field when the sale clears its line, for instance after a product went in. Typed
  // digits never reach the line, so it stays as it was, this doesn't run, and they are left
  // standing.
  useEffect(() => {
    if (!line && field.current) field.current.value = ''
  }, [line])

  const search = (text: string) => {
    // A number waits for its Enter: it is a code.
    if (isNumeric(text)) return
    // The line goes in first: without it the list stays hidden and the hint is shown, even when
    // there are results.
    dispatch(setInteractiveHuman(text))
    dispatch(runProductSearch(text))
  }
  const keyboard = useOnScreenKeyboard(search)
  const submit = (time: number) => {
    const typed = field.current?.value.trim() ?? ''
    // A code may be scanned behind a name that was left standing there.
    const lastNumber = typed.match(/\d+$/)?.[0] ?? ''
    // With "cafe" left in the field and 7891234567890 scanned behind it, the text is
    // "cafe7891234567890" and only the number is searched. If the digits were typed by hand, as in
    // "cafe500", the whole text counts.
    const text = detector.isScanned(lastNumber, time) ? lastNumber : typed
    if (!text) return
    const source = classifyEntrySource(detector, text, time)
    // The scanner may already be typing the next code.
    if (CODE.test(text) && field.current) field.current.value = ''
    dispatch(runProductSearch(text, true, source))
  }
  // The detector has to see each key, Enter included, before submit asks it about the scan. Enter
  // is marked as used, so that other key handling can tell it was taken here.
  const pressKey = (event: KeyboardEvent) => {
    const time = getKeyEventTime(event.nativeEvent)
    detector.onKeyDown(event, time)
    if (event.key !== 'Enter') return
    markKeyUsed(event)
    submit(time)
  }

  return (
    <section className={`card SelectionGrid ${isReady ? '' : 'resting'}`}>
      <div className="search">
        <input
          ref={field}
          id="categorizedSelectionSearch"
          type="search"
          className="form-control form-control-lg"
          placeholder="Pesquise por um produto..."
          maxLength={50}
          autoComplete="off"
          onChange={event => search(event.target.value)}
          onKeyDown={pressKey}
          // Only a touch asks for the keyboard: the field has the focus all day.
          onClick={keyboard.open}
          onBlur={keyboard.close}
        />
        <Button
          text="Pesquisar"
          icon="search"
          color="success"
          size="lg"
          keepsFocusAway
          onClick={() => submit(performance.now())}
        />
      </div>
      {line && products.length > 0 ? (
        <ul className="results">
          {products.map(product => (
            <li key={product.idproduct}>
              <button
                type="button"
                className="btn btn-light"
                tabIndex={-1}
                onMouseDown={event => event.preventDefault()}
                onClick={() => dispatch(selectProduct(product, null, asksQuantity))}
              >
                <span>{product.name}</span>
                <strong>R$ {formatNumber(product.price)}</strong>
              </button>
            </li>
          ))}
        </ul>
      ) : (
        <p className="results hint">
          {line ? 'Nenhum produto foi encontrado na busca' : 'Passe o produto no leitor ou digite o código ou o nome'}
        </p>
      )}
    </section>
  )
}
