import { useAppState } from '@/core/store'

const MODELS_WITH_FOOTER = ['SALEMODEL_TRADITIONAL', 'SALEMODEL_CATEGORIZED']

/** Covers the window while the terminal works. A Pix wait that can be cancelled leaves the foot with its key in sight. */
export function LoadingVeil() {
  const { show, text, icon } = useAppState(state => state.HelperLoading)
  const leavesFooter = useAppState(
    state =>
      Boolean(state.SceneSale.tefCancelableWaiting) &&
      MODELS_WITH_FOOTER.includes(state.HelperSettings.general.saleModel),
  )
  if (!show) return null
  return (
    <div className={`LoadingVeil ${leavesFooter ? 'over-footer' : ''}`} role="status">
      {text !== '__hide' && (
        <div>
          {icon && <span className="spinner-border" />}
          <span>{text}</span>
        </div>
      )}
    </div>
  )
}
