/** For what a sale can do without: a device that refuses, or lacks the plugin, leaves a line in the log. */
export async function tryDevice(task: string, ask: () => Promise<unknown>): Promise<void> {
  try {
    await ask()
  } catch (error) {
    console.error(`Falha ao ${task}:`, error)
  }
}
