import { type ReactNode, useMemo, useRef } from 'react'
import { useAppDispatch } from '@/core/store'
import { animateScrollTop } from '@/helper/Function/screen'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { useAfterLayout } from '@/sale/screen/useAfterLayout'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

interface SearchListProps<Item> {
  /** Each search its own width: names need more than numbers. */
  size: 'lg' | 'xl'
  items: readonly Item[]
  renderItem: (item: Item) => ReactNode
  activeIndex: number | null
  /** Where the sale keeps the active index. */
  indexField: 'searchProductSelectedIndex' | 'searchDocumentSelectedIndex'
  emptyText?: string
}

const SCROLL_MS = 200

/** What a search found, hanging from the prompt band. The keys of the sale work it; a touch goes to a row and confirms it. */
export function SearchList<Item>({
  size,
  items,
  renderItem,
  activeIndex,
  indexField,
  emptyText = 'Nenhum resultado foi encontrado na busca',
}: SearchListProps<Item>) {
  const dispatch = useAppDispatch()
  const list = useRef<HTMLUListElement>(null)
  const confirm = (place: number) => {
    dispatch(updateSaleReducer({ [indexField]: place }))
    dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
  }
  const rows = items.map((item, place) => (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the sale's keys confirm the active row
    <li
      // biome-ignore lint/suspicious/noArrayIndexKey: each result is written into the rows of the last one, which is faster
      key={place}
      className={`SearchListItem ${place === activeIndex ? 'active' : ''}`}
      onClick={() => confirm(place)}
    >
      {renderItem(item)}
    </li>
  ))
  // A new result moves the active row; the rows that follow below it do not.
  const selection = useMemo(() => ({ items, activeIndex }), [items, activeIndex])
  useAfterLayout(list, selection, element => {
    const row = element.querySelector<HTMLElement>('.active')
    if (!row) return
    const top = Math.max(0, row.offsetTop - (element.clientHeight - row.clientHeight) / 2)
    // At each letter the first row is the active one, and the list stands at its top already.
    if (top > 0 || element.scrollTop > 0) animateScrollTop(element, top, SCROLL_MS)
  })
  return (
    <ul ref={list} className={`SearchList ${size}`}>
      {rows.length === 0 && <li className="empty">{emptyText}</li>}
      {rows}
    </ul>
  )
}
