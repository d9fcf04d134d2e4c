import { removeAccents } from '@/helper/Function/text'
import { describeField, getFieldText, type ShownField } from '@/settings/field/describeField'
import { resolve, type SettingsCard, type SettingsPanel } from '@/settings/field/fields'
import type { PanelContext } from '@/settings/field/PanelContext'
import { getSettingsPanelTitle, SETTINGS_PANELS } from '@/settings/panel/SETTINGS_PANELS'

/** `place` is the position in the panel's table: it stays when the neighbours come and go. */
export interface ShownCard {
  place: number
  title: string
  groups: { place: number; fields: ShownField[] }[]
}

export interface ShownPanel {
  key: string
  /** Plain text. */
  title: string
  icon: string
  cards: ShownCard[]
}

export function normalizeSearchText(text: string | null | undefined): string {
  return removeAccents(text ?? '')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim()
}

/**
 * The panels, cards, groups and fields to draw; none of them is empty. A search leaves the panels whose title holds
 * all its words, and of the others the fields that do.
 */
export function describeSettings(context: PanelContext, search = ''): { panels: ShownPanel[]; isSearching: boolean } {
  const terms = normalizeSearchText(search).split(' ').filter(Boolean)
  const matches = (text: string) => {
    const normalized = normalizeSearchText(text)
    return terms.every(term => normalized.includes(term))
  }
  const panels = SETTINGS_PANELS.filter(panel => isPresent(panel, context)).map(panel => {
    const title = getSettingsPanelTitle(panel, context.settings)
    const isWanted = (shown: ShownField) => matches(title) || matches(getFieldText(shown))
    const cards = panel.cards.flatMap((card, place) => describeCard(card, place, context, isWanted))
    return { key: panel.key, title, icon: panel.icon, cards }
  })
  return { panels: panels.filter(panel => panel.cards.length > 0), isSearching: terms.length > 0 }
}

function isPresent(panel: SettingsPanel, context: PanelContext): boolean {
  return (panel.worksWithoutSection || context.sections.includes(panel.key)) && (panel.isShown?.(context) ?? true)
}

function describeCard(
  card: SettingsCard,
  place: number,
  context: PanelContext,
  isWanted: (shown: ShownField) => boolean,
): ShownCard[] {
  if (card.isShown?.(context) === false) return []
  const groups = card.groups
    .map((group, place) => ({
      place,
      fields: group.flatMap((field, place) => describeField(field, place, context) ?? []).filter(isWanted),
    }))
    .filter(group => group.fields.length > 0)
  return groups.length > 0 ? [{ place, title: resolve(card.title, context), groups }] : []
}
