import { removeAccents } from '@/helper/Function/text'

/** The families that the terminal carries. */
export const CATALOG_LOCAL_FONTS = ['Roboto', 'Open Sans', 'Lato', 'Montserrat', 'Poppins', 'Inter', 'Nunito', 'Oswald']

const FALLBACK = '"Segoe UI", Roboto, "Helvetica Neue", Arial, "Noto Sans", "Liberation Sans", sans-serif'

const normalize = (name: string) => removeAccents(name).replace(/\p{M}/gu, '').trim().replace(/\s+/g, ' ').toLowerCase()

/** The font stack for what the store typed, and the family that must be fetched for it. */
export function resolveCatalogFont(setting: string | null | undefined): { stack: string; remoteFamily: string | null } {
  const local = CATALOG_LOCAL_FONTS.find(font => normalize(font) === normalize(setting ?? ''))
  const family = local ?? (setting ?? '').replace(/["'\\]/g, '').trim()
  return { stack: family ? `"${family}", ${FALLBACK}` : FALLBACK, remoteFamily: local || !family ? null : family }
}

export function getFontStylesheetAddress(service: string, family: string): string {
  const name = encodeURIComponent(family).replaceAll('%20', '+')
  return `${service.replace(/\/+$/, '')}/css2?family=${name}:wght@400;700&display=swap`
}
