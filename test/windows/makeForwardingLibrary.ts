const SIGNATURE = 0x40
const OPTIONAL_HEADER = SIGNATURE + 24
const OPTIONAL_HEADER_SIZE = 240
const SECTION_HEADER = OPTIONAL_HEADER + OPTIONAL_HEADER_SIZE
/** The headers fill the first page and the exports the second, in the file as in memory. */
const PAGE = 0x1000
const EXPORTS = PAGE
const [ADDRESSES, NAMES, ORDINALS, NAME, TARGET] = [
  EXPORTS + 40,
  EXPORTS + 44,
  EXPORTS + 48,
  EXPORTS + 64,
  EXPORTS + 128,
]

/** A 64-bit DLL without code: its one function is another library's, named as "library.Function". */
export function makeForwardingLibrary(name: string, target: string): Buffer {
  const image = Buffer.alloc(2 * PAGE)
  const put = (place: number, ...values: number[]) => {
    for (const [index, value] of values.entries()) image.writeUInt32LE(value, place + 4 * index)
  }
  image.write('MZ')
  put(0x3c, SIGNATURE)
  image.write('PE', SIGNATURE)
  put(SIGNATURE + 4, 0x0001_8664) // one section, x64
  put(SIGNATURE + 20, 0x2022_0000 + OPTIONAL_HEADER_SIZE) // a library
  put(OPTIONAL_HEADER, 0x20b) // 64-bit fields
  put(OPTIONAL_HEADER + 24, 0x1000_0000, 0, PAGE, PAGE) // base address, alignments
  put(OPTIONAL_HEADER + 48, 6, 0, image.length, PAGE, 0, 3) // Windows 6, sizes of image and headers, console
  put(OPTIONAL_HEADER + 108, 16, EXPORTS, PAGE) // of the directories, only the exports
  image.write('.edata', SECTION_HEADER)
  put(SECTION_HEADER + 8, PAGE, EXPORTS, PAGE, EXPORTS, 0, 0, 0, 0x4000_0040) // readable data
  put(EXPORTS + 12, NAME, 1, 1, 1, ADDRESSES, NAMES, ORDINALS)
  // An address inside the exports is the name of another function.
  put(ADDRESSES, TARGET)
  put(NAMES, NAME)
  image.write(name, NAME)
  image.write(target, TARGET)
  return image
}
