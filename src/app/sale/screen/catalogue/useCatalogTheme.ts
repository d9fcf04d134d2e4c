import { useEffect, useLayoutEffect } from 'react'
import { startRecord } from '@/core/shell'
import { useAppState } from '@/core/store'
import { buildCatalogTheme } from './buildCatalogTheme'
import { getFontStylesheetAddress, resolveCatalogFont } from './catalogFont'

/** Dresses the whole document in the menu's colours and font: its dialog is drawn outside the scene. */
export function useCatalogTheme() {
  const catalog = useAppState(state => state.HelperSettings.catalog)
  useLayoutEffect(() => {
    const { style } = document.documentElement
    const variables = Object.entries(buildCatalogTheme(catalog))
    for (const [name, value] of variables) style.setProperty(`--catalog-${name}`, value)
    return () => {
      for (const [name] of variables) style.removeProperty(`--catalog-${name}`)
    }
  }, [catalog])

  // Loaded only here: one of these families would take the place of the counter's own font.
  useEffect(() => {
    import('./fonts.css').catch(error => console.error('Falha ao carregar as fontes do cardápio:', error))
  }, [])

  const { remoteFamily } = resolveCatalogFont(catalog.fontDefault)
  useEffect(() => {
    if (!remoteFamily || !startRecord.fontServiceAddress) return
    const href = getFontStylesheetAddress(startRecord.fontServiceAddress, remoteFamily)
    const link = Object.assign(document.createElement('link'), { id: 'catalogRemoteFont', rel: 'stylesheet', href })
    document.head.append(link)
    return () => link.remove()
  }, [remoteFamily])
}
