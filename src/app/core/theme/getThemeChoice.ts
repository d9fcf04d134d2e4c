import type { AppState } from '@/core/store'

/** What `buildTheme` takes: the theme being tried in the settings, else the stored one, and the store's colours. */
export function getThemeChoice({ HelperSettings: { general, store }, SceneSettings }: AppState) {
  const { brandColor, brandSecondaryColor } = store?.terminalBranding ? store : {}
  return [SceneSettings.themePreview ?? general?.theme, brandColor ?? null, brandSecondaryColor ?? null] as const
}
