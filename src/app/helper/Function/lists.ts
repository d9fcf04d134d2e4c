/** The list without repeated values, first occurrences kept. */
export function uniqueValues<Value>(list: readonly Value[]): Value[] {
  return [...new Set(list)]
}

export function sumOf(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0)
}

export function sumBy<Row>(rows: readonly Row[], read: (row: Row) => number): number {
  return sumOf(rows.map(row => read(row)))
}

/** The rows under their keys; keys and rows keep the order of their first appearance. */
export function groupBy<Row, Key>(rows: readonly Row[], keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows) {
    const key = keyOf(row)
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return groups
}
