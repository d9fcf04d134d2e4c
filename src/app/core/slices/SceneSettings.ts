import { defineSlice } from '@/core/defineSlice'

export const SceneSettings = defineSlice('SCENE_SETTINGS', {
  values: {} as Record<string, unknown>,
  initialValues: null as Record<string, unknown> | null,
  themePreview: null as string | null,
  activeHotkey: null as string | null,
  advancedText: '',
  showAdvancedMode: false,
  showCopySettings: false,
  showHotkeys: false,
  printerTestLoading: false,
  cashDrawerTestLoading: false,
})
