import type { CSSProperties } from 'react'
import { useAppState } from '@/core/store'
import { STATUS_WAITING_CONSULT_PRICE } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/** Says what has to be touched, over the lines of the sale; a line's number that is typed takes its place. */
export function PanelPrompt() {
  const text = useAppState(({ SceneSale: { saleStatus, interactiveHumanOut, interactiveMachine } }) => {
    if (getStatusTraits(saleStatus).asks === 'line') return interactiveHumanOut || interactiveMachine
    return saleStatus === STATUS_WAITING_CONSULT_PRICE ? interactiveMachine : ''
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
