/*
 * Decides whether the station can work with the present settings and, if so, which product it
 * sells and at what price. The local checks of shell, scale, printer and label layout come before
 * the product lookup, and the first failure ends the run with a message for the operator. Failures
 * are returned as an error field; a rejected lookup still reaches the caller as a rejection.
 */
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { findBalanceProductByCode, validateBalanceLabelLayout } from '@/device/scale/scaleLabel'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { isDesktopShell } from '@/helper/Function/platform'
import { getOfferedPrice } from '@/helper/Function/product/getOfferedPrice'
import type { HelperSettings } from '@/type/HelperSettings'

/** The meal that the station weighs. */
export interface Meal {
  code: string
  productName: string
  /** Reais a kilogram. */
  unitPrice: number
}

/** The meal, or the first thing that keeps the station from printing a ticket that a cashier can read. */
export async function checkSelfServiceScaleSetup(settings: HelperSettings): Promise<Meal | { error: string }> {
  const { balance } = settings
  const error = findDeviceProblem(settings) ?? validateBalanceLabelLayout(balance)
  if (error) return { error }

  const typed = String(balance.selfServiceProductCode ?? '').trim()
  // An unset code becomes empty text, which fails here because at least one digit is required.
  if (!/^\d+$/.test(typed)) return { error: 'Informe o código do produto da refeição por kg (Ajustes > Balança).' }
  // Drops leading zeros but keeps the last digit: 0045 becomes 45, and 000 becomes 0 instead of
  // nothing.
  const code = typed.replace(/^0+(?=\d)/, '')
  const { product } = await findBalanceProductByCode(balance, code)
  if (!product) {
    return { error: `Produto de balança com o código ${code} não encontrado. Confira o cadastro e a sincronização.` }
  }
  if (product.unit !== 'KG') return { error: `O produto ${product.name} precisa ser vendido por kg.` }
  const unitPrice = parsePositiveNumber(getOfferedPrice(product))
  if (unitPrice === null) return { error: `O produto ${product.name} está sem preço do kg.` }
  return { code, productName: product.name, unitPrice }
}

function findDeviceProblem({ balance, printer }: HelperSettings): string | null {
  if (!isDesktopShell()) return 'Este modelo só funciona no PDV Windows, que lê a balança.'
  if (!balance.active) return 'A integração com a balança está desativada (Ajustes > Balança).'
  if (!printer.active) return 'A impressora está desativada. Ative a impressora em Ajustes > Impressora.'
  if (printer.model !== 'escpos') {
    return 'O ticket com código de barras precisa de uma impressora térmica ESC/POS (Ajustes > Impressora).'
  }
  // The model setting alone does not settle it: the builder must also be able to give an ESC/POS
  // document for this printer.
  return new PrintBuilder({ printer }).createWithEscPos()
    ? null
    : 'O modelo de impressora configurado não imprime código de barras. Use uma impressora térmica ESC/POS comum.'
}
