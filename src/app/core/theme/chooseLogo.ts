import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import productLogo from '../../../assets/quenvar.svg'
import productLogoWhite from '../../../assets/quenvar-white.svg'
import { normalizeTheme } from './palettes'

/** What the Portal sends of the store's and the reseller's logos: image type and Base64 content. */
interface StoredLogos {
  extension?: string | null
  content?: string | null
  resellerExtension?: string | null
  resellerContent?: string | null
  resellerSquareExtension?: string | null
  resellerSquareContent?: string | null
}

export interface LogoChoice {
  src: string
  /** The small seal beside a store's own logo. */
  mark: string | null
  /** Whether `src` is the product's own logo. */
  isDefault: boolean
}

export interface LogoOptions {
  allowStoreLogo?: boolean
  square?: boolean
  /** The theme shown; that of the settings when absent. */
  isLight?: boolean
}

/** The logo to show: the store's where it may stand and branding is on, else the reseller's, else the product's. */
export function chooseLogo({ allowStoreLogo = true, square = false, isLight }: LogoOptions = {}): LogoChoice {
  const { general, store, reseller } = getLocalSettings()
  const logos = parseJson<StoredLogos>(storage.getItem('logo')) ?? {}

  const resellerImage = reseller?.whiteLabel
    ? ((square ? toImage(logos.resellerSquareExtension, logos.resellerSquareContent) : null) ??
      toImage(logos.resellerExtension, logos.resellerContent))
    : null
  const isLightTheme = isLight ?? normalizeTheme(general?.theme) === 'light'
  const productImage = resellerImage ?? (isLightTheme ? productLogo : productLogoWhite)
  const storeImage = allowStoreLogo && store?.terminalBranding ? toImage(logos.extension, logos.content) : null

  return storeImage
    ? { src: storeImage, mark: productImage, isDefault: false }
    : { src: productImage, mark: null, isDefault: resellerImage === null }
}

/** The store's own logo, whether its branding is on or not. */
export function readStoreLogo(): string | null {
  const logos = parseJson<StoredLogos>(storage.getItem('logo'))
  return toImage(logos?.extension, logos?.content)
}

function toImage(type: string | null | undefined, content: string | null | undefined): string | null {
  if (!content) return null
  const name = (type || 'png').toLowerCase().replace(/^(image\/|\.)/, '')
  const mime = { svg: 'svg+xml', jpg: 'jpeg' }[name] ?? name
  return `data:image/${mime};base64,${content}`
}
