/** The first records of a queue by the time they were created. */
export function takeOldest<Stored extends { created: Date }>(records: readonly Stored[], limit: number): Stored[] {
  return [...records].sort((a, b) => new Date(a.created).getTime() - new Date(b.created).getTime()).slice(0, limit)
}

/** How many records one pass sends; a complete one sends more. */
export const batchSize = (full: boolean) => (full ? 100 : 10)
