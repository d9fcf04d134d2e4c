import { parseJsonObject } from '@/helper/Function/json'

interface PrintedFlavor {
  fraction?: string
  name?: string
  note?: string | null
}

/** The flavours of a pizza as they stand under its line on a coupon. */
export function formatPizzaPrintLines(snapshot: unknown): string[] {
  const flavors = (parseJsonObject(snapshot) as { flavors?: PrintedFlavor[] } | null)?.flavors ?? []
  return flavors.flatMap(({ fraction = '', name = '', note }) => [
    `  ${fraction} ${name}`,
    ...(note ? [`      >> ${note}`] : []),
  ])
}
