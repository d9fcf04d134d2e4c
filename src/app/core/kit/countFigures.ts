import type { CSSProperties } from 'react'

/** Writes the width of an amount into --figures, for a rule that shrinks it to its room: a point is half a figure. */
export function countFigures(amount: string): CSSProperties {
  const points = amount.match(/[.,]/g)?.length ?? 0
  return { '--figures': amount.length - points / 2 } as CSSProperties
}
