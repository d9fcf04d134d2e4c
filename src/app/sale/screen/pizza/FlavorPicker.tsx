/*
 * Lists the flavours that the chosen size offers and narrows them by a typed search. Clicks and
 * Enter both end in the builder's `toggle`, which owns the selection and its maximum; only the
 * search text lives here. Pressing the mouse on a flavour leaves the focus where it was.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react'
import { markKeyUsed, typeIntoField } from '@/core/keyboard/keyRoad'
import { useKeys } from '@/core/keyboard/useKeys'
import { Icon } from '@/core/kit/Icon'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { removeAccents } from '@/helper/Function/text'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import type { PizzaBuilder } from './usePizzaBuilder'

/**
 * Applied to names and search alike, so that case, accents and outer spaces make no difference.
 */
const simplify = (text: string) => removeAccents(text.trim().toLowerCase())

/** The flavours of the size: touched one by one, or typed until only one is left and taken with Enter. */
export function FlavorPicker({ builder: { offer, selection, maximum, isChosen, toggle } }: { builder: PizzaBuilder }) {
  const isTouch = useAppState(state => state.HelperSettings.general.saleModel !== SALEMODEL_TRADITIONAL)
  const [search, setSearch] = useState('')
  const field = useRef<KeyboardField>(null)
  const grid = useRef<HTMLDivElement>(null)
  // An empty search is contained in every name and lists them all; before the offer has arrived
  // the list is empty.
  const listed = offer?.flavors.filter(({ name }) => simplify(name).includes(simplify(search))) ?? []

  // A focused field would open the on-screen keyboard over the flavours; a typed letter still finds the search.
  useLayoutEffect(() => {
    // The grid has a `tabIndex` of -1, so it can take the focus from code without being a stop for
    // Tab.
    if (isTouch) grid.current?.focus({ preventScroll: true })
  }, [isTouch])
  useKeys('overlay', (event, { overlay }) => {
    // One letter exactly: "a" or "ç" passes, while "Enter", "ArrowDown" and digits do not.
    if (field.current && overlay?.contains(field.current) && /^\p{L}$/u.test(event.key)) {
      typeIntoField(event, field.current)
    }
    return false
  })

  const takeOnlyMatch = (event: KeyboardEvent) => {
    const [match, another] = listed
    // `another` is set as soon as two flavours match, and then Enter takes none. A flavour already
    // chosen is left alone, since `toggle` would remove it.
    if (event.key !== 'Enter' || !search.trim() || !match || another || isChosen(match.idpizzaflavor)) return
    markKeyUsed(event)
    // Keeps this Enter from handlers further up, so that it takes a flavour and nothing else.
    event.stopPropagation()
    toggle(match)
    // Brings back the whole list for the next flavour.
    setSearch('')
  }
  return (
    <>
      <TextField
        aria-label="Pesquise o sabor"
        placeholder="Pesquise o sabor..."
        icon="search"
        inputRef={field}
        value={search}
        onChange={setSearch}
        onKeyDown={takeOnlyMatch}
      />
      <div ref={grid} tabIndex={-1} className={`FlavorGrid ${selection.length >= maximum ? 'full' : ''}`}>
        {listed.map(flavor => (
          <button
            key={flavor.idpizzaflavor}
            type="button"
            aria-pressed={isChosen(flavor.idpizzaflavor)}
            onMouseDown={event => event.preventDefault()}
            onClick={() => toggle(flavor)}
          >
            <strong>{flavor.name}</strong>
            <span>{formatMoney(flavor.price_cents / 100)}</span>
            {isChosen(flavor.idpizzaflavor) && <Icon name="check" />}
          </button>
        ))}
      </div>
    </>
  )
}
