// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { encodeData } from '../../../../standins/portal/payload'
import { synchronizeDocumentCancellation } from './synchronizeDocumentCancellation'

// A payload that can't be read must not pass for "no cancellations": the marker would move on, and
// the cancellations in between would never be fetched.
test('nonsense is no empty list: the cancellations of that time are asked for again', async () => {
  const { portal, dispatch, getState } = await openTestTerminal()
  onTestFinished(() => portal.close())
  const path = '/synchronize/documentcancellation'
  const readMarker = () => getState().HelperSettings.synchronization.documentCancellationSynchronizedAt
  await portal.script({ path, times: 1, body: { data: encodeData({ error: 'x' } as object) } })
  await dispatch(synchronizeDocumentCancellation())
  expect(readMarker()).toBeNull()
  await dispatch(synchronizeDocumentCancellation())
  expect(readMarker()).not.toBeNull()
})
