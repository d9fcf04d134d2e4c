import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import { gtinCheckDigit } from '@/helper/Function/identifiers'
import { isNumeric, roundDecimals } from '@/helper/Function/numbers'
import { getOfferedPrice } from '@/helper/Function/product/getOfferedPrice'
import type { ProductCodeRecord, ProductRecord } from '@/type/database'
import type { HelperSettings, StoredSettings } from '@/type/HelperSettings'

/**
 * The barcode of goods that a labelling scale weighed: "2", eleven digits in which the settings place the product's
 * code, its weight and its price, and a check digit. Positions count from 1.
 *
 * The price on the label is not charged: the weight costs what it costs today. Only a label that tells no weight needs its price,
 * from which the weight is worked out.
 */

export type BalanceSettings = Partial<HelperSettings['balance']>

/** What a label tells; what it does not tell is absent. */
export interface BalanceLabel {
  code?: string
  quantity?: number
  /** In reais. */
  total?: number
  product?: ProductRecord
  productcode?: ProductCodeRecord
}

const LABEL_LENGTH = 13
const FIRST_DATA_POSITION = 2
const LAST_DATA_POSITION = 12

const FIELD_NAMES = { product: 'código do produto', quantity: 'quantidade', total: 'valor total' }

interface LabelField {
  start: number
  length: number
}

/** A field that the settings place nowhere is null. */
const placeField = (start: unknown, length: unknown): LabelField | null =>
  isNumeric(start) && isNumeric(length) ? { start: Number(start), length: Number(length) } : null

const placeFields = (balance: BalanceSettings) => ({
  product: placeField(balance.codeProductStart, balance.codeProductLength),
  quantity: placeField(balance.codeQuantityStart, balance.codeQuantityLength),
  total: placeField(balance.codeTotalStart, balance.codeTotalLength),
})

const endOf = ({ start, length }: LabelField) => start + length - 1

/** The number in a field; null when the label has no such field or no digits in it. */
function readField(code: string, field: LabelField | null): number | null {
  const digits = field ? code.slice(field.start - 1, endOf(field)) : ''
  return /^\d+$/.test(digits) ? Number(digits) : null
}

export function isBalanceLabelCode(code: unknown): code is string {
  return typeof code === 'string' && code.length === LABEL_LENGTH && code.startsWith('2')
}

export function isParsableBalanceLabel(code: unknown, balance: BalanceSettings | null | undefined): code is string {
  return Boolean(balance?.parseLabel) && isBalanceLabelCode(code)
}

/** Whether the fields leave the last position to the check digit, which can be verified then. */
export function isBalanceLabelLayoutValid(balance: BalanceSettings): boolean {
  return Object.values(placeFields(balance)).every(field => field === null || endOf(field) <= LAST_DATA_POSITION)
}

/** Why labels can't be composed with these settings, in words for the operator; null when they can. */
export function validateBalanceLabelLayout(balance: BalanceSettings): string | null {
  const { product, quantity, total } = placeFields(balance)
  return (
    findFieldProblem(FIELD_NAMES.product, product, []) ??
    (quantity && findFieldProblem(FIELD_NAMES.quantity, quantity, [product])) ??
    findFieldProblem(FIELD_NAMES.total, total, [product, quantity])
  )
}

function findFieldProblem(name: string, field: LabelField | null, others: readonly (LabelField | null)[]) {
  if (!field) {
    return `Configure o início e o tamanho do campo "${name}" na composição do código de barras (Ajustes > Balança).`
  }
  if (!Number.isInteger(field.start) || !Number.isInteger(field.length) || field.length < 1) {
    return `O início e o tamanho do campo "${name}" precisam ser números inteiros positivos.`
  }
  if (field.start < FIRST_DATA_POSITION || endOf(field) > LAST_DATA_POSITION) {
    return `O campo "${name}" precisa ficar entre as posições 2 e 12 do código: a posição 1 é o prefixo 2 e a posição 13 é o dígito verificador.`
  }
  const isShared = others.some(other => other && field.start <= endOf(other) && other.start <= endOf(field))
  return isShared ? `O campo "${name}" está sobrepondo outro campo da composição do código de barras.` : null
}

