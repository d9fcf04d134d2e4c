/**
 * Derives the key from store, time and numbering alone, so the same input gives the same key, and
 * documentXml.ts can cut fields back out of it by position.
 */
export type Numbering = { model: string; series: number; number: number }

/** The 44 characters that identify a fiscal document. */
export function buildAccessKey(
  store: { stateCode: unknown; cnpj: unknown },
  created: Date,
  numbering: Numbering,
): string {
  // Brasília time, where the demo store stands.
  const local = new Date(created.getTime() - 3 * 3_600_000).toISOString()
  // The widths add up to 43: 2+2+2+14+2+3+9+1+8. Padding never shortens, so a longer value would
  // shift what follows.
  const body = [
    padded(store.stateCode, 2),
    local.slice(2, 4),
    local.slice(5, 7),
    String(store.cnpj ?? '')
      .replace(/[^0-9a-z]/gi, '')
      .toUpperCase()
      .padStart(14, '0'),
    padded(numbering.model, 2),
    padded(numbering.series, 3),
    padded(numbering.number, 9),
    '1',
    padded((numbering.number * 7919 + 1) % 100_000_000, 8),
  ].join('')
  return body + checkDigit(body)
}

/**
 * Modulo 11 with weights 2 to 9 from the right. A remainder of 3 gives 8; 0 and 1 give 0. A letter
 * counts as its character code less 48, so A is 17.
 */
function checkDigit(body: string): number {
  const sum = [...body]
    .reverse()
    .reduce((total, character, index) => total + (character.charCodeAt(0) - 48) * (2 + (index % 8)), 0)
  return sum % 11 < 2 ? 0 : 11 - (sum % 11)
}

function padded(value: unknown, length: number): string {
  return String(value ?? '').padStart(length, '0')
}
