import type { AppThunk } from '@/core/store'
import { changeSetting } from '@/settings/workingCopy'
import type { CheckSetting, NumberSetting, StoredField } from './fields'

type Changeable<Value> = Pick<StoredField, 'key'> & {
  also?: (value: Value) => Parameters<typeof changeSetting>[2]
  change?: (value: Value) => AppThunk<unknown>
}

/** Puts what the operator entered into the working copy. */
export function changeField<Value>(
  field: Changeable<Value>,
  entered: Value,
  stored: unknown = entered,
): AppThunk<unknown> {
  return field.change?.(entered) ?? changeSetting(field.key, stored, field.also?.(entered))
}

export function changeCheck(field: CheckSetting, isTicked: boolean): AppThunk<unknown> {
  return changeField(field, isTicked, field.stores?.[isTicked ? 0 : 1] ?? isTicked)
}

/** A number below the least one is raised to it. An emptied field stays empty. */
export function changeNumber(field: NumberSetting, entered: number | ''): AppThunk<unknown> {
  return changeField(field, entered === '' ? '' : Math.max(entered, field.atLeast ?? entered))
}
