/** A number as Brazilians write it, without added zeros: 1.234,5 and 10. */
export function formatUpToDecimals(value: number, decimals: number): string {
  return value.toLocaleString('pt-BR', { maximumFractionDigits: decimals })
}
