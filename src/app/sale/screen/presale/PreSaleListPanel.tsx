/*
 * Shows the presales of the manager's list with a search field above them, drawn as a list or as a
 * grid of cards. The typed text lives in the search field; each change of it, and each new list
 * from the store, dispatches a search that writes the filtered list and the selection back to the
 * store. The panel below reads both from there and never filters by itself. It draws rows through
 * a virtualizer, and a measured width decides how many cards share a row.
 */
import { useVirtualizer } from '@tanstack/react-virtual'
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Icon } from '@/core/kit/Icon'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppDispatch, useAppState } from '@/core/store'
import { STATUS_MANAGING_PRESALE } from '@/type/sale'
import { PreSaleEntry } from './PreSaleEntry'
import { searchPreSales } from './searchPreSales'
import { useManagedWords } from './useManagedWords'

const CARD_WIDTH = 200
/**
 * Pixels a row is taken to have until it has been drawn and measured.
 */
const USUAL_HEIGHT = { list: 76, card: 150 }

export function PreSaleListPanel() {
  const { term } = useManagedWords()
  // With any other value of the setting, the heading and the search remain and no entries are
  // drawn.
  const layout = useAppState(state => state.HelperSettings.presale.managerPreSalesLayout)
  return (
    <section className="card PreSaleListPanel">
      <h2 className="card-title">{term}s</h2>
      <SearchField />
      {(layout === 'list' || layout === 'card') && <PreSaleList layout={layout} />}
    </section>
  )
}

function SearchField() {
  const dispatch = useAppDispatch()
  const { term, ending } = useManagedWords()
  const [search, setSearch] = useState('')
  const field = useRef<KeyboardField>(null)
  // False outside the manager's status, so that the effect below rests. A list that was read anew
  // has a new identity and runs the search again with the same text.
  const list = useAppState(({ SceneSale }) => SceneSale.saleStatus === STATUS_MANAGING_PRESALE && SceneSale.preSaleList)
  const searched = useRef(search)
  useLayoutEffect(() => {
    if (!list) return
    // The second argument tells typing from a refresh. On the first run and on a new list both
    // texts are equal, so a refresh cannot move the selection to a presale by its number.
    dispatch(searchPreSales(search, search !== searched.current))
    searched.current = search
  }, [dispatch, search, list])
  // Preventing the default of the mouse press leaves the focus in the field, so the operator can
  // type on after clearing.
  const clear = (
    <button
      type="button"
      className="field-button"
      title="Limpar"
      onMouseDown={event => event.preventDefault()}
      onClick={() => setSearch('')}
    >
      <Icon name="times" />
    </button>
  )
  // The key that opened the manager has ended by then, and is not typed into the field.
  useEffect(() => {
    const timer = window.setTimeout(() => field.current?.focus())
    return () => window.clearTimeout(timer)
  }, [])
  return (
    <TextField
      waitsForTouch
      icon="search"
      aria-label="Pesquisar"
      placeholder={`Pesquise pel${ending} ${term}...`}
      value={search}
      onChange={setSearch}
      inputRef={field}
      after={search && clear}
    />
  )
}

/** Only the rows in view are drawn: a full house has hundreds of comandas. */
function PreSaleList({ layout }: { layout: 'list' | 'card' }) {
  const preSales = useAppState(state => state.SceneSale.preSaleListFiltered)
  const selected = useAppState(state => state.SceneSale.selectedPreSale?.idpresale)
  const scroller = useRef<HTMLDivElement>(null)
  const width = useWidth(scroller)
  // A width of 650 gives 3 columns. Before the first measurement the width is 0, and the lower
  // bound of 1 keeps the divisions below from dividing by zero.
  const columns = layout === 'card' ? Math.max(1, Math.floor(width / CARD_WIDTH)) : 1
  // Counts rows and not presales: 7 presales in 3 columns make 3 rows, the last one holding a
  // single card.
  const rows = useVirtualizer({
    count: Math.ceil(preSales.length / columns),
    getScrollElement: () => scroller.current,
    estimateSize: () => USUAL_HEIGHT[layout],
    // The rectangle on screen would be scaled by the application's zoom.
    measureElement: element => (element as HTMLElement).offsetHeight,
    overscan: 2,
  })
  // Index 7 in 3 columns lies in row 2. A selection that is not listed gives -1, which stays
  // negative after the division and scrolls nowhere.
  const selectedRow = Math.floor(preSales.findIndex(({ idpresale }) => idpresale === selected) / columns)
  useEffect(() => {
    // The effect depends on the row number, so a refresh that leaves the selection in its row does
    // not take the operator's own scrolling back.
    if (selectedRow >= 0) rows.scrollToIndex(selectedRow)
  }, [rows, selectedRow])
  return (
    <div className={`scroller as-${layout}`} ref={scroller}>
      <div style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <div
            key={key}
            className="entries"
            data-index={index}
            ref={rows.measureElement}
            style={{ top: start, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
          >
            {preSales.slice(index * columns, (index + 1) * columns).map(preSale => (
              <PreSaleEntry key={preSale.idpresale} preSale={preSale} isSelected={preSale.idpresale === selected} />
            ))}
          </div>
        ))}
      </div>
    </div>
  )
}

function useWidth(element: RefObject<HTMLElement | null>): number {
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    // The observer also reports once when it begins to observe, which is how the first width
    // arrives. The inner width is taken, without a scrollbar.
    const observer = new ResizeObserver(() => setWidth(element.current?.clientWidth ?? 0))
    if (element.current) observer.observe(element.current)
    return () => observer.disconnect()
  }, [element])
  return width
}
