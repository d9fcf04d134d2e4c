import type { AppThunk } from '@/core/store'
import { BARCODE_CODE39 } from '@/device/print/PrintBuilder'
import { printSlip } from './printSlip'

const SEQUENTIAL_LENGTH = 8

/** The receipt for returnable packaging that a sale did not use up: the customer gets those units back with it. */
export function printReturnableRemainder(
  sequential: string | number,
  remainingProducts: readonly { productname?: string; remaining: number }[],
): AppThunk<Promise<void>> {
  return printSlip('DEVOLUCAO DE EMBALAGEM RETORNAVEL', builder => [
    builder.feed(1),
    ...remainingProducts.flatMap(({ productname, remaining }, index) => [
      index > 0 ? builder.feed(1) : '',
      builder.text(productname),
      builder.text(`Quantidade: ${remaining}`),
    ]),
    builder.line(),
    builder.text(
      `Apresente este recibo no local onde você entregou suas embalagens retornáveis para pegar suas unidades restantes de volta. (${sequential})`,
    ),
    builder.barcode(`*${String(sequential).padStart(SEQUENTIAL_LENGTH, '0')}*`, 80, 2, BARCODE_CODE39),
    builder.feed(1),
  ])
}
