export type Row = Record<string, unknown>

type Entry = { row: Row; changed: number }
type Deletion = { table: string; id: string; changed: number }

/** The back office's records, table by table, with the time of each change. */
export type Tables = ReturnType<typeof createTables>

export function createTables(now: () => number) {
  const tables = new Map<string, Map<string, Entry>>()
  const sorted = new Map<string, Entry[]>()
  let deletions: Deletion[] = []

  const entries = (table: string) => {
    const known = tables.get(table)
    if (known) return known
    const created = new Map<string, Entry>()
    tables.set(table, created)
    return created
  }

  // Sorted once after a change: a large catalogue is read in many pages.
  const inOrder = (table: string): Entry[] => {
    const known = sorted.get(table)
    if (known) return known
    const list = [...entries(table)].sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0)).map(([, entry]) => entry)
    sorted.set(table, list)
    return list
  }

  return {
    get: (table: string, id: unknown): Row | undefined => entries(table).get(String(id))?.row,
    /** In the order in which they came. */
    list: (table: string): Row[] => [...entries(table).values()].map(entry => entry.row),
    /** In the order of their ids. */
    all: (table: string): Row[] => inOrder(table).map(entry => entry.row),
    changedSince: (table: string, since: number): Row[] =>
      inOrder(table)
        .filter(entry => entry.changed >= since)
        .map(entry => entry.row),
    put(table: string, id: string, row: Row) {
      entries(table).set(id, { row, changed: now() })
      sorted.delete(table)
    },
    remove(table: string, id: string) {
      if (!entries(table).delete(id)) return
      sorted.delete(table)
      deletions.push({ table, id, changed: now() })
    },
    /** What went since then and has not come back. */
    deletedSince: (since: number): { table: string; id: string }[] =>
      deletions
        .filter(({ table, id, changed }) => changed >= since && !entries(table).has(id))
        .map(({ table, id }) => ({ table, id })),
    clear() {
      tables.clear()
      sorted.clear()
      deletions = []
    },
  }
}
