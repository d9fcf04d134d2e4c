import { unbuilt } from '../unbuilt'

/** Sends the process crashes that the shell recorded while the application could not run. */
export async function flushPendingCrashes(): Promise<void> {
  unbuilt('flushPendingCrashes')
}
