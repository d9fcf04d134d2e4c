import { USER_SECRETS } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'

const SECRET_FIELDS: ReadonlySet<string> = new Set(USER_SECRETS)

const withoutSecrets = (key: string, value: unknown) => (SECRET_FIELDS.has(key) ? undefined : value)

/** The JSON text of records that did not change since they were last written; nothing in the store changes in place. */
const written = new WeakMap<object, string>()

/** The sale as JSON text, for storage, logs and reports: whole, but without the digests of passwords and badges. */
export function serializeSale(sale: SceneSaleState): string {
  return serializeSaleInPieces(sale).join('')
}

/** The same text, each record of a list a piece of its own: whoever keeps the last pieces needs only the new ones. */
export function serializeSaleInPieces(sale: SceneSaleState): string[] {
  // The lists come first, and lines are added at their end: old lines stay where they were.
  const { categoryList, filteredProductList, paymentMethodList, productList, ...others } = sale
  const fields = { categoryList, filteredProductList, paymentMethodList, productList, ...others }
  const pieces = Object.entries(fields).flatMap(([key, value]) => {
    const texts = Array.isArray(value) ? serializeList(value) : serialize(value)
    return texts === undefined || SECRET_FIELDS.has(key) ? [] : [',', `${JSON.stringify(key)}:`, texts].flat()
  })
  return ['{', ...pieces.slice(1), '}']
}

const serializeList = (list: readonly unknown[]) => [
  '[',
  ...list.flatMap(item => [',', serialize(item) ?? 'null']).slice(1),
  ']',
]

function serialize(value: unknown): string | undefined {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value)
  const known = written.get(value)
  if (known !== undefined) return known
  const text = JSON.stringify(value, withoutSecrets)
  written.set(value, text)
  return text
}
