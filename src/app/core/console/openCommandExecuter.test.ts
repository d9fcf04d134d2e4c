// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { updateAskPermissionReducer } from '@/core/permission/askPermission'
import { validateAskPermission } from '@/core/permission/validateAskPermission'
import { userStep } from '@/sync/download/synchronizeUser'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { runStep } from '@/sync/runStep'
import { openCommandExecuter } from './openCommandExecuter'

test('the console opens for an administrator, not for an operator', async () => {
  const { portal, dispatch, getState } = await openTestTerminal()
  onTestFinished(portal.close)
  // The users have to be on the terminal before a login can be checked.
  await dispatch(runStep(userStep(), true))
  // Fills in the permission dialog as a person would, confirms it, and reads whether the console
  // is showing.
  const opensFor = async (login: string, password: string) => {
    dispatch(updateAskPermissionReducer({ login, password }))
    await dispatch(validateAskPermission())
    return getState().HelperCommandExecuter.show
  }
  // Dispatched once: the refused operator leaves the request standing, and the administrator then
  // answers the same one.
  dispatch(openCommandExecuter())
  expect(await opensFor('ana', '1234')).toBe(false)
  expect(await opensFor('marta', '8888')).toBe(true)
})
