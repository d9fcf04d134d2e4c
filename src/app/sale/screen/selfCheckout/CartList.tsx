/*
 * Draws the sale's uncancelled lines for the guest and brings the end of the list into view when
 * their number changes. Up to 19 lines are plain elements inside the outer scroller; from 20 on, a
 * virtualized list with a scroller of its own takes over, which is why there are two scrolling
 * effects. While a line is being selected, the lines are told so and the add button is left out.
 */
import { useVirtualizer } from '@tanstack/react-virtual'
import { useEffect, useLayoutEffect, useRef } from 'react'
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { getScrollBehavior } from '@/helper/Function/screen'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import { STATUS_SEARCHING_PRODUCT } from '@/type/sale'
import { getActiveItems } from './activeItems'
import { CartLine } from './CartLine'

/** From so many lines on, only those in view are drawn. */
const LONG_CART = 20
/**
 * Pixels, and only a first guess: measureElement puts the real height in its place once a row is
 * drawn.
 */
const LINE_HEIGHT = 120

export function CartList({ isSelecting = false }: { isSelecting?: boolean }) {
  const lines = getActiveItems(useAppState(state => state.SceneSale.productList))
  const list = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the newest line comes into view
  useEffect(() => {
    // Runs at mount and at each change of the count, cancellations included. It aims at the bottom
    // of the content, not at a line, so the add button under the last line shows too.
    list.current?.scrollTo({ top: list.current.scrollHeight, behavior: getScrollBehavior() })
  }, [lines.length])
  return (
    <div ref={list} id="SelfCheckoutProductList" className="CartList">
      {lines.length === 0 && <EmptyCart />}
      {lines.length < LONG_CART ? (
        lines.map(line => <CartLine key={line.internal_uuid} line={line} isSelecting={isSelecting} />)
      ) : (
        <LongCart lines={lines} isSelecting={isSelecting} />
      )}
      {!isSelecting && <AddButton />}
    </div>
  )
}

function EmptyCart() {
  return (
    <div className="empty">
      <strong>Seu carrinho ainda está vazio</strong>
      <span>
        Passe o produto no
        <br />
        leitor de código de barras
      </span>
    </div>
  )
}

function LongCart({ lines, isSelecting }: { lines: readonly SaleProduct[]; isSelecting: boolean }) {
  const list = useRef<HTMLDivElement>(null)
  const rows = useVirtualizer({
    count: lines.length,
    getScrollElement: () => list.current,
    // A key that belongs to the line keeps a measured height with it when an earlier line is
    // cancelled and the indexes shift.
    getItemKey: index => lines[index]?.internal_uuid ?? index,
    estimateSize: () => LINE_HEIGHT,
    overscan: 3,
  })
  // A layout effect runs before the browser paints, so the list isn't seen at its top first. With
  // 25 lines it scrolls to index 24.
  useLayoutEffect(() => {
    rows.scrollToIndex(lines.length - 1, { align: 'end' })
  }, [rows, lines.length])
  return (
    <div ref={list} className="lines">
      <div className="virtual" style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <div key={key} ref={rows.measureElement} data-index={index} style={{ top: start }}>
            {lines[index] && <CartLine line={lines[index]} isSelecting={isSelecting} />}
          </div>
        ))}
      </div>
    </div>
  )
}

function AddButton() {
  const dispatch = useAppDispatch()
  const isOffered = useAppState(state => state.HelperSettings.general.showProductsCategorized)
  if (!isOffered) return null
  return (
    <Button
      id="btnAddProductSelfCheckout"
      text="Incluir produto"
      color="success"
      icon="plus"
      size="xl"
      keepsFocusAway
      onClick={() => dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_PRODUCT, selectedCategory: null }))}
    />
  )
}
