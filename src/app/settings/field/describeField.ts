/*
 * Works out what a field looks like for the current context, and what text a search can find in
 * it. A field definition may hold functions of the context. They are resolved here into plain
 * values, which the drawing and the search then share.
 */
import { readSetting } from '@/helper/Function/settings/readSetting'
import { resolve, type SettingsField, type StoredField } from './fields'
import type { PanelContext } from './PanelContext'

/** A field as the operator sees it now. */
export interface ShownField {
  field: SettingsField
  place: number
  label: string
  note: string | undefined
  /** A box's state, the value of another control, a button's caption. */
  value: string | number | boolean | null
  options: { value: string | number; label: string }[]
  isEnabled: boolean
  isBusy: boolean
}

const ENTITIES: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>', '&quot;': '"', '&#39;': "'" }

/** Null for a field that does not apply here. */
export function describeField(field: SettingsField, place: number, context: PanelContext): ShownField | null {
  // Leaves before any label, note or option is resolved, so those functions may rely on the
  // field's own condition holding.
  if (field.isShown?.(context) === false) return null
  const options = field.kind === 'select' ? resolve(field.options, context) : []
  const caption = field.kind === 'button' ? resolve(field.caption, context) : undefined
  return {
    field,
    place,
    label: resolve(field.label, context),
    note: resolve(field.note, context),
    value: 'key' in field ? getShownValue(field, context) : (caption ?? null),
    options: options
      .filter(([, , isOffered]) => isOffered?.(context) ?? true)
      .map(([value, label]) => ({ value, label })),
    isEnabled: field.isEnabled?.(context) ?? true,
    isBusy: field.isBusy?.(context) ?? false,
  }
}

function getShownValue(field: StoredField, { settings }: PanelContext): ShownField['value'] {
  const stored = readSetting(settings, field.key)
  if (field.kind === 'check') {
    // With stores [2, 1], a stored 2 or '2' shows a tick. A missing value becomes NaN, matches
    // nothing and leaves the box empty.
    if (field.stores) return Number(stored) === field.stores[0]
    // A box that is on by default stays ticked while nothing is stored, because only an explicit
    // false clears it.
    return field.onByDefault ? stored !== false : Boolean(stored)
  }
  const shown = field.shows ? field.shows(stored) : stored
  if (typeof shown === 'string' || typeof shown === 'number') return shown
  // Reached when the value is neither text nor a number, such as a missing one. An empty string
  // counts as text and does not bring up the fallback.
  return field.kind === 'select' ? (field.whenMissing ?? null) : null
}

/** What a search looks through: label, notes, every option on offer, and what was typed unless it is a secret. */
export function getFieldText({ field, label, note = '', value, options }: ShownField): string {
  const markup = [label, note]
  const plain = options.map(option => option.label)
  if (field.kind === 'alert') markup.push(field.title ?? '')
  if (field.kind === 'button') markup.push(String(value ?? ''))
  if (field.kind === 'table') plain.push(...field.columns, ...field.rows.map(row => row.name))
  // The decimal point becomes a comma, so 2.5 is found as 2,5. An empty field is found by its
  // placeholder.
  if (field.kind === 'number') plain.push(String(value ?? '').replace('.', ',') || (field.placeholder ?? ''))
  if (field.kind === 'text' && !field.secret) plain.push(String(value ?? ''))
  return [...markup.map(removeMarks), ...plain].join(' ')
}

function removeMarks(markup: string): string {
  // Tags go first and entities are decoded afterwards. In the other order, an escaped &lt;b&gt;
  // would become a tag and vanish from the text.
  return markup.replace(/<[^>]*>/g, '').replace(/&[#\w]+;/g, entity => ENTITIES[entity] ?? entity)
}
