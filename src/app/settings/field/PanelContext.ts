import type { AppState } from '@/core/store'
import type { PriceCheckerTerminalState } from '@/device/server/priceChecker/PriceCheckerTerminalState'
import type { HelperSettings } from '@/type/HelperSettings'

/** All that a panel's conditions and texts may look at. */
export interface PanelContext {
  /** The working copy; a section that it lacks is an empty record. */
  settings: HelperSettings
  /** The sections that the working copy really has. */
  sections: readonly string[]
  isDesktop: boolean
  isAndroid: boolean
  /** The running tests and requests, and the serial ports. */
  scene: Omit<AppState['SceneSettings'], 'advancedText'>
  systemPrinters: readonly string[]
  ipAddress: string | null
  priceChecker: PriceCheckerTerminalState
  version: string
}
