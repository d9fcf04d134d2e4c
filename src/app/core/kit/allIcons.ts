import type { IconDefinition } from '@fortawesome/fontawesome-svg-core'
import { fas } from '@fortawesome/free-solid-svg-icons'

/** The glyph of a name or of one of its older names. */
export function findIcon(name: string): IconDefinition | undefined {
  return Object.values(fas).find(({ iconName, icon }) => iconName === name || icon[2].includes(name))
}
