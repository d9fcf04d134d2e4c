/** The words in which the panels are written. A panel is data: a new setting is one line. */

import type { AppThunk } from '@/core/store'
import type { SettingsKey, SettingsSection, StoredSettings } from '@/type/HelperSettings'
import type { ThemeColor } from '@/type/namedColors'
import { all, type Condition } from './conditions'
import type { PanelContext } from './PanelContext'

/** Fixed, or worked out from what the panel looks at. */
export type Dynamic<Value> = Value | ((context: PanelContext) => Value)

export type SelectOption = readonly [value: string | number, text: string, isOffered?: Condition]

interface AnyField {
  /** Markup, like the note: text from outside is escaped. */
  label: Dynamic<string>
  note?: Dynamic<string | undefined>
  isShown?: Condition
  isEnabled?: Condition
  /** Disables the field and shows progress. */
  isBusy?: Condition
  /** Takes the whole width of the card. */
  isWide?: boolean
}

interface StoringField<Value> extends AnyField {
  key: SettingsKey
  /** What the field shows, where that is not the stored value. */
  shows?: (stored: unknown) => unknown
  /** Further settings that change in the same step. */
  also?: (value: Value) => StoredSettings
  /** Runs in place of storing the value. */
  change?: (value: Value) => AppThunk<unknown>
}

export interface CheckSetting extends StoringField<boolean> {
  kind: 'check'
  /** Ticked unless false is stored. */
  onByDefault?: boolean
  /** What a ticked and an unticked box store, in place of true and false. */
  stores?: readonly [ticked: number, unticked: number]
}

export interface SelectSetting extends StoringField<string | number> {
  kind: 'select'
  options: Dynamic<readonly SelectOption[]>
  /** The option shown while nothing is stored. */
  whenMissing?: string
}

export interface NumberSetting extends StoringField<number | ''> {
  kind: 'number'
  min?: number
  max?: number
  whole?: boolean
  /** A smaller entry is stored as this number. */
  atLeast?: number
  placeholder?: string
}

export interface TextSetting extends StoringField<string> {
  kind: 'text'
  /** Hidden on the screen and from the search. */
  secret?: boolean
}

/** In percent. */
export interface SliderSetting extends StoringField<number> {
  kind: 'slider'
  min: number
  max: number
  step?: number
}

export interface ButtonField extends AnyField {
  kind: 'button'
  press: () => AppThunk<unknown>
  icon?: string
  /** Markup that stands on the button's line, before it. */
  caption?: Dynamic<string>
}

export interface AlertField extends AnyField {
  kind: 'alert'
  color: ThemeColor
  title?: string
  icon?: string
  iconAfter?: string
}

export interface ProseField extends AnyField {
  kind: 'hint' | 'heading'
}

/** Numbers in rows and columns. The first column holds the rows' names. */
export interface NumberTable extends AnyField {
  kind: 'table'
  columns: readonly string[]
  rows: readonly { name: string; keys: readonly SettingsKey[] }[]
}

export type StoredField = CheckSetting | SelectSetting | NumberSetting | TextSetting | SliderSetting
export type SettingsField = StoredField | ButtonField | AlertField | ProseField | NumberTable

export interface SettingsCard {
  /** Markup. */
  title: Dynamic<string>
  isShown?: Condition
  /** A divider stands between two groups that both show something. */
  groups: readonly (readonly SettingsField[])[]
}

export interface SettingsPanel {
  /** The section that the panel mainly edits. It is not drawn while the working copy lacks that section. */
  key: SettingsSection
  title: string
  icon: string
  isShown?: Condition
  worksWithoutSection?: boolean
  cards: readonly SettingsCard[]
}

type Label = Dynamic<string>
type Details<Field> = Omit<Field, 'kind' | 'key' | 'label' | 'options' | 'press'>

export function resolve<Value extends string | undefined | readonly unknown[]>(
  value: Dynamic<Value>,
  context: PanelContext,
): Value {
  return typeof value === 'function' ? value(context) : value
}

/** These fields, each shown only while the condition holds too. */
export function when(condition: Condition, fields: readonly SettingsField[]): SettingsField[] {
  return fields.map(field => ({ ...field, isShown: field.isShown ? all(condition, field.isShown) : condition }))
}

export function check(key: SettingsKey, label: Label, details?: Details<CheckSetting>): CheckSetting {
  return { kind: 'check', key, label, isWide: true, ...details }
}

export function select(
  key: SettingsKey,
  label: Label,
  options: SelectSetting['options'],
  details?: Details<SelectSetting>,
): SelectSetting {
  return { kind: 'select', key, label, options, ...details }
}

export function number(key: SettingsKey, label: Label, details?: Details<NumberSetting>): NumberSetting {
  return { kind: 'number', key, label, ...details }
}

export function text(key: SettingsKey, label: Label, details?: Details<TextSetting>): TextSetting {
  return { kind: 'text', key, label, ...details }
}

export function slider(key: SettingsKey, label: Label, details: Details<SliderSetting>): SliderSetting {
  return { kind: 'slider', key, label, ...details }
}

export function button(label: Label, press: ButtonField['press'], details?: Details<ButtonField>): ButtonField {
  return { kind: 'button', label, press, ...details }
}

export function alert(label: Label, details: Details<AlertField>): AlertField {
  return { kind: 'alert', label, isWide: true, ...details }
}

export function hint(label: Label, details?: Details<ProseField>): ProseField {
  return { kind: 'hint', label, isWide: true, ...details }
}

export function heading(label: Label): ProseField {
  return { kind: 'heading', label, isWide: true }
}

/** Options that read as they are stored. */
export function plainOptions(...values: string[]): SelectOption[] {
  return values.map(value => [value, value])
}
