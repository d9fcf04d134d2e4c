/*
 * Carries each control over HTTP: a method names its endpoint and packs its arguments into one
 * object, and one helper posts that object and unwraps the result. Nothing is kept between calls
 * except the base address.
 */
import type { PortalCall, PortalControls } from './controls'
import type { Row } from './tables'

/** The controls of a Portal that runs in another process. */
export function connectPortal(url: string): PortalControls {
  // The default turns an absent rule into the body {}, since JSON.stringify(undefined) would give
  // no text at all.
  async function control<Result>(name: string, input: Row = {}): Promise<Result> {
    const response = await fetch(`${url}/control/${name}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(input),
    })
    // Read before the status is checked, because a failure carries its message in the same JSON.
    const answer = await response.json()
    if (!response.ok) throw new Error(answer.message ?? `HTTP ${response.status}`)
    return answer.result
  }

  return {
    reset: (options = {}) => control('reset', options),
    script: rule => control('script', rule),
    calls: path => control<PortalCall[]>('calls', { path }),
    records: (table, rows) => control<Row[]>('records', { table, rows }),
    settings: (patch, iddevice) => control('settings', { patch, iddevice }),
    requests: request => control<string>('requests', request),
    order: (order, changes) => control<string>('orders', { order, changes }),
    orderEvent: (orderId, event) => control('orders/event', { orderId, ...event }),
    clock: offsetSeconds => control('clock', { offset: offsetSeconds }),
  }
}
