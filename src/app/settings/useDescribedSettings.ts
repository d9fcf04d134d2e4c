import { useEffect, useMemo, useState } from 'react'
import { flushSync } from 'react-dom'
import type { SettingsField } from '@/settings/field/fields'
import type { PanelContext } from '@/settings/field/PanelContext'
import { describeSettings, type ShownPanel } from './describeSettings'

/** About what a window holds. */
const FIELDS_IN_VIEW = 24
/** As many fields as are drawn before a key pressed meanwhile has to wait. */
const FIELDS_PER_FRAME = 12

/**
 * The panels that a search finds, and those to draw now. Drawn at once, two hundred fields would keep a letter waiting:
 * `npm run bench -- settings` wants it painted within 50 ms.
 *
 * The search holds "gaveta", which found 4 fields, and its last letters are taken back. "" finds 200: the 24 at the top
 * are drawn with the letter, and those of the other 176 that were not on the page wait and come 12 in each frame. Whoever
 * needs all of them now, to scroll to a panel, calls `drawAll`.
 */
export function useDescribedSettings(context: PanelContext, search: string) {
  const found = useMemo(() => describeSettings(context, search), [context, search])
  const [waiting, setWaiting] = useState<readonly SettingsField[]>([])
  const [earlier, setEarlier] = useState({ search, found })
  // Set while drawing, not in an effect: React begins anew with it, and the whole list is never drawn.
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
