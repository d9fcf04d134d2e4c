import type { AppState } from '@/core/store'
import { isBalanceLabelLayoutValid, isParsableBalanceLabel, parseBalanceLabel } from '@/device/scale/scaleLabel'
import { db } from '@/helper/Database/database'
import { isValidGtin } from '@/helper/Function/identifiers'
import { getProductCodeStatus } from '@/helper/Function/lookup/portalLookups'
import { escapeHtml } from '@/helper/Function/text'
import { MIN_ITEM_QUANTITY } from '@/payment/pricing/itemLimits'
import type { ProductCodeRecord, ProductRecord } from '@/type/database'
import { isSecretText } from './isSecretText'
import { isSoldByWeight } from './isSoldByWeight'
import { readProductsWithCodes } from './productCodes'

export interface ProductOfCode {
  product: ProductRecord
  /** Units that one reading of the code stands for. */
  unitsPerReading: number
  /** The weight, or the count, that a scale label carries. */
  labelQuantity: number | null
}

/** Why a code is no product, for the log and, as markup, for the operator. */
export interface UnknownCode {
  product: null
  reason: string
  message: string
  /** A card, a badge or a password was read: the text may stand in no report and no record. */
  isSecret?: boolean
}

type LabelReading = { code: string; labelQuantity: number | null; productcode?: ProductCodeRecord }
type SearchState = Pick<AppState, 'HelperSettings' | 'HelperSynchronizer'>

/** The active product behind a code that was scanned or typed, or why there is none. */
export async function findProductByCode(
  state: SearchState,
  code: string,
  isSecret = () => isSecretText(code),
): Promise<ProductOfCode | UnknownCode> {
  const label = isParsableBalanceLabel(code, state.HelperSettings.balance) ? await readLabel(state, code) : null
  if (label && 'reason' in label) return label

  const productcode = label?.productcode ?? (await findProductCode(label?.code ?? code, isEanPreferred(state)))
  if (!productcode) return explainMissingCode(state, code, await isSecret())

  const [product] = await readProductsWithCodes([productcode.idproduct])
  if (!product) {
    return unknown(
      'produto-ausente',
      `Produto não encontrado neste caixa: código ${escapeHtml(code)}. Sincronize os produtos e tente de novo.`,
    )
  }
  if (!product.active) return unknown('produto-inativo', describeInactive(product.name, code))
  const unitsPerReading = productcode.quantity || 1
  return { product, unitsPerReading, labelQuantity: label ? getLabelQuantity(product, label) : null }
}

/**
 * A label's weight counts for goods sold by weight, and its units for goods sold by the unit. Anything else is sold whole: a
 * bottle with a weight of a gram would cost next to nothing.
 */
export function getLabelQuantity(product: ProductRecord, { labelQuantity, productcode }: LabelReading): number | null {
  if (labelQuantity === null) return null
  if (product.unit === 'UN') {
    // The label's reader knows only what the scale weighs; of other goods the digits count units too.
    const units = productcode ? labelQuantity : labelQuantity * 1000
    return Number.isInteger(units) ? units : null
  }
  return isSoldByWeight(product) || product.unit?.toUpperCase() === 'KG' ? labelQuantity : null
}

const isEanPreferred = ({ HelperSettings }: SearchState) => HelperSettings.general.preferEanOverPlu === true
const unknown = (reason: string, message: string): UnknownCode => ({ product: null, reason, message })
const describeInactive = (name: string, code: string) =>
  `Produto inativo no cadastro: ${escapeHtml(name)} (código ${escapeHtml(code)})`

