import { deflateSync } from 'node:zlib'

/** Records as the terminals read them: JSON, deflated, in Base64. */
export function encodeData(data: object): string {
  return deflateSync(JSON.stringify(data), { level: 1 }).toString('base64')
}
