import { vi } from 'vitest'
import type { AndroidBridge } from '../../src/app/helper/Function/android'

/** An Android device that answers what the test says, and keeps nothing. */
export function stubDevice(answers: Partial<AndroidBridge>): void {
  vi.stubGlobal('android', {
    writeStorage: () => {},
    flushStorage: async () => {},
    writeLog: async () => {},
    ...answers,
  })
}
