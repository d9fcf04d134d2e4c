/** The text of a request or reply: one line "NNN-NNN = value" for each field. */

/** In the order in which they are written; a field without a value is not sent. */
export type IntPosFields = Record<string, string | number | undefined>

export const LAST_FIELD = '999-999'

export function writeIntPosMessage(fields: IntPosFields): string {
  return (
    Object.entries({ ...fields, [LAST_FIELD]: 0 })
      .filter(([, value]) => value !== undefined)
      // A line break in a value from outside would add a field.
      .map(([key, value]) => `${key} = ${String(value).replace(/[\r\n]+/g, ' ')}`)
      .join('\r\n')
  )
}

/** The values of all lines that begin with the key, joined by line feeds: "713" gathers a whole receipt. */
export function readIntPosField(reply: string, key: string): string {
  return reply
    .replace(/^\uFEFF/, '')
    .split(/\r?\n/)
    .filter(line => line.startsWith(key) && line.includes('='))
    .map(line =>
      line
        .slice(line.indexOf('=') + 1)
        .trim()
        .replace(/^"(.*)"$/, '$1'),
    )
    .join('\n')
}
