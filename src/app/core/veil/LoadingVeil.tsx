import { Button } from '@/core/kit/Button'
import { useAppState } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
import { isCounter } from '@/type/saleModels'

/**
 * Covers the window while the terminal works. A card wait that can be ended leaves the sale's foot with its key in sight;
 * where there is none, the veil has the button itself.
 */
export function LoadingVeil({ onEndCardWait }: { onEndCardWait: () => void }) {
  const { show, text, icon } = useAppState(state => state.HelperLoading)
  const canEnd = useAppState(state => Boolean(state.SceneSale.tefCancelableWaiting))
  const hasFooter = useAppState(state => isCounter(state.HelperSettings.general) && isSaleScene())
  if (!show) return null
  return (
    <div className={`LoadingVeil ${canEnd && hasFooter ? 'over-footer' : ''}`} role="status">
      {text !== '__hide' && (
        <div>
          {icon && <span className="spinner-border" />}
          <span>{text}</span>
        </div>
      )}
      {canEnd && !hasFooter && <Button text="Cancelar" color="danger" icon="times" size="lg" onClick={onEndCardWait} />}
    </div>
  )
}
