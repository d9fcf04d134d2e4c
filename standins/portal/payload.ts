import { deflateSync } from 'node:zlib'

/** A page as the terminals read it: a JSON list, deflated, in Base64. */
export function encodePage(rows: readonly unknown[]): string {
  return deflateSync(JSON.stringify(rows), { level: 1 }).toString('base64')
}
