/** What both counters show can be read and touched on every screen, at every zoom and in every shop's colours. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { lookAtEachScreen } from './operator/lookAtEachScreen'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106'

let terminal: Terminal
const expectClear = async () => expect(await lookAtEachScreen(terminal)).toEqual([])

beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    saleModel: 'SALEMODEL_TRADITIONAL',
    settings: { general: { removeAppAnimations: true } },
  })
}, 120_000)
afterAll(() => terminal?.close())

test('the free keyboard counter', expectClear)

test('a sale at the keyboard counter', async () => {
  await terminal.scan(CAN)
  await terminal.reachLines(1)
  await expectClear()
})
