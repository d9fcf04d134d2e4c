/** The papers of returnable packaging. Both carry the receipt's number as a barcode. */

import type { AppThunk } from '@/core/store'
import { BARCODE_CODE39, type PrintBuilder } from '@/device/print/PrintBuilder'
import { printSlip } from './printSlip'

const SEQUENTIAL_LENGTH = 8

interface Units {
  productname?: string | null
  quantity: number
}

/** The voucher for packaging that was handed in: the checkout takes it off the next sale. */
export function printReturnableVoucher(
  sequential: string | number,
  productList: readonly Units[],
): AppThunk<Promise<void>> {
  return printSlip('VALE-DESCONTO PARA RETORNAVEIS', builder => [
    ...listUnits(builder, productList),
    builder.centered(`Apresente este recibo no caixa. (${sequential})`),
    ...buildBarcode(builder, sequential),
  ])
}

/** The receipt for packaging that a sale did not use up: the customer gets those units back with it. */
export function printReturnableRemainder(
  sequential: string | number,
  remainingProducts: readonly { productname?: string; remaining: number }[],
): AppThunk<Promise<void>> {
  const units = remainingProducts.map(({ productname, remaining }) => ({ productname, quantity: remaining }))
  return printSlip('DEVOLUCAO DE EMBALAGEM RETORNAVEL', builder => [
    ...listUnits(builder, units),
    builder.text(
      `Apresente este recibo no local onde você entregou suas embalagens retornáveis para pegar suas unidades restantes de volta. (${sequential})`,
    ),
    ...buildBarcode(builder, sequential),
  ])
}

function listUnits(builder: PrintBuilder, units: readonly Units[]): string[] {
  const lines = units.flatMap(({ productname, quantity }) => [
    builder.feed(1),
    builder.text(productname ?? ''),
    builder.text(`Quantidade: ${quantity}`),
  ])
  return [...lines, builder.line()]
}

function buildBarcode(builder: PrintBuilder, sequential: string | number): string[] {
  const content = `*${String(sequential).padStart(SEQUENTIAL_LENGTH, '0')}*`
  return [builder.barcode(content, 80, 2, BARCODE_CODE39), builder.feed(1)]
}
