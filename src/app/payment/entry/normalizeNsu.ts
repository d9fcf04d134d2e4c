export const NSU_MAX_LENGTH = 20

/** The number on a card machine's slip, as it is stored however it was typed. */
export function normalizeNsu(value: unknown): string {
  return String(value ?? '')
    .trim()
    .toUpperCase()
    .slice(0, NSU_MAX_LENGTH)
}
