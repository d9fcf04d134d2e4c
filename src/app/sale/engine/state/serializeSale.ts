import type { SceneSaleState } from '@/type/SceneSale'

/** Digests of user records: they serve the login alone and leave it in no file. */
const SECRET_FIELDS = new Set(['password', 'badgecode'])

const withoutSecrets = (key: string, value: unknown) => (SECRET_FIELDS.has(key) ? undefined : value)

/** The JSON text of records that did not change since they were last written; nothing in the store changes in place. */
const written = new WeakMap<object, string>()

/** The sale as JSON text, for storage, logs and reports: whole, but without the digests of passwords and badges. */
export function serializeSale(sale: SceneSaleState): string {
  // The lists come first, and lines are added at their end: storage then has to move only what follows the old lines.
  const { categoryList, filteredProductList, paymentMethodList, productList, ...others } = sale
  const fields = Object.entries({
    categoryList,
    filteredProductList,
    paymentMethodList,
    productList,
    ...others,
  }).flatMap(([key, value]) => {
    const text = SECRET_FIELDS.has(key) ? undefined : serialize(value)
    return text === undefined ? [] : `${JSON.stringify(key)}:${text}`
  })
  return `{${fields.join(',')}}`
}

function serialize(value: unknown): string | undefined {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value)
  const known = written.get(value)
  if (known !== undefined) return known
  // A new line makes a new list of old lines.
  const text = Array.isArray(value)
    ? `[${value.map(item => serialize(item) ?? 'null').join(',')}]`
    : JSON.stringify(value, withoutSecrets)
  if (text !== undefined) written.set(value, text)
  return text
}