/** The product that the scale knows by this code, of those sold by weight. */
export async function findBalanceProductByCode(
  balance: BalanceSettings,
  code: string,
): Promise<Pick<BalanceLabel, 'product' | 'productcode'>> {
  const findCodes = (codetype: string) => db.productcode.where({ codetype, code }).toArray()
  const [first, second] = balance.preferEanOverPlu ? ['ean13', 'plu'] : ['plu', 'ean13']
  let candidates = await findCodes(first)
  if (candidates.length === 0 && first === 'ean13') {
    const normalizedcode = normalizeProductCode(code)
    candidates = await db.productcode.where({ codetype: first, normalizedcode }).toArray()
  }
  if (candidates.length === 0) candidates = await findCodes(second)

  for (const productcode of candidates) {
    const product = await db.product.get(productcode.idproduct)
    if (product?.weight_balance) return { product, productcode }
  }
  return {}
}

/** Reads a label as far as it can be read. */
export async function parseBalanceLabel(
  { HelperSettings }: { readonly HelperSettings: StoredSettings },
  code: string,
): Promise<BalanceLabel> {
  if (!isBalanceLabelCode(code)) return {}
  const balance = HelperSettings.balance ?? {}
  const fields = placeFields(balance)
  const label: BalanceLabel = {}
  const quantity = readField(code, fields.quantity)
  const total = readField(code, fields.total)
  const productCode = readField(code, fields.product)
  if (quantity !== null) label.quantity = quantity / 1000
  if (total !== null) label.total = total / 100
  if (productCode === null) return label

  label.code = String(productCode)
  const { product, productcode } = await findBalanceProductByCode(balance, label.code)
  if (!product) return label
  // For goods sold by the unit the digits count units, not grams.
  if (product.unit === 'UN' && quantity !== null) label.quantity = quantity
  const price = getOfferedPrice(product)
  if (label.total && !label.quantity && price > 0) label.quantity = roundDecimals(label.total / price, 6)
  return { ...label, product, productcode }
}

export interface BalanceLabelValues {
  code: string | number
  quantityGrams: number
  totalCents: number
}

/** The 13 digits of a label; throws with a message for the operator when the values don't fit into it. */
export function composeBalanceLabel(balance: BalanceSettings, values: BalanceLabelValues): string {
  const problem = validateBalanceLabelLayout(balance)
  if (problem) throw new Error(problem)
  const { product, quantity, total } = placeFields(balance)
  const entries = [
    [FIELD_NAMES.product, product, String(Number.parseInt(String(values.code), 10))],
    [FIELD_NAMES.quantity, quantity, String(values.quantityGrams)],
    [FIELD_NAMES.total, total, String(values.totalCents)],
  ] as const
  const digits = entries.reduce(
    (label, [name, field, value]) => (field ? writeField(label, name, field, value) : label),
    '2'.padEnd(LAST_DATA_POSITION, '0'),
  )
  return `${digits}${gtinCheckDigit(digits)}`
}

function writeField(label: string, name: string, field: LabelField, value: string): string {
  const { start, length } = field
  if (!/^\d+$/.test(value)) throw new Error(`Valor inválido para o campo "${name}": ${value}.`)
  if (value.length > length) {
    throw new Error(`O campo "${name}" (${value}) não cabe nos ${length} dígitos reservados na etiqueta.`)
  }
  return label.slice(0, start - 1) + value.padStart(length, '0') + label.slice(endOf(field))
}

/** The net weight and its price, for a unit price in reais per kilogram. */
export function computeBalanceLabelValues({
  grossGrams,
  tareGrams = 0,
  unitPrice,
}: {
  grossGrams: number
  tareGrams?: number
  unitPrice: number
}): { netGrams: number; totalCents: number } {
  const netGrams = Math.round(grossGrams) - Math.round(tareGrams)
  const priceCents = Math.round(unitPrice * 100)
  return { netGrams, totalCents: netGrams > 0 ? Math.round((netGrams * priceCents) / 1000) : 0 }
}
