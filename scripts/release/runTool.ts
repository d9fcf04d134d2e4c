import { type SpawnSyncOptions, spawnSync } from 'node:child_process'

/** Runs a tool to its end; what it said is shown only when it fails. */
export function runTool(tool: string, values: string[], options: SpawnSyncOptions = {}): void {
  const { status, error, stdout, stderr } = spawnSync(tool, values, options)
  if (status !== 0) throw new Error(`${tool} falhou: ${error?.message ?? `${stdout ?? ''}${stderr ?? ''}`}`)
}
