/** Compares "1.10.0" with "1.9.2" number by number. */
export function isNewerVersion(version: string, current: string): boolean {
  const [numbers, known] = [version, current].map(text => text.split('.').map(Number)) as [number[], number[]]
  for (let position = 0; position < Math.max(numbers.length, known.length); position += 1) {
    // A missing part counts as 0, so "1.2" and "1.2.0" are equal and neither is newer; the first
    // part that differs decides.
    const difference = (numbers[position] ?? 0) - (known[position] ?? 0)
    if (difference !== 0) return difference > 0
  }
  return false
}
