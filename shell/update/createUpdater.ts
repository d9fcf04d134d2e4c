import type { ShellEventName, ShellEvents } from '../channels'
import type { ShellConfiguration } from '../configuration'
import type { Environment } from '../environment'

type Emit = <Name extends ShellEventName>(name: Name, data: ShellEvents[Name]) => void

export function createUpdater(_e: Environment, _c: ShellConfiguration, version: string, emit: Emit) {
  return {
    check: async () => emit('update_not_available', { info: { version } }),
    install: async () => false,
  }
}
