/*
 * Draws the two tabs that decide which panel a vertical screen shows. A touch writes the panel to
 * the sale's state, and the layout reads the same field to choose what it mounts.
 */
import { useAppDispatch, useAppState } from '@/core/store'
import { getOperationTitle } from '@/helper/Function/getOperationTitle'
import { isMasculineWord } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { ACTIVEPANEL_SELECTION, ACTIVEPANEL_SUMMARY, type ActivePanel } from '@/type/sale'

/** On a vertical screen products and sale take turns. */
export function PanelTabs() {
  const title = useAppState(getOperationTitle)
  // Cancelled lines stay in the list but don't count: three lines with one cancelled give 2.
  const lines = useAppState(state => state.SceneSale.productList.filter(({ cancelled }) => !cancelled).length)
  return (
    <div className="PanelTabs" role="tablist">
      <PanelTab panel={ACTIVEPANEL_SELECTION}>Seleção de produtos</PanelTab>
      <PanelTab panel={ACTIVEPANEL_SUMMARY}>
        <span>
          Resumo {isMasculineWord(title) ? 'do' : 'da'} {title}
        </span>
        <span className="badge">{lines}</span>
      </PanelTab>
    </div>
  )
}

/**
 * Preventing the default on mouse down leaves the focus where it was, so a touch on a tab doesn't
 * take the keys away from an input.
 */
function PanelTab({ panel, children }: { panel: ActivePanel; children: React.ReactNode }) {
  const dispatch = useAppDispatch()
  const isActive = useAppState(state => state.SceneSale.activePanel === panel)
  return (
    <button
      type="button"
      role="tab"
      aria-selected={isActive}
      tabIndex={-1}
      onMouseDown={event => event.preventDefault()}
      onClick={() => dispatch(updateSaleReducer({ activePanel: panel }))}
    >
      {children}
    </button>
  )
}
