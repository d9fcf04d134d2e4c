/*
 * Small predicates over the panel context, and the functions that join them into larger ones. The
 * panels build them once as data, and they are evaluated later against the context of the moment,
 * so they hold no state.
 */
import { readSetting } from '@/helper/Function/settings/readSetting'
import type { SettingsKey } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { isCounter } from '@/type/saleModels'
import type { PanelContext } from './PanelContext'

export type Condition = (context: PanelContext) => boolean

/**
 * With no conditions at all this holds, while the counterpart below, for one or more, does not.
 */
export function all(...conditions: Condition[]): Condition {
  return context => conditions.every(condition => condition(context))
}

export function either(...conditions: Condition[]): Condition {
  return context => conditions.some(condition => condition(context))
}

export function not(condition: Condition): Condition {
  return context => !condition(context)
}

/**
 * Goes by truthiness: a missing setting, 0 and an empty string count as off, but the text '0'
 * counts as on.
 */
export function isOn(key: SettingsKey): Condition {
  return ({ settings }) => Boolean(readSetting(settings, key))
}

/**
 * Compares without conversion, so a stored '1' does not match 1.
 */
export function isOneOf(key: SettingsKey, ...values: unknown[]): Condition {
  return ({ settings }) => values.includes(readSetting(settings, key))
}

export function sells(...models: is.SaleModel[]): Condition {
  return isOneOf('general.saleModel', ...models)
}

export const onDesktop: Condition = context => context.isDesktop
export const onAndroid: Condition = context => context.isAndroid

/** An operator sells here, by keyboard or by touch. */
export const atCounter: Condition = ({ settings }) => isCounter(settings.general)
/** Anything but a terminal that only shows prices or prints a plate's ticket. */
export const takesOrders = not(sells(is.SALEMODEL_PRICECHECKER, is.SALEMODEL_SELFSERVICESCALE))
export const takesPayments = all(takesOrders, not(sells(is.SALEMODEL_PRESALECOLLECTOR)))
