import { type ReactNode, useLayoutEffect, useMemo } from 'react'
import { useAppState } from '@/core/store'
import { removeAnimations } from '@/helper/Function/screen'
import { buildTheme } from './buildTheme'
import { ThemeContext } from './useTheme'

/** Gives every screen the theme: the one being tried in the settings, else the stored one, in the store's colours. */
export function AppThemeProvider({ children }: { children: ReactNode }) {
  const key = useAppState(state => state.SceneSettings.themePreview ?? state.HelperSettings.general?.theme)
  const store = useAppState(state => state.HelperSettings.store)
  const brandColor = store?.terminalBranding ? (store.brandColor ?? null) : null
  const brandSecondaryColor = store?.terminalBranding ? (store.brandSecondaryColor ?? null) : null
  const theme = useMemo(() => buildTheme(key, brandColor, brandSecondaryColor), [key, brandColor, brandSecondaryColor])

  useLayoutEffect(() => {
    document.documentElement.dataset.theme = theme.$name
  }, [theme.$name])

  const isStill = useAppState(state => state.HelperSettings.general?.removeAppAnimations === true)
  useLayoutEffect(() => removeAnimations(isStill), [isStill])
  return <ThemeContext value={theme}>{children}</ThemeContext>
}
