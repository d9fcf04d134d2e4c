/**
 * Visits the ways to choose one candidate at each position, the smallest totals first, until the visitor answers true.
 * `isPromising` is asked before each position with the choices made so far, and cuts the branch when it answers false.
 */
export function forEachCombinationByTotal(
  candidates: readonly (readonly number[])[],
  maxTotal: number,
  visit: (choices: readonly number[]) => boolean,
  isPromising: (choices: readonly number[]) => boolean,
): void {
  /** For each position, the totals that it and the later ones can make. */
  const reachable = [new Set([0])]
  for (const counts of [...candidates].reverse()) {
    const totals = [...(reachable[0] ?? [])].flatMap(later => counts.map(count => count + later))
    reachable.unshift(new Set(totals.filter(total => total <= maxTotal)))
  }
  const choose = (choices: readonly number[], rest: number): boolean => {
    const counts = candidates[choices.length]
    if (!counts) return visit(choices)
    const later = reachable[choices.length + 1]
    return (
      isPromising(choices) &&
      counts.some(count => later?.has(rest - count) && choose([...choices, count], rest - count))
    )
  }
  for (const total of [...(reachable[0] ?? [])].sort((a, b) => a - b)) {
    if (choose([], total)) return
  }
}
