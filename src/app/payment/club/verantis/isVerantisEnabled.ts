/*
 * Both the Verantis setting and the fiscal setting must be active.
 */
import type { HelperSettings } from '@/type/HelperSettings'

export function isVerantisEnabled(settings: HelperSettings): boolean {
  return Boolean(settings.verantis?.active && settings.fiscal.active)
}
