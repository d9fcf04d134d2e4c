import { useDeferredValue, useMemo } from 'react'
import { sumBy } from '@/helper/Function/lists'
import type { Shop } from '@/settings/field/Shop'
import { describeSettings, type ShownPanel } from './describeSettings'

/** More than a window holds. */
const FIELDS_IN_VIEW = 24

const countFields = ({ cards }: ShownPanel) =>
  sumBy(
    cards.flatMap(card => card.groups),
    group => group.fields.length,
  )

/**
 * The panels that a search finds, and those to draw now. A letter may bring two hundred fields back: the panels at the
 * top follow it at once, those out of sight when the browser has time.
 */
export function useDescribedSettings(shop: Shop, search: string) {
  const found = useMemo(() => describeSettings(shop, search), [shop, search])
  const earlierSearch = useDeferredValue(search)
  if (earlierSearch === search) return { ...found, drawnPanels: found.panels }

  const earlier = describeSettings(shop, earlierSearch).panels
  const drawnPanels = found.panels.flatMap((panel, place) => {
    const isInView = sumBy(found.panels.slice(0, place), countFields) < FIELDS_IN_VIEW
    return isInView ? panel : earlier.filter(({ key }) => key === panel.key)
  })
  return { ...found, drawnPanels }
}
