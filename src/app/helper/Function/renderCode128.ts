/** The widths of bars and gaps of each symbol, in turn; the last three begin a code of kind A, B and C. */
const SYMBOLS =
  '212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321 232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141 114131 311141 411131 211412 211214 211232'
const STOP = '2331112'
const START = { letters: 103, digits: 105 }
const SWITCH = { letters: 101, digits: 99 }

/** Runs of digits go in pairs, so that the bars of a key with letters stay wide enough to be scanned. */
function encode(text: string): number[] {
  // Splitting puts the runs of digit pairs at the odd places.
  const runs = text
    .split(/((?:\d\d){2,})/)
    .map((run, index) =>
      index % 2
        ? { kind: 'digits' as const, values: Array.from(run.match(/\d\d/g) ?? [], Number) }
        : { kind: 'letters' as const, values: Array.from(run, character => character.charCodeAt(0) - 32) },
    )
  const symbols = runs
    .filter(({ values }) => values.length > 0)
    .flatMap(({ kind, values }, index) => [(index === 0 ? START : SWITCH)[kind], ...values])
  const checksum = symbols.reduce((sum, value, index) => sum + value * Math.max(1, index), 0) % 103
  return [...symbols, checksum]
}

/** A Code 128 barcode of digits and capital letters, as an SVG image. */
export function renderCode128(text: string): string {
  const symbols = SYMBOLS.split(' ')
  const widths =
    encode(text)
      .map(value => symbols[value])
      .join('') + STOP
  let position = 0
  const bars = Array.from(widths, (width, index) => {
    const bar = index % 2 === 0 ? `M${position} 0h${width}v1h-${width}z` : ''
    position += Number(width)
    return bar
  })
  return `<svg viewBox="0 0 ${position} 1" preserveAspectRatio="none" shape-rendering="crispEdges"><path d="${bars.join('')}"/></svg>`
}
