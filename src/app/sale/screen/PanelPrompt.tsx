import type { CSSProperties } from 'react'
import { useAppState } from '@/core/store'
import {
  type SaleStatus,
  STATUS_CANCELLING_PRODUCT,
  STATUS_WAITING_CONSULT_PRICE,
  STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  STATUS_WAITING_PRODUCT_NOTE_SELECTION,
  STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
} from '@/type/sale'

/** What these wait for is touched on the panels themselves: no dialog tells of it. */
const ASKED_ON_THE_PANELS: ReadonlySet<SaleStatus | null> = new Set([
  STATUS_CANCELLING_PRODUCT,
  STATUS_WAITING_CONSULT_PRICE,
  STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  STATUS_WAITING_PRODUCT_NOTE_SELECTION,
  STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
])

/** Says what has to be touched, over the lines of the sale; a line's number that is typed takes its place. */
export function PanelPrompt() {
  const text = useAppState(({ SceneSale: { saleStatus, interactiveHumanOut, interactiveMachine } }) => {
    if (!ASKED_ON_THE_PANELS.has(saleStatus)) return ''
    return (saleStatus !== STATUS_WAITING_CONSULT_PRICE && interactiveHumanOut) || interactiveMachine
  })
  if (!text) return null
  return (
    <section
      className="InteractivePanel PanelPrompt warning"
      style={{ '--length': text.length } as CSSProperties}
      aria-live="polite"
    >
      <div>{text.toLocaleUpperCase('pt-BR')}</div>
    </section>
  )
}
