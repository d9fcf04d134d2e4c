/*
 * Shows the name of a newly added product for four seconds, or until the guest touches the banner.
 * The timer runs on while another screen is open, as isAtCart only decides about the drawing.
 */
import { useEffect, useRef, useState } from 'react'
import { Icon } from '@/core/kit/Icon'
import { useAppState } from '@/core/store'
import { isSecurityBalanceActive } from '@/sale/screen/selfCheckout/securityBalance/getTracker'
import type { SaleProduct } from '@/type/SaleProduct'

const SHOWN_MS = 4000

/** Without a scale under the bags, the guest is reminded to keep what he has scanned apart from the rest. */
export function PlaceAsideBanner({ isAtCart }: { isAtCart: boolean }) {
  const isWanted = useAppState(
    state =>
      state.HelperSettings.general.showPlaceProductAsideMessage &&
      state.SceneSale.saleInitialized &&
      !isSecurityBalanceActive(state),
  )
  const added = useAppState(state => state.SceneSale.lastProductAdded)
  // Starts with the product present at mount, so one added earlier isn't announced.
  const previous = useRef(added)
  const [shown, setShown] = useState<SaleProduct | null>(null)
  useEffect(() => {
    setShown(isWanted && added !== previous.current ? added : null)
    // Kept up even while the banner isn't wanted, or switching it on would announce an old
    // product.
    previous.current = added
    if (!isWanted) return
    const timer = window.setTimeout(() => setShown(null), SHOWN_MS)
    // A new product stops the old timer: with products at 0 and 3 seconds, the banner goes at 7,
    // not at 4.
    return () => window.clearTimeout(timer)
  }, [isWanted, added])
  if (!shown || !isAtCart) return null
  return (
    <button type="button" className="PlaceAsideBanner" onClick={() => setShown(null)}>
      <Icon name="hand-point-right" />
      <span className="name">{shown.product_name}</span>
      <strong>Coloque o produto ao lado</strong>
    </button>
  )
}
