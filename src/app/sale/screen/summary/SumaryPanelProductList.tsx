import { useVirtualizer } from '@tanstack/react-virtual'
import { Fragment, useLayoutEffect, useMemo, useRef } from 'react'
import { useAppState } from '@/core'
import { animateScrollTop, isMasculineWord } from '@/helper/Function'
import { type ComboRow, groupComboRows, isComboParentShown } from '@/payment'
import type { SaleProduct } from '@/type/SaleProduct'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { SumaryPanelComboItem } from './SumaryPanelComboItem'
import { SumaryPanelProductListItem } from './SumaryPanelProductListItem'

/** From here on only the rows in view are drawn, so that a long sale goes on scanning fast. */
const VIRTUAL_FROM = 20
const OVERSCAN = 3
const SCROLL_MS = 200

type Row = ComboRow<SaleProduct>

/** The lines of the sale; the one just entered is always in view. */
export function SumaryPanelProductList() {
  const productList = useAppState(state => state.SceneSale.productList)
  const isEmpty = useAppState(({ SceneSale }) => !SceneSale.productList.length && !SceneSale.customerCpfCnpj)
  const isGrouped = useAppState(state => isComboParentShown(state.HelperSettings.general))
  const rows = useMemo(() => groupComboRows(productList, isGrouped), [productList, isGrouped])
  if (isEmpty) return <SumaryPanelProductListEmpty />
  return productList.length < VIRTUAL_FROM ? <PlainList rows={rows} /> : <VirtualList rows={rows} />
}

function PlainList({ rows }: { rows: Row[] }) {
  const list = useRef<HTMLOListElement>(null)
  const selectedIndex = useAppState(state => state.SceneSale.selectedProductListIndex)
  const lineCount = rows.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new line may take the place of the selected one
  useLayoutEffect(() => {
    const row = list.current?.querySelector<HTMLElement>('.active')
    if (!list.current || !row) return
    const target = row.offsetTop - list.current.offsetTop - (list.current.clientHeight - row.clientHeight) / 2
    animateScrollTop(list.current, target, SCROLL_MS)
  }, [selectedIndex, lineCount])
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
  const list = useRef<HTMLOListElement>(null)
  const isTraditional = useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL)
  const selectedIndex = useAppState(state => state.SceneSale.selectedProductListIndex)
  const selectedRow = rows.findIndex(row => getRowIndexes(row).includes(selectedIndex ?? -1))
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => list.current,
    estimateSize: () => (isTraditional ? 60 : 76),
    getItemKey: index => getRowKey(rows[index]),
    overscan: OVERSCAN,
  })
  useLayoutEffect(() => {
    if (selectedRow >= 0) virtualizer.scrollToIndex(selectedRow)
  }, [selectedRow, virtualizer])
  return (
    <ol ref={list} className="SumaryPanelProductList">
      <li className="all" style={{ height: virtualizer.getTotalSize() }}>
        <ol style={{ transform: `translateY(${virtualizer.getVirtualItems()[0]?.start ?? 0}px)` }}>
          {virtualizer.getVirtualItems().map(({ key, index }) => {
            const row = rows[index]
            return (
              <Fragment key={key}>
                {row && <ListRow row={row} measure={virtualizer.measureElement} position={index} />}
              </Fragment>
            )
          })}
        </ol>
      </li>
    </ol>
  )
}

interface ListRowProps {
  row: Row
  /** The virtual list measures each row as it is drawn, and again when its content changes. */
  measure?: (element: HTMLElement | null) => void
  position?: number
}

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
  const identificator = useAppState(({ SceneSale }) =>
    SceneSale.selectedPreSale ? SceneSale.preSaleIdentificator : null,
  )
  const [first, second] = !onlyPreSales
    ? ['Caixa', 'Livre']
    : identificator === null
      ? [`Informe ${isMasculineWord(term) ? 'o' : 'a'}`, term]
      : [term, identificator]
  return (
    <div className={`SumaryPanelProductListEmpty ${onlyPreSales ? 'small' : ''}`}>
      {first}
      <br />
      {second}
    </div>
  )
}
