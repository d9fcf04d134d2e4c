// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import {
  getUnsentSettingsKeys,
  noteUnsentSettingsKeys,
  uploadSettings,
} from '@/helper/Function/settings/uploadSettings'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { synchronizeSettings } from './synchronizeSettings'

/**
 * Opened anew before each test, so settings and recorded Portal calls don't carry over.
 */
let terminal: Awaited<ReturnType<typeof openTestTerminal>>
/** Everything that went to the shell, which writes it to the disk. */
let sentToShell: unknown[]

// The counter starts with fiscal number 135 in series '1', the cashier off and not granted, and
// iFood on: the values that the first test sets against the Portal's.
beforeEach(async () => {
  sentToShell = []
  terminal = await openTestTerminal({
    settings: {
      fiscal: { nextDocumentNumber65: 135, documentSeries65: '1' },
      cashier: { active: false, activePortal: false },
      ifood: { active: true },
    },
  })
  globalThis.shell = {
    start: {} as never,
    // `send` and `request` write to the same list, so a check on it covers both ways to the shell.
    send: (...message) => sentToShell.push(message),
    on: () => () => {},
    request: async (...request) => void sentToShell.push(request),
  }
})
// The shell is a global and would otherwise outlive the test.
afterEach(async () => {
  globalThis.shell = undefined
  await terminal.portal.close()
})

test('the back office and the counter each win where they must', async () => {
  const { portal, dispatch, getState } = terminal
  const settings = () => getState().HelperSettings
  // Every field here contradicts the terminal: a lower number, an empty series, a grant for the
  // cashier and a withdrawal for iFood. The password is there to show that it isn't passed on.
  await portal.settings({
    logo: { extension: 'png', content: 'AAAA' },
    fiscal: { nextDocumentNumber65: 120, documentSeries65: '', certificatePassword: 'segredo-demo-77' },
    cashier: { active: true },
    ifood: { activePortal: false },
  })
  await dispatch(synchronizeSettings())
  // The higher number wins, so 135 stays over 120: going back would use fiscal numbers twice. An
  // empty series doesn't erase the one in use.
  expect(settings().fiscal).toMatchObject({ nextDocumentNumber65: 135, documentSeries65: '1' })
  // A grant that is new, with `activePortal` going from false to true, also switches the feature
  // on.
  expect(settings().cashier).toMatchObject({ active: true, activePortal: true })
  expect(settings().ifood.active).toBe(false)
  expect(JSON.stringify(sentToShell)).toContain('AAAA')
  expect(JSON.stringify([sentToShell, settings()])).not.toContain('segredo-demo-77')
  expect(JSON.parse(storage.getItem('logo') ?? '')).toEqual({ extension: 'png', content: 'AAAA' })

  // Switched off at the counter: the same grant does not switch it on again.
  await terminal.change({ cashier: { active: false } })
  // Now the Portal's number is the higher one, 150 against 135, and is taken.
  await portal.settings({ fiscal: { nextDocumentNumber65: 150 } })
  await dispatch(synchronizeSettings())
  expect(settings().fiscal.nextDocumentNumber65).toBe(150)
  expect(settings().cashier).toMatchObject({ active: false, activePortal: true })

  // Nothing has changed since the second run, so the third call, at index 2, must carry the tag
  // saved with the settings.
  await dispatch(synchronizeSettings())
  const calls = await portal.calls('/settings')
  expect(calls).toHaveLength(3)
  expect(calls[2].headers['if-none-match']).toBe(getLocalSettings().synchronization?.settingsEtag)
})

test('what the back office withdraws is off, and comes back on', async () => {
  const { portal, dispatch, getState, change } = terminal
  await change({ presale: { active: true, keepOnlyPreSaleWorking: true } })
  // The last round matters: a feature that was withdrawn must come on again with a new grant.
  for (const active of [true, false, true]) {
    await portal.settings({ cashier: { active }, waitsale: { active }, presale: { active } })
    await dispatch(synchronizeSettings())
    const { cashier, waitsale } = getState().HelperSettings
    expect([cashier.active, waitsale.active]).toEqual([active, active])
  }
  // The flag set at the start is off at the end, though presale itself was granted again in the
  // last round.
  expect(getState().HelperSettings.presale.keepOnlyPreSaleWorking).toBe(false)
})

test("the Portal's copy of the markers does not pass for what this terminal has downloaded", async () => {
  const { portal, dispatch, getState } = terminal
  // Taken over, this time would make the terminal skip products it has never downloaded.
  // `interval` is an ordinary setting from the same group and does come through.
  await portal.settings({ synchronization: { productSynchronizedAt: '2026-01-05 10:00:00', interval: 60 } })
  await dispatch(synchronizeSettings())
  expect(getState().HelperSettings.synchronization).toMatchObject({ productSynchronizedAt: null, interval: 60 })
})

test('a setting that was changed and sent while older ones were on their way stays', async () => {
  const { portal, dispatch, getState, change } = terminal
  await portal.settings({ general: { paymentChangeLimit: 200 } })
  // The delay opens a gap between request and answer in which the operator's change can fall.
  await portal.script({ path: '/settings', delayMs: 1000 })
  const download = dispatch(synchronizeSettings())
  // The change must come after the request has reached the Portal; otherwise the test wouldn't
  // cover an answer that is already under way.
  await expect.poll(() => portal.calls('/settings')).toHaveLength(1)
  noteUnsentSettingsKeys(['general.paymentChangeLimit'])
  await change({ general: { paymentChangeLimit: 80 } })
  await dispatch(uploadSettings())
  // With the upload done, the list of unsent keys no longer protects the change. Only the keys
  // noted since the download began still tell that 80 is newer than 200.
  expect(getUnsentSettingsKeys()).toEqual([])
  await download
  expect(getState().HelperSettings.general.paymentChangeLimit).toBe(80)
})

// Each row is wrapped in a list of its own for `test.for`: the cases are an empty list, a text and
// a number.
test.for([[[]], ['nenhuma'], [1]])('settings that are %j change nothing', async ([settings]) => {
  const { portal, dispatch, getState } = terminal
  // A normal run first gives the terminal grants that a wrongly accepted answer would take away;
  // `activePortal` below confirms that there was something to lose.
  await dispatch(synchronizeSettings())
  const before = getState().HelperSettings
  await portal.script({ path: '/settings', body: { settings } })
  await dispatch(synchronizeSettings())
  expect(before.cashier.activePortal).toBe(true)
  // `toBe` compares identity: the store must still hold the very same object, not an equal copy.
  expect(getState().HelperSettings).toBe(before)
})
