/** Tells the operator why a transfer failed, without flooding the screen and never on the sale scene. */
export function handleSynchronizeError(_error: unknown): void {
  throw new Error('handleSynchronizeError: not built yet')
}
