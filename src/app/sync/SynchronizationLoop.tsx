/** Synchronizes by itself at the interval of the settings. */
export function SynchronizationLoop() {
  return null
}
