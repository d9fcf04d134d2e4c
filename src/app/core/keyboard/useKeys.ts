import { useEffect, useLayoutEffect, useRef } from 'react'
import { type KeyTaker, type KeyTakerPlace, takeKeys } from './keyRoad'

/** Puts a taker on the key road while the component is drawn. It acts on what was drawn last. */
export function useKeys(place: KeyTakerPlace, taker: KeyTaker): void {
  const newest = useRef(taker)
  useLayoutEffect(() => {
    newest.current = taker
  })
  useEffect(() => takeKeys(place, (event, note) => newest.current(event, note)), [place])
}
