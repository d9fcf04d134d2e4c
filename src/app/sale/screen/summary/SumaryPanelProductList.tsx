/*
 * Lists the rows of the sale and keeps the selected one in view. Lines are first grouped into
 * rows, each a single line or a combo; a short sale is then drawn whole, a long one through a
 * virtualizer that mounts only the rows near the view. Selection is an index into the sale's
 * lines, not into the rows, so the virtual list has to translate it. Row keys come from uuids,
 * which lets a row keep its identity when its index changes.
 */
import { measureElement, useVirtualizer } from '@tanstack/react-virtual'
import { Fragment, useMemo, useRef } from 'react'
import { useAppState } from '@/core/store'
import { animateScrollTop } from '@/helper/Function/screen'
import { isMasculineWord } from '@/helper/Function/text'
import { type ComboRow, groupComboRows, isComboParentShown } from '@/payment/pricing/comboLines'
import { useAfterLayout } from '@/sale/screen/useAfterLayout'
import type { SaleProduct } from '@/type/SaleProduct'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { getShownSale } from './getShownSale'
import { SumaryPanelComboItem } from './SumaryPanelComboItem'
import { SumaryPanelProductListItem } from './SumaryPanelProductListItem'

/** From here on only the rows in view are drawn, so that a long sale goes on scanning fast. */
const VIRTUAL_FROM = 20
/**
 * Rows mounted beyond each edge of the view, so that a small scroll does not run into blank space.
 */
const OVERSCAN = 3
const SCROLL_MS = 200

type Row = ComboRow<SaleProduct>

/** The lines of the sale; the one just entered is always in view. */
export function SumaryPanelProductList() {
  const productList = useAppState(state => getShownSale(state).productList)
  // A customer document is enough to leave the empty screen, even before the first line.
  const isEmpty = useAppState(({ SceneSale }) => !SceneSale.productList.length && !SceneSale.customerCpfCnpj)
  const isGrouped = useAppState(state => isComboParentShown(state.HelperSettings.general))
  // Keeps the same array until the lines or the setting change, so other redraws do not group
  // again.
  const rows = useMemo(() => groupComboRows(productList, isGrouped), [productList, isGrouped])
  if (isEmpty) return <SumaryPanelProductListEmpty />
  // Counts lines, not rows: 24 lines grouped into 6 combos still get the virtual list.
  return productList.length < VIRTUAL_FROM ? <PlainList rows={rows} /> : <VirtualList rows={rows} />
}

function PlainList({ rows }: { rows: Row[] }) {
  const list = useRef<HTMLOListElement>(null)
  const selectedIndex = useAppState(state => state.SceneSale.selectedProductListIndex)
  // A new line may take the place of the selected one.
  useAfterLayout(list, `${selectedIndex} of ${rows.length}`, element => {
    const row = element.querySelector<HTMLElement>('.active')
    if (!row) return
    // Centres the row. With a row 60 high, 500 below the top of the list, and a view of 300, the
    // target is 500 - (300 - 60) / 2 = 380.
    const target = row.offsetTop - element.offsetTop - (element.clientHeight - row.clientHeight) / 2
    animateScrollTop(element, target, SCROLL_MS)
  })
  return (
    <ol ref={list} className="SumaryPanelProductList">
      {rows.map(row => (
        <Fragment key={getRowKey(row)}>
          <ListRow row={row} />
        </Fragment>
      ))}
    </ol>
  )
}

