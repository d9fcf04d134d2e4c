import { readSetting } from '@/helper/Function/settings/readSetting'
import { resolve, type SettingsField, type StoredField } from './fields'
import type { Shop } from './Shop'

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

/** Null for a field that does not apply to this shop. */
export function describeField(field: SettingsField, place: number, shop: Shop): ShownField | null {
  if (field.isShown?.(shop) === false) return null
  const options = field.kind === 'select' ? resolve(field.options, shop) : []
  const caption = field.kind === 'button' ? resolve(field.caption, shop) : undefined
  return {
    field,
    place,
    label: resolve(field.label, shop),
    note: resolve(field.note, shop),
    value: 'key' in field ? getShownValue(field, shop) : (caption ?? null),
    options: options.filter(([, , isOffered]) => isOffered?.(shop) ?? true).map(([value, label]) => ({ value, label })),
    isEnabled: field.isEnabled?.(shop) ?? true,
    isBusy: field.isBusy?.(shop) ?? false,
  }
}

function getShownValue(field: StoredField, { settings }: Shop): ShownField['value'] {
  const stored = readSetting(settings, field.key)
  if (field.kind === 'check') {
    if (field.stores) return Number(stored) === field.stores[0]
    return field.onByDefault ? stored !== false : Boolean(stored)
  }
  const shown = field.shows ? field.shows(stored) : stored
  if (typeof shown === 'string' || typeof shown === 'number') return shown
  return field.kind === 'select' ? (field.whenMissing ?? null) : null
}

/** What a search looks through: label, notes, every option on offer, and what was typed unless it is a secret. */
export function getFieldText({ field, label, note = '', value, options }: ShownField): string {
  const markup = [label, note]
  const plain = options.map(option => option.label)
  if (field.kind === 'alert') markup.push(field.title ?? '')
  if (field.kind === 'button') markup.push(String(value ?? ''))
  if (field.kind === 'table') plain.push(...field.columns, ...field.rows.map(row => row.name))
  if (field.kind === 'number') plain.push(String(value ?? '').replace('.', ',') || (field.placeholder ?? ''))
  if (field.kind === 'text' && !field.secret) plain.push(String(value ?? ''))
  return [...markup.map(removeMarks), ...plain].join(' ')
}

function removeMarks(markup: string): string {
  return markup.replace(/<[^>]*>/g, '').replace(/&[#\w]+;/g, entity => ENTITIES[entity] ?? entity)
}
