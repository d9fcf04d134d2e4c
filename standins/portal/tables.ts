export type Row = Record<string, unknown>

/** A large catalogue is written out only where it is read. */
type Entry = { id: string; row: Row | (() => Row); changed: number }
type Deletion = { table: string; id: string; changed: number }

export type Page = {
  /** Only what changed at this time or later. */
  since: number
  /** Starts after this id; without one, at the offset. */
  after?: string
  offset: number
  limit: number
}

/** The back office's records, table by table, with the time of each change. */
export type Tables = ReturnType<typeof createTables>

export function createTables(now: () => number) {
  const tables = new Map<string, Map<string, Entry>>()
  const sorted = new Map<string, Entry[]>()
  const grouped = new Map<string, Map<unknown, Row[]>>()
  let deletions: Deletion[] = []
  let version = 0

  const read = ({ row }: Entry): Row => (typeof row === 'function' ? row() : row)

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
    const list = [...entries(table).values()].sort((a, b) => (a.id < b.id ? -1 : 1))
    sorted.set(table, list)
    return list
  }

  const touch = (table: string) => {
    version += 1
    sorted.delete(table)
    grouped.delete(table)
  }

  return {
    get(table: string, id: unknown): Row | undefined {
      const entry = entries(table).get(String(id))
      return entry && read(entry)
    },
    /** In the order in which they came. */
    list: (table: string): Row[] => [...entries(table).values()].map(read),
    /** Some of them, in the order of their ids. */
    page(table: string, { since, after, offset, limit }: Page): Row[] {
      const changed = since ? inOrder(table).filter(entry => entry.changed >= since) : inOrder(table)
      const start = after ? changed.findIndex(entry => entry.id > after) : offset
      return start < 0 ? [] : changed.slice(start, start + limit).map(read)
    },
    /** The rows of each product; other tables have no need of it. */
    ofProduct(table: string, idproduct: unknown): Row[] {
      const known = grouped.get(table) ?? groupByProduct([...entries(table).values()].map(read))
      grouped.set(table, known)
      return known.get(idproduct) ?? []
    },
    put(table: string, id: string, row: Row | (() => Row)) {
      entries(table).set(id, { id, row, changed: now() })
      touch(table)
    },
    remove(table: string, id: string) {
      if (!entries(table).delete(id)) return
      touch(table)
      deletions.push({ table, id, changed: now() })
    },
    /** What went since then and has not come back. */
    deletedSince: (since: number): { table: string; id: string }[] =>
      deletions
        .filter(({ table, id, changed }) => changed >= since && !entries(table).has(id))
        .map(({ table, id }) => ({ table, id })),
    names: () => [...tables.keys()],
    /** The records with their ids. */
    pairs: (table: string): [id: string, row: Row][] =>
      [...entries(table).values()].map(entry => [entry.id, read(entry)]),
    /** Rises with every change. */
    version: () => version,
    clear() {
      tables.clear()
      sorted.clear()
      grouped.clear()
      deletions = []
    },
  }
}

function groupByProduct(rows: readonly Row[]): Map<unknown, Row[]> {
  const groups = new Map<unknown, Row[]>()
  for (const row of rows) {
    const group = groups.get(row.idproduct)
    if (group) group.push(row)
    else groups.set(row.idproduct, [row])
  }
  return groups
}
