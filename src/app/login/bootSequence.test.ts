// @vitest-environment jsdom
import { WIPE_FAILURE_KEY } from '@shell/channels'
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { createAppStore } from '@/core/store'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { isRolledBack, runUpdateCommands } from './bootSequence'
import { tellWipeFailure } from './tellWipeFailure'

// The marker starts at 20260005, so the command with that very key must be left out.
test('each data change is applied once and in order; a failed one waits for the next start', async () => {
  const { dispatch, getState } = createAppStore()
  await dispatch(saveSettings({ system: { lastUpdateCommand: 20260005 } }))
  const applied: number[] = []
  // Builds a command that does nothing but note its key, which makes the order of the runs
  // visible.
  const apply = (key: number) => async () => {
    applied.push(key)
  }
  const commands = {
    // Fails between two good commands, with markup in its message to show that the dialog escapes
    // it.
    20260008: () => Promise.reject(new Error('<i>disco</i> cheio')),
    20260011: apply(20260011),
    20260007: apply(20260007),
    20260006: apply(20260006),
    20260005: apply(20260005),
  }
  await expect(dispatch(runUpdateCommands(commands))).rejects.toThrow('disco')
  // 20260011 is absent because the run stops at the failure instead of skipping over it.
  expect(applied).toEqual([20260006, 20260007])
  // The marker names the last success, so 20260008 is still due.
  expect(getState().HelperSettings.system.lastUpdateCommand).toBe(20260007)
  expect(getState().HelperDialog.dialogs).toMatchObject([
    { title: 'Houve uma falha', text: expect.stringContaining('&lt;i&gt;disco'), buttons: [] },
  ])

  // The second run resumes after 20260007: the first two keys are not noted again.
  await dispatch(runUpdateCommands({ ...commands, 20260008: apply(20260008) }))
  expect(applied).toEqual([20260006, 20260007, 20260008, 20260011])
})

test('only a database that is behind the local storage went back in time', () => {
  // The pair 1000 and 999 is a stop between the two writes, when the database is already ahead.
  expect([isRolledBack(0, 0), isRolledBack(1000, 999), isRolledBack(1000, 1000)]).toEqual([false, false, false])
  expect([isRolledBack(0, 1000), isRolledBack(999, 1000)]).toEqual([true, true])
})

test('a wipe that failed is told until somebody has read it, also when the page is loaded anew', () => {
  storage.setItem(WIPE_FAILURE_KEY, 'EBUSY')
  // Each start gets a new store, so only the local storage can carry the failure over.
  const start = () => {
    const { dispatch, getState } = createAppStore()
    dispatch(tellWipeFailure())
    return getState().HelperDialog.dialogs
  }
  start()
  const [notice] = start()
  expect(notice?.text).toContain('EBUSY')
  // Pressing the button counts as having read it.
  notice?.buttons?.[0]?.onClick?.()
  expect(start()).toEqual([])
})
