import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { animateScrollTop } from '@/helper/Function'

interface SearchListProps {
  /** Each search its own width: names need more than numbers. */
  size: 'lg' | 'xl'
  rows: readonly ReactNode[]
  activeIndex: number | null
  emptyText?: string
}

const SCROLL_MS = 200

/** What a search found, hanging from the prompt band. The keys of the sale work it. */
export function SearchList({
  size,
  rows,
  activeIndex,
  emptyText = 'Nenhum resultado foi encontrado na busca',
}: SearchListProps) {
  const list = useRef<HTMLUListElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: new rows move the active one
  useLayoutEffect(() => {
    const row = list.current?.querySelector<HTMLElement>('.active')
    if (!list.current || !row) return
    animateScrollTop(list.current, row.offsetTop - (list.current.clientHeight - row.clientHeight) / 2, SCROLL_MS)
  }, [rows, activeIndex])
  return (
    <ul ref={list} className={`SearchList ${size}`}>
      {rows.length === 0 && <li className="empty">{emptyText}</li>}
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the result
        <li key={index} className={`SearchListItem ${index === activeIndex ? 'active' : ''}`}>
          {row}
        </li>
      ))}
    </ul>
  )
}
