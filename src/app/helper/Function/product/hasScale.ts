import { isDesktopShell } from '@/helper/Function/platform'
import type { HelperSettings } from '@/type/HelperSettings'

/** Only a desktop reaches a scale. Elsewhere the switch may be on all the same, in settings copied from one. */
export function hasScale({ balance }: Pick<HelperSettings, 'balance'>): boolean {
  return balance.active && isDesktopShell()
}
