import { SumaryPanelFooter } from './SumaryPanelFooter'
import { SumaryPanelHeader } from './SumaryPanelHeader'
import { SumaryPanelProductList } from './SumaryPanelProductList'
import './summary.css'

/** The sale in progress, like a receipt that is being written. */
export function SumaryPanel() {
  return (
    <section className="card SumaryPanel">
      <SumaryPanelHeader />
      <SumaryPanelProductList />
      <SumaryPanelFooter />
    </section>
  )
}
