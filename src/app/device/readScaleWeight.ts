/** The weight on the scale in kilograms, or null when the reading was cancelled. */
export async function readScaleWeight(
  _port: string,
  _baudRate: number,
  _decimals = 0,
  _timeoutMs = 30_000,
  _protocol = 'continuous',
  _acceptZero = false,
): Promise<number | null> {
  throw new Error('A leitura da balança ainda não está disponível neste caixa.')
}

/** Ends a running reading, which then answers null. */
export function cancelScaleReading(): void {}
