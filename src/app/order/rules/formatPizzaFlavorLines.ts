import { parseJsonObject } from '@/helper/Function/json'

interface ShownFlavor {
  fraction?: string
  name?: string
  note?: string | null
}

/** The flavours of a pizza as they stand under its line on screen: "1/2 Calabresa — sem cebola". */
export function formatPizzaFlavorLines(snapshot: unknown): string[] {
  const flavors = (parseJsonObject(snapshot) as { flavors?: ShownFlavor[] } | null)?.flavors ?? []
  return flavors.map(({ fraction = '', name = '', note }) => `${fraction} ${name}${note ? ` — ${note}` : ''}`)
}
