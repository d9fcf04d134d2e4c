import type { SerialPortInfo } from '@shell/channels'
import { defineSlice } from '@/core/defineSlice'
import type { StoredSettings } from '@/type/HelperSettings'
import type { KeyAction } from '@/type/keyActions'

export type ScaleSection = 'balance' | 'securityBalance'

export const SceneSettings = defineSlice('SCENE_SETTINGS', {
  /** The working copy. The advanced mode may have taken any section or key out of it. */
  values: {} as StoredSettings,
  /** The settings as they stood when the scene opened. */
  initialValues: null as StoredSettings | null,
  themePreview: null as string | null,
  activeHotkey: null as KeyAction | null,
  advancedText: '',
  showAdvancedMode: false,
  showCopySettings: false,
  showHotkeys: false,
  printerTestLoading: false,
  cashDrawerTestLoading: false,
  serialPorts: [] as readonly SerialPortInfo[],
  serialPortsLoading: false,
  /** The running test of a scale. Each test has a record of its own, by which it knows that it is still wanted. */
  scaleTest: null as { section: ScaleSection } | null,
  ifoodAuthorizationLoading: false,
})
