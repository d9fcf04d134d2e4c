import { useEffect, useMemo, useState } from 'react'
import { flushSync } from 'react-dom'
import type { SettingsField } from '@/settings/field/fields'
import type { Shop } from '@/settings/field/Shop'
import { describeSettings, type ShownPanel } from './describeSettings'

/** About what a window holds. */
const FIELDS_IN_VIEW = 24
/** So few that a key pressed meanwhile does not have to wait. */
const FIELDS_PER_FRAME = 12

/**
 * The panels that a search finds, and those to draw now. A letter may bring two hundred fields back: those at the top
 * follow it at once, those out of sight a few in each frame.
 */
export function useDescribedSettings(shop: Shop, search: string) {
  const found = useMemo(() => describeSettings(shop, search), [shop, search])
  const [waiting, setWaiting] = useState<readonly SettingsField[]>([])
  const [earlier, setEarlier] = useState({ search, found })
  if (earlier.found !== found) {
    setEarlier({ search, found })
    if (earlier.search !== search) {
      const drawn = new Set(listFields(leaveOut(earlier.found.panels, waiting)))
      const outOfSight = listFields(found.panels).slice(FIELDS_IN_VIEW)
      setWaiting(outOfSight.filter(field => !drawn.has(field)))
    }
  }

  useEffect(() => {
    if (waiting.length === 0) return
    const frame = requestAnimationFrame(() => setWaiting(fields => fields.slice(FIELDS_PER_FRAME)))
    return () => cancelAnimationFrame(frame)
  }, [waiting])

  const drawAll = () => flushSync(() => setWaiting([]))
  return { ...found, drawnPanels: leaveOut(found.panels, waiting), drawAll }
}

function listFields(panels: readonly ShownPanel[]): SettingsField[] {
  const groups = panels.flatMap(panel => panel.cards).flatMap(card => card.groups)
  return groups.flatMap(group => group.fields.map(shown => shown.field))
}

/** A group, card or panel with nothing left goes too. */
function leaveOut(panels: readonly ShownPanel[], fields: readonly SettingsField[]): ShownPanel[] {
  return panels.flatMap(panel => {
    const cards = panel.cards.flatMap(card => {
      const groups = card.groups
        .map(group => ({ ...group, fields: group.fields.filter(shown => !fields.includes(shown.field)) }))
        .filter(group => group.fields.length > 0)
      return groups.length > 0 ? { ...card, groups } : []
    })
    return cards.length > 0 ? { ...panel, cards } : []
  })
}
