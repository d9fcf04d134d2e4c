const PLAIN_LETTERS = new Map(
  Object.entries({
    A: 'ÀÁÂÃÄÅ',
    a: 'àáâãäå',
    B: 'ß',
    C: 'Ç',
    c: 'ç',
    D: 'Ð',
    E: 'ÈÉÊË',
    e: 'èéêëð',
    I: 'ÌÍÎÏ',
    i: 'ìíîï',
    N: 'Ñ',
    n: 'ñ',
    O: 'ÒÓÔÕÖØ',
    o: 'òóôõöø',
    S: 'Š',
    s: 'š',
    U: 'ÙÚÛÜ',
    u: 'ùúûü',
    Y: 'Ÿ',
    y: 'ÿý',
    Z: 'Ž',
    z: 'ž',
  }).flatMap(([plain, accented]) => [...accented].map(letter => [letter, plain] as const)),
)

const PORTUGUESE_LETTERS = /[áàãâéèêíìîóòõôúùûüçÁÀÃÂÉÈÊÍÌÎÓÒÕÔÚÙÛÜÇ]/g

/** Replaces accented Latin letters one by one, for the index of product names and searches in it. */
export function removeAccents<Text extends string | null | undefined>(text: Text): Text {
  return text ? (text.replace(/[\u0080-\uffff]/g, letter => PLAIN_LETTERS.get(letter) ?? letter) as Text) : text
}

/** Plain text for printers and fiscal fields; strict leaves only letters, digits and white space. */
export function sanitizeText(text: string | null | undefined, strict = false, collapse = true): string {
  const plain = (text ?? '')
    .replace(PORTUGUESE_LETTERS, removeAccents)
    .replaceAll('ª', 'a')
    .replaceAll('º', 'o')
    .replace(/\r\n?|\n/g, ' ')
  const tidy = collapse || strict ? plain.replace(/ {2,}/g, ' ').trim() : plain
  return strict ? tidy.replace(/[^A-Za-z0-9\s]/g, ' ') : tidy
}

/** The text without unpaired UTF-16 surrogates, which no encoding can write. */
export function sanitizeUtf8(text: unknown): string {
  return String(text ?? '').replace(/[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g, '')
}

/** Text from outside (names, notes, messages) made safe for a dialog or any other text shown as markup. */
export function escapeHtml(value: unknown): string {
  return String(value ?? '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;')
}

export function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1)
}

/** Removes one leading and one trailing occurrence of the piece. */
export function trimText(text: string, piece = ' '): string {
  if (piece === '') return text
  const start = text.startsWith(piece) ? piece.length : 0
  const rest = text.slice(start)
  return rest.endsWith(piece) ? rest.slice(0, -piece.length) : rest
}

/**
 * The text in lines of at most that length, broken at blanks: only a word that is too long for a line is cut. A line break
 * ends a line and is dropped. Null for an empty text.
 */
export function splitByLength(text: string, length: number): string[] | null {
  const line = new RegExp(`^.{1,${length}}$|^.{0,${length - 1}}\\S(?=\\s)|^.{1,${length}}`, 'u')
  const lines = text.split(/[\r\n]+/).flatMap(paragraph => {
    const pieces: string[] = []
    for (let rest = paragraph; rest; ) {
      const piece = line.exec(rest)?.[0] ?? rest
      pieces.push(piece)
      rest = rest.slice(piece.length).trimStart()
    }
    return pieces
  })
  return lines.length > 0 ? lines : null
}

/** Tells the gender of a configurable word by its ending. */
export function isMasculineWord(term: string | null | undefined): boolean {
  const [firstWord = ''] = (term ?? '').trim().split(/\s/)
  return !firstWord.endsWith('a')
}

/** A configurable word with its article: "a comanda", "o pedido". */
export function withArticle(word: string): string {
  return `${isMasculineWord(word) ? 'o' : 'a'} ${word}`
}
