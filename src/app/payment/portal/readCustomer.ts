/*
 * Checks a customer's record field by field and keeps unlisted fields as they came. One field of
 * the wrong kind makes the whole record null.
 */
import * as v from 'valibot'
import { Text } from '@/sync/client/answerShapes'
import type { Customer } from '@/type/SceneSale'

const text = v.nullish(Text)
/**
 * '12.50' becomes 12.5; 'abc' becomes NaN, which finite() refuses.
 */
const amount = v.nullish(v.pipe(v.union([v.string(), v.number()]), v.transform(Number), v.finite()))
/**
 * The strings '0' and 'false' are truthy in JavaScript, so they are ruled out by name.
 */
const flag = v.optional(
  v.pipe(
    v.unknown(),
    v.transform(value => Boolean(value) && value !== '0' && value !== 'false'),
  ),
)

const TEXTS = [
  'idcustomer',
  'reference',
  'name',
  'cpfcnpj',
  'rgie',
  'birthday',
  'phone',
  'phone2',
  'email',
  'cep',
  'statename',
  'stateabbr',
  'cityname',
  'neighborhood',
  'address',
  'addressnumber',
  'addresscomplement',
  'addressreference',
  'enterprise',
  'status',
  'statuscode',
  'statusdescription',
  'statusnotice',
  'idpricelist',
] as const

const CUSTOMER = v.looseObject({
  ...v.entriesFromList(TEXTS, text),
  ...v.entriesFromList(['covenantlimit', 'covenantdebt', 'cashback'], amount),
  covenantactive: flag,
})

/** A customer's record in an answer of the Portal, its amounts as numbers; null when it is none. */
export function readCustomer(record: unknown): Customer | null {
  const read = v.safeParse(CUSTOMER, record)
  // A loose object schema with nothing required would let an array through as a customer.
  return read.success && !Array.isArray(record) ? read.output : null
}