function VirtualList({ rows }: { rows: Row[] }) {
  const list = useRef<HTMLDivElement>(null)
  const isTraditional = useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL)
  const selectedIndex = useAppState(state => state.SceneSale.selectedProductListIndex)
  // A combo row matches when any of its lines is selected. No selection becomes -1, which is no
  // line's index, so the result is -1 as well.
  const selectedRow = rows.findIndex(row => getRowIndexes(row).includes(selectedIndex ?? -1))
  const virtualizer = useVirtualizer<HTMLDivElement, HTMLElement>({
    count: rows.length,
    getScrollElement: () => list.current,
    // A guess in pixels that holds until the row has been measured; it also stands in when no
    // measured size is cached.
    estimateSize: () => (isTraditional ? 60 : 76),
    // Measured sizes are cached by key, so they follow their rows when one is inserted or removed.
    getItemKey: index => getRowKey(rows[index]),
    overscan: OVERSCAN,
    // A new row tells its height after the layout, in time for its first picture.
    measureElement: (element, entry, all) =>
      entry
        ? measureElement(element, entry, all)
        : (all.measurementsCache[all.indexFromElement(element)]?.size ?? all.options.estimateSize(0)),
  })
  useAfterLayout(list, selectedRow, element => {
    const row = element.querySelector('.active')
    // A mounted row is moved only as far as needed. One outside the drawn range has no element to
    // scroll to, so the virtualizer goes there by its index.
    if (row) row.scrollIntoView({ block: 'nearest' })
    else if (selectedRow >= 0) virtualizer.scrollToIndex(selectedRow)
  })

  const drawn = virtualizer.getVirtualItems()
  // Padding takes the place of the rows that are not mounted, which keeps the scrollbar true. With
  // 100 rows of 60 and indexes 30 to 45 drawn, it is 1800 above and 6000 - 2760 = 3240 below.
  const above = drawn[0]?.start ?? 0
  const below = virtualizer.getTotalSize() - (drawn.at(-1)?.end ?? 0)
  return (
    <div ref={list} className="SumaryPanelProductList">
      <ol style={{ paddingTop: above, paddingBottom: below }}>
        {drawn.map(({ key, index }) => {
          const row = rows[index]
          return (
            <Fragment key={key}>
              {row && <ListRow row={row} measure={virtualizer.measureElement} position={index} />}
            </Fragment>
          )
        })}
      </ol>
    </div>
  )
}

interface ListRowProps {
  row: Row
  /** The virtual list measures each row as it is drawn, and again when its content changes. */
  measure?: (element: HTMLElement | null) => void
  /**
   * The row's place among the rows, not the lines. ItemRow writes it to data-index, where the
   * virtualizer looks up which row an element belongs to.
   */
  position?: number
}

/**
 * In the plain list measure and position are undefined, so the row is drawn without either.
 */
function ListRow({ row, ...measuring }: ListRowProps) {
  return row.type === 'single' ? (
    <SumaryPanelProductListItem line={row.product} index={row.index} {...measuring} />
  ) : (
    <SumaryPanelComboItem comboInstanceUuid={row.comboInstanceUuid} items={row.items} {...measuring} />
  )
}

function getRowIndexes(row: Row): number[] {
  return row.type === 'single' ? [row.index] : row.items.map(item => item.index)
}

function getRowKey(row: Row | undefined): string {
  if (!row) return ''
  return row.type === 'single' ? row.product.internal_uuid : row.comboInstanceUuid
}

/** Nothing is being sold: the checkout is free, or waits for its comanda. */
function SumaryPanelProductListEmpty() {
  const onlyPreSales = useAppState(state => state.HelperSettings.presale.keepOnlyPreSaleWorking)
  const term = useAppState(state => state.HelperSettings.presale.term)
  const identificator = useAppState(({ SceneSale }) => SceneSale.selectedPreSale?.identificator ?? null)
  // Without the pre-sale setting the checkout is announced as free. With it, the text asks for the
  // term with the article of its gender, as in "Informe a" and "comanda", until a pre-sale gives
  // an identificator to show instead.
  const [first, second] = !onlyPreSales
    ? ['Caixa', 'Livre']
    : identificator === null
      ? [`Informe ${isMasculineWord(term) ? 'o' : 'a'}`, term]
      : [term, identificator]
  return (
    <div className={`SumaryPanelProductListEmpty ${onlyPreSales ? 'small' : ''}`}>
      <p>
        {first}
        <br />
        {second}
      </p>
    </div>
  )
}
