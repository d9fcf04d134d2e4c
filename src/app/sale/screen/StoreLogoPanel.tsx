import { readStoreLogo } from '@/core/theme/chooseLogo'
import { InfoPanel } from './InfoPanel'

/** The shop's sign beside the sale, over that of the system. */
export function StoreLogoPanel() {
  const logo = readStoreLogo()
  return (
    <div className="StoreLogoPanel column">
      <div className="card">{logo && <img className="store-logo" src={logo} alt="Logotipo da loja" />}</div>
      <InfoPanel />
    </div>
  )
}
