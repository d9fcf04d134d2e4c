/**
 * Deletes what the Portal already has and the terminal no longer needs. Unforced it runs once a day and never fails;
 * forced it finishes every kind of record and then fails with the first error.
 */
export async function clearOldData(_force = true): Promise<void> {
  throw new Error('clearOldData: not built yet')
}
