/** The list without repeated values, first occurrences kept. */
export function uniqueValues<Value>(list: readonly Value[]): Value[] {
  return [...new Set(list)]
}

/** Removes the first occurrence of the value from the list itself. */
export function removeFromArray<Value>(list: Value[], value: Value): Value[] {
  const index = list.indexOf(value)
  if (index >= 0) list.splice(index, 1)
  return list
}
