import { onTestFinished, vi } from 'vitest'

/** A shell that answers what the test says, until the test ends. */
export function stubShell(request: (name: string, data: never) => unknown): void {
  vi.stubGlobal('shell', { request, send: () => {}, on: () => () => {} })
  onTestFinished(() => void vi.unstubAllGlobals())
}
