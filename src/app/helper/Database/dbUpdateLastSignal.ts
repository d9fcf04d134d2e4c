/** Writes the canary by which the next start notices a database that went back in time. */
export async function dbUpdateLastSignal(): Promise<void> {
  throw new Error('dbUpdateLastSignal: not built yet')
}