/** A label that is registered as an EAN-13 is an ordinary code; any other tells product and weight by its digits. */
async function readLabel(state: SearchState, code: string): Promise<LabelReading | UnknownCode> {
  const registered = await db.productcode.where('[codetype+code]').equals(['ean13', code]).first()
  if (registered) return { code, labelQuantity: null, productcode: registered }

  if (isBalanceLabelLayoutValid(state.HelperSettings.balance) && !isValidGtin(code)) {
    return unknown(
      'codigo-inexistente',
      `Código de balança inválido (dígito verificador não confere): ${escapeHtml(code)}. Releia ou redigite a etiqueta.`,
    )
  }
  const { code: productDigits, quantity = 0, productcode } = await parseBalanceLabel(state, code)
  const labelQuantity = Number.isFinite(quantity) && quantity > 0 ? quantity : null
  if (labelQuantity !== null && labelQuantity < MIN_ITEM_QUANTITY) {
    return unknown(
      'codigo-inexistente',
      `Etiqueta de balança sem peso (menos de 1 g): ${escapeHtml(code)}. Pese o produto novamente.`,
    )
  }
  return { code: productDigits ?? code, labelQuantity, productcode }
}

const PLU_FIRST = ['plu', 'ean13', 'dun14']
const EAN_FIRST = ['ean13', 'plu', 'dun14']

/** The registered code that a code means: the same text, else the same digits without leading zeros. */
async function findProductCode(code: string, preferEan: boolean): Promise<ProductCodeRecord | undefined> {
  const typeOrder = preferEan ? EAN_FIRST : PLU_FIRST
  const pickFirst = (rows: ProductCodeRecord[]) =>
    rows
      .filter(row => typeOrder.includes(row.codetype))
      .sort((a, b) => typeOrder.indexOf(a.codetype) - typeOrder.indexOf(b.codetype) || (a.code < b.code ? -1 : 1))[0]

  const exact = pickFirst(await db.productcode.where('code').equals(code).toArray())
  if (exact || !isDigits(code)) return exact
  const normalized = dropLeadingZeros(code)
  const rows = await db.productcode.where('normalizedcode').equals(normalized).toArray()
  // The index reads "12A" as 12 too: whoever types 12 does not mean it.
  return pickFirst(rows.filter(row => isDigits(row.code) && dropLeadingZeros(row.code) === normalized))
}

/** Numbers would make long codes equal, and the wrong product would be sold. */
export const dropLeadingZeros = (digits: string) => digits.replace(/^0+(?=\d)/, '')
export const isDigits = (text: string) => /^\d+$/.test(text)

const PORTAL_TIMEOUT_MS = 3000

/** The Portal may know more of a code than this terminal: a product without a price never comes here. */
async function explainMissingCode(state: SearchState, code: string, isSecret: boolean): Promise<UnknownCode> {
  if (isSecret) {
    return { ...unknown('codigo-inexistente', 'O que foi lido não é o código de um produto.'), isSecret }
  }
  if (state.HelperSynchronizer.synchronizingProduct) {
    return unknown('codigo-inexistente', 'Sincronizando produtos. Tente novamente.')
  }
  const notFound = unknown('codigo-inexistente', `Produto não encontrado: ${escapeHtml(code)}`)
  if (navigator.onLine === false) return notFound
  // Offline, too late or refused: the plain message tells enough.
  const status = await getProductCodeStatus(code, isEanPreferred(state), {
    timeout: PORTAL_TIMEOUT_MS,
    redundance: false,
  }).catch(() => null)

  const name = escapeHtml(status?.name)
  const shownCode = escapeHtml(code)
  switch (status?.reason) {
    case 'no-price':
      return unknown(
        'codigo-inexistente:sem-preco',
        `${name} está sem preço de venda e por isso não vem para o caixa (código ${shownCode}). Cadastre o preço ou marque Preço variável no cadastro do produto.`,
      )
    case 'variation-parent':
      return unknown(
        'codigo-inexistente:produto-com-variacoes',
        `${name} tem variações (código ${shownCode}). Leia o código de uma das variações.`,
      )
    case 'inactive':
      return unknown('codigo-inexistente:produto-inativo', describeInactive(status.name ?? '', code))
    case 'eligible':
      return unknown(
        'codigo-inexistente:sincronizacao-pendente',
        `${name} está cadastrado, mas ainda não chegou a este caixa (código ${shownCode}). Sincronize os produtos e tente de novo.`,
      )
    default:
      return notFound
  }
}
