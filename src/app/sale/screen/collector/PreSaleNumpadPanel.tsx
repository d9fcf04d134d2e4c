/*
 * Lets a waiter key in a comanda's number and open it, or start a new one or a merge. The digits
 * are gathered in local state and reach the store's thunks only when the check button is pressed.
 * Opening and creating both empty them, so the next waiter begins afresh.
 */
import { useState } from 'react'
import { Button } from '@/core/kit/Button'
import { useAppDispatch } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { askPreSaleIdentificator, openPreSaleByIdentificator } from '@/order/presale/openPreSaleByIdentificator'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SHOWING_PRESALE_MERGE } from '@/type/sale'
import { usePreSaleWords } from './usePreSaleWords'

/** Beside the list, on a terminal that is wide enough for several waiters to share. */
export function PreSaleNumpadPanel() {
  const dispatch = useAppDispatch()
  const { term, ofTheTerm } = usePreSaleWords()
  // Kept as text rather than as a number, so that leading zeros survive: 0, 0, 7 gives "007".
  const [digits, setDigits] = useState('')
  // The updater form adds to the latest text, so two taps that come before a new render both
  // count.
  const digitKey = (digit: string) => (
    <Button key={digit} text={digit} color="light" keepsFocusAway onClick={() => setDigits(typed => typed + digit)} />
  )
  const create = () => {
    setDigits('')
    dispatch(askPreSaleIdentificator())
  }
  // The order does no harm: digits keeps the value of this render, so after 1 and 2 the display is
  // emptied and "12" is still sent.
  const open = () => {
    setDigits('')
    dispatch(openPreSaleByIdentificator(digits))
  }
  // Both choices are reset here too, so the dialog starts without a source or target from before.
  const merge = () =>
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_SHOWING_PRESALE_MERGE,
        mergeSourcePreSale: null,
        mergeTargetPreSale: null,
      }),
    )
  return (
    <aside className="card PreSaleNumpadPanel">
      <Button text={`Nova ${escapeHtml(term)}`} icon="plus" size="lg" keepsFocusAway onClick={create} />
      <output>
        <small>Nº {ofTheTerm}</small>
        {digits || '—'}
      </output>
      <div className="digits">
        {[...'789456123'].map(digitKey)}
        <Button
          icon="backspace"
          aria-label="Apagar"
          color="light"
          keepsFocusAway
          onClick={() => setDigits(digits.slice(0, -1))}
        />
        {digitKey('0')}
        <Button icon="check" aria-label="Abrir" color="success" disabled={!digits} keepsFocusAway onClick={open} />
      </div>
      <Button text={`Unir ${escapeHtml(term)}s`} color="light" size="lg" keepsFocusAway onClick={merge} />
    </aside>
  )
}
