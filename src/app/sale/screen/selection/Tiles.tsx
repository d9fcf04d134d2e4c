import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'

/** About a screen full. */
const BATCH = 24
/** The next ones are there before a fast finger comes to them. */
const AHEAD = '1500px'

interface TilesProps<Item> {
  items: readonly Item[]
  /** What the tiles are about; another topic begins at the top. */
  topic: unknown
  children: (item: Item) => ReactNode
}

/** A wall of tiles that is drawn as far as it was looked at. */
export function Tiles<Item>({ items, topic, children }: TilesProps<Item>) {
  const area = useRef<HTMLDivElement>(null)
  const end = useRef<HTMLSpanElement>(null)
  const hasRolled = useRef(false)
  const [drawn, setDrawn] = useState(BATCH)
  const hasMore = drawn < items.length

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another topic begins at the top
  useLayoutEffect(() => {
    // Asking an area that never rolled where it stands makes the browser lay everything out twice.
    if (area.current && hasRolled.current) area.current.scrollTop = 0
  }, [topic])

  useEffect(() => {
    if (!hasMore || !end.current) return
    const observer = new IntersectionObserver(
      entries => entries.some(entry => entry.isIntersecting) && setDrawn(drawn + BATCH),
      { root: area.current, rootMargin: `0px 0px ${AHEAD}` },
    )
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [hasMore, drawn])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the pointer from moving the focus
    <div
      ref={area}
      className="selectionGridContainer"
      onMouseDown={event => event.preventDefault()}
      onScroll={() => {
        hasRolled.current = true
      }}
    >
      {items.slice(0, drawn).map(children)}
      {hasMore && <span ref={end} className="end" />}
    </div>
  )
}
