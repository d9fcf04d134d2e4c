import { useAppState } from '@/core/store'
import { chooseLogo } from '@/core/theme/chooseLogo'
import { useTheme } from '@/core/theme/useTheme'

interface BrandLogoProps {
  allowStoreLogo?: boolean
  square?: boolean
}

/** Whose terminal this is: the store's logo, the reseller's or the product's. */
export function BrandLogo(options: BrandLogoProps) {
  const { $isLight: isLight } = useTheme()
  const applicationName = useAppState(state => state.HelperSettings.reseller?.appName) || 'Quenvar'
  const { src, mark } = chooseLogo({ ...options, isLight })
  return <img className={mark ? 'product-logo of-store' : 'product-logo'} src={src} alt={applicationName} />
}

/** The product's small seal, where the store's own logo took its place. */
export function BrandMark() {
  const { $isLight: isLight } = useTheme()
  const { mark } = chooseLogo({ isLight })
  return mark ? <img className="product-mark" src={mark} alt="" /> : null
}
