import { type ReactElement, useRef } from 'react'
import { animateScrollTop } from '@/helper/Function/screen'
import { useAfterLayout } from '@/sale/screen/useAfterLayout'

interface SearchListProps {
  /** Each search its own width: names need more than numbers. */
  size: 'lg' | 'xl'
  /** Keyed by what they show: a row that stays in the result is not made anew. */
  rows: readonly ReactElement[]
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
  // New rows move the active one.
  useAfterLayout(list, rows, element => {
    const row = element.querySelector<HTMLElement>('.active')
    if (!row) return
    const top = Math.max(0, row.offsetTop - (element.clientHeight - row.clientHeight) / 2)
    // At each letter the first row is the active one, and the list stands at its top already.
    if (top > 0 || element.scrollTop > 0) animateScrollTop(element, top, SCROLL_MS)
  })
  return (
    <ul ref={list} className={`SearchList ${size}`}>
      {rows.length === 0 && <li className="empty">{emptyText}</li>}
      {rows.map((row, index) => (
        <li key={row.key} className={`SearchListItem ${index === activeIndex ? 'active' : ''}`}>
          {row}
        </li>
      ))}
    </ul>
  )
}
