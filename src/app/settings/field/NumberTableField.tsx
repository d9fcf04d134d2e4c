/*
 * Draws a table of number settings, with a row's name at its start and one editable cell for each
 * of its keys. The cells bypass the field description: each reads its own setting from the working
 * copy and dispatches its change back there.
 */
import { NumberField } from '@/core/kit/NumberField'
import { useAppDispatch, useAppState } from '@/core/store'
import { parseNumber } from '@/helper/Function/numbers'
import { readSetting } from '@/helper/Function/settings/readSetting'
import { changeSetting } from '@/settings/workingCopy'
import type { SettingsKey } from '@/type/HelperSettings'
import type { NumberTable } from './fields'

/**
 * The first column heading stands above the row names, so the key at index 0 belongs to
 * columns[1]. With the headings Campo, Inicio and Tamanho, a row's second key is labelled with its
 * name and Tamanho.
 */
export function NumberTableField({ table: { columns, rows }, label }: { table: NumberTable; label: string }) {
  return (
    <table className="table is-table wide">
      <caption className="is-heading">{label}</caption>
      <thead>
        <tr>
          {columns.map(column => (
            <th key={column}>{column}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(({ name, keys }) => (
          <tr key={name}>
            <th>{name}</th>
            {keys.map((key, index) => (
              <NumberCell key={key} setting={key} label={`${name}: ${columns[index + 1]}`} />
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}

function NumberCell({ setting, label }: { setting: SettingsKey; label: string }) {
  const dispatch = useAppDispatch()
  const value = useAppState(state => parseNumber(readSetting(state.SceneSettings.values, setting)))
  return (
    <td>
      <NumberField whole aria-label={label} value={value} onChange={typed => dispatch(changeSetting(setting, typed))} />
    </td>
  )
}
