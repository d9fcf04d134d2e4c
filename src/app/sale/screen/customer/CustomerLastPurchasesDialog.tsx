/*
 * Shows the customer's past purchases as cards, each of which can be selected or repeated. Both
 * the purchases and the selected index live in the store, so that the sale's keys and a click on a
 * card move the same mark. Each card works out for itself whether it is the selected one and then
 * scrolls itself into view. Clicking the summary merely selects; the button beneath it passes the
 * whole purchase on to be repeated, selected or not.
 */
import { useLayoutEffect, useRef } from 'react'
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { dateIsoToBr } from '@/helper/Function/dates'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { closeCustomerLastPurchases, selectCustomerLastPurchase } from '@/order/customerOrder/customerLastPurchases'
import { repeatCustomerPurchase } from '@/order/customerOrder/repeatCustomerPurchase'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import type { CustomerPurchase } from '@/type/orders'
import { STATUS_VIEWING_CUSTOMER_PURCHASES } from '@/type/sale'

/** What the customer bought lately, to be ordered again. The sale's keys move through the cards and repeat one. */
export function CustomerLastPurchasesDialog() {
  const dispatch = useAppDispatch()
  const name = useAppState(state => state.SceneSale.selectedCustomer?.name)
  const purchases = useAppState(state => state.SceneSale.customerLastPurchases)
  // A customer without a name leaves the title without its dash, and an empty list is answered
  // with a sentence instead of a blank dialog.
  return (
    <StatusDialog
      status={STATUS_VIEWING_CUSTOMER_PURCHASES}
      title={`Últimas compras${name ? ` — ${name}` : ''}`}
      size="lg"
      className="CustomerPurchases belowPrompt"
      cancelText="Voltar"
      onCancel={() => dispatch(closeCustomerLastPurchases())}
    >
      {purchases.length === 0 && <p>Nenhuma compra encontrada para este cliente.</p>}
      <div className="purchases">
        {purchases.map((purchase, index) => (
          <PurchaseCard key={purchase.iddocument} purchase={purchase} index={index} />
        ))}
      </div>
    </StatusDialog>
  )
}

/**
 * The index must be the purchase's place in customerLastPurchases, as it is compared with the
 * stored one and sent back on a click. Sorting or filtering the cards alone would select the wrong
 * purchase.
 */
function PurchaseCard({ purchase, index }: { purchase: CustomerPurchase; index: number }) {
  const dispatch = useAppDispatch()
  const isSelected = useAppState(state => state.SceneSale.customerLastPurchasesSelectedIndex === index)
  const card = useRef<HTMLElement>(null)
  // As a layout effect it scrolls before the browser paints, so the mark is not seen out of view
  // first. With 'nearest', a card that is already visible stays where it is.
  useLayoutEffect(() => {
    if (isSelected) card.current?.scrollIntoView({ block: 'nearest' })
  }, [isSelected])
  // Cancelling the mouse-down keeps the focus where it was, and the click still arrives. The first
  // ten characters of an ISO stamp are its date, and a missing stamp becomes empty text. Each item
  // yields two sibling spans, its name and its amount, so the keys need a suffix to stay unique;
  // 0.5 at 30.00 shows 15.00.
  return (
    <article ref={card} className={isSelected ? 'active' : undefined}>
      <button
        type="button"
        className="summary"
        aria-pressed={isSelected}
        tabIndex={-1}
        onMouseDown={event => event.preventDefault()}
        onClick={() => dispatch(selectCustomerLastPurchase(index))}
      >
        <strong>{dateIsoToBr(String(purchase.realizeddate ?? '').slice(0, 10))}</strong>
        <strong>{formatMoney(purchase.totaldocument)}</strong>
        {purchase.items.flatMap(({ quantity, unit, productname, price }, line) => [
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a past sale never move
          <span key={`${line} name`}>{`${formatNumber(quantity, 3)} ${unit ?? ''} × ${productname ?? ''}`}</span>,
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a past sale never move
          <span key={`${line} total`}>{formatMoney(price * quantity)}</span>,
        ])}
      </button>
      <Button
        text="Repetir compra"
        icon="check"
        keepsFocusAway
        onClick={() => dispatch(repeatCustomerPurchase(purchase))}
      />
    </article>
  )
}
