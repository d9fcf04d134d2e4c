/*
 * Feeds `watchServices` a scripted series of process lists and checks which changes of id count as
 * deaths.
 */
import { expect, test } from 'vitest'
import type { DevTools } from './devTools'
import { watchServices } from './watchServices'

test('a service that comes back as another process has died; new and idle ones have not', async () => {
  const looks = [
    [{ type: 'GPU', id: 10 }],
    [
      { type: 'GPU', id: 10 },
      { type: 'network.mojom.NetworkService', id: 20 },
      { type: 'audio.mojom.AudioService', id: 25 },
      { type: 'renderer', id: 30 },
    ],
    [{ type: 'renderer', id: 31 }],
    [
      { type: 'GPU', id: 11 },
      { type: 'network.mojom.NetworkService', id: 20 },
      { type: 'audio.mojom.AudioService', id: 26 },
    ],
  ]
  // Each look consumes one list, and the loop ends once none is left.
  const send = async () => ({ processInfo: looks.shift() })
  const deaths: string[] = []
  await watchServices(
    { send } as unknown as DevTools,
    () => looks.length > 0,
    type => deaths.push(type),
    1,
  )
  // GPU is missing from the third look, yet its remembered id 10 still differs from 11. Audio also
  // changes, but is not a lasting service.
  expect(deaths).toEqual(['GPU'])
})
