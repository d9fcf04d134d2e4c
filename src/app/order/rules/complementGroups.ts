/** The crusts, extras and cooking points that a product offers, and a choice among them. */

import { isRecord, parseJson } from '@/helper/Function/json'
import { sumBy } from '@/helper/Function/lists'
import { parseNumber } from '@/helper/Function/numbers'
import type { ProductRecord } from '@/type/database'
import type { ProductComplementSelection } from '@/type/SaleProduct'

export interface Complement {
  name: string
  /** Reais added for each unit. */
  price: number
  idproduct: string | null
  idcomplement: string | null
}

/** The limits count all complements of the group together. */
export interface ComplementGroup {
  name: string
  idcomplementgroup: string | null
  minimum: number
  maximum: number
  complements: Complement[]
}

const listRecords = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : [])
const toId = (value: unknown) => (value ? String(value) : null)

export function readComplementGroups(product: Pick<ProductRecord, 'complementgroups'> | null): ComplementGroup[] {
  return listRecords(parseJson(product?.complementgroups)).map(group => {
    const maximum = parseNumber(group.maxselection) ?? 0
    const isRequired = Boolean(group.grouprequired) && group.grouprequired !== '0'
    return {
      name: String(group.name ?? ''),
      idcomplementgroup: toId(group.idcomplementgroup),
      minimum: Math.max(parseNumber(group.minselection) ?? 0, isRequired ? 1 : 0),
      maximum: maximum > 0 ? maximum : Number.POSITIVE_INFINITY,
      complements: listRecords(group.complements).map(complement => ({
        name: String(complement.name ?? ''),
        price: parseNumber(complement.price) ?? 0,
        idproduct: toId(complement.idproduct),
        idcomplement: toId(complement.idcomplement),
      })),
    }
  })
}

/** Names are the keys of a choice, and a shop may call an extra "constructor". */
function getOwn<Value>(record: Record<string, Value>, name: string): Value | undefined {
  return Object.hasOwn(record, name) ? record[name] : undefined
}

export function getChosenQuantity(
  choice: ProductComplementSelection,
  group: ComplementGroup,
  { name }: Complement,
): number {
  return getOwn(getOwn(choice, group.name) ?? {}, name)?.quantity ?? 0
}

export function countChosen(choice: ProductComplementSelection, group: ComplementGroup): number {
  return sumBy(Object.values(getOwn(choice, group.name) ?? {}), ({ quantity }) => quantity)
}

/** One more or one less, within the group's maximum. What has no quantity is absent from the choice. */
export function stepComplement(
  choice: ProductComplementSelection,
  group: ComplementGroup,
  complement: Complement,
  step: 1 | -1,
): ProductComplementSelection {
  const quantity = getChosenQuantity(choice, group, complement) + step
  if (quantity < 0 || (step > 0 && countChosen(choice, group) >= group.maximum)) return choice
  const { name, ...fields } = complement
  const items = {
    ...getOwn(choice, group.name),
    [name]: { quantity, ...fields, idcomplementgroup: group.idcomplementgroup },
  }
  if (quantity === 0) delete items[name]
  const next = { ...choice, [group.name]: items }
  if (Object.keys(items).length === 0) delete next[group.name]
  return next
}

/** What the first group below its minimum asks for; null when the choice is complete. */
export function describeMissingComplements(
  choice: ProductComplementSelection,
  groups: readonly ComplementGroup[],
): string | null {
  const short = groups.find(group => countChosen(choice, group) < group.minimum)
  if (!short) return null
  return `Selecione ao menos ${short.minimum} ${short.minimum > 1 ? 'complementos' : 'complemento'} para ${short.name}.`
}

/** Two choices as one: that for a combo, and that for a product in it. Both may know the same extras. */
export function joinChoices(
  combo: ProductComplementSelection | null,
  product: ProductComplementSelection | null,
): ProductComplementSelection | null {
  if (!combo || !product) return combo ?? product
  const joinItems = ([group, items]: [string, ProductComplementSelection[string]]) => {
    const known = getOwn(combo, group) ?? {}
    const sums = Object.entries(items).map(([name, item]) => {
      return [name, { ...item, quantity: item.quantity + (getOwn(known, name)?.quantity ?? 0) }]
    })
    return [group, { ...known, ...Object.fromEntries(sums) }]
  }
  return { ...combo, ...Object.fromEntries(Object.entries(product).map(joinItems)) }
}
