import { getErrorMessage } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'

/** Runs a command that the shell compiled, and answers its value, or the message of its failure, as text. */
export async function describeCommandResult(command: () => Promise<unknown>): Promise<string> {
  try {
    const value = await command()
    // No value, and a function, have no JSON text.
    return typeof value === 'string' ? value : (safeStringify(value, 2) ?? '')
  } catch (error) {
    return getErrorMessage(error)
  }
}
