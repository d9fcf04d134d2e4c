/** The widths of bars and gaps of each symbol, in turn; the last three begin a code of kind A, B and C. */
const SYMBOLS =
  '212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321 232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141 114131 311141 411131 211412 211214 211232'
const STOP = '2331112'
const START_TEXT = 104
const START_DIGIT_PAIRS = 105

/** A Code 128 barcode as an SVG image. Digits go in pairs; a text with letters takes twice the room. */
export function renderCode128(text: string): string {
  const isDigits = /^(\d\d)+$/.test(text)
  const values = isDigits
    ? Array.from(text.match(/\d\d/g) ?? [], Number)
    : Array.from(text, character => character.charCodeAt(0) - 32)
  const start = isDigits ? START_DIGIT_PAIRS : START_TEXT
  const checksum = values.reduce((sum, value, index) => sum + value * (index + 1), start) % 103

  const symbols = SYMBOLS.split(' ')
  const widths = [start, ...values, checksum].map(value => symbols[value]).join('') + STOP
  let position = 0
  const bars = Array.from(widths, (width, index) => {
    const bar = index % 2 === 0 ? `M${position} 0h${width}v1h-${width}z` : ''
    position += Number(width)
    return bar
  })
  return `<svg viewBox="0 0 ${position} 1" preserveAspectRatio="none" shape-rendering="crispEdges"><path d="${bars.join('')}"/></svg>`
}
