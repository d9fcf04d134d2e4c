import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { hideSecrets } from '@/helper/Function/settings/hideSecrets'
import type { RequestOutput } from './remoteRequest'

export interface RequestAnswer {
  idrequest: string
  status: 'completed' | 'failed'
  output: RequestOutput
}

/** In the storage, so that they outlive a restart: an update ends with one. */
const LAST_ANSWERS_KEY = 'lastRemoteRequestAnswer'
/** The Portal may hand out other requests before it offers one again whose answer was lost. */
const KEPT_ANSWERS = 10
/** A diagnostic command may answer megabytes, which each start would read: those stay only until the next answer. */
const LONGEST_KEPT = 10_000

/** Newest first. */
const readAnswers = () => parseJson<RequestAnswer[]>(storage.getItem(LAST_ANSWERS_KEY), [])

export function findAnswer(idrequest: string): RequestAnswer | undefined {
  return readAnswers().find(answer => answer.idrequest === idrequest)
}

export function keepAnswer(requesttype: string, answer: RequestAnswer): void {
  // Its output holds every secret of the settings, and saving the same patch again does no harm.
  if (requesttype === 'updateSettings' && answer.status === 'completed') return
  const output = typeof answer.output === 'string' ? hideSecrets(answer.output) : answer.output
  const older = readAnswers().filter(known => JSON.stringify(known).length <= LONGEST_KEPT)
  const answers = [{ ...answer, output }, ...older].slice(0, KEPT_ANSWERS)
  storage.setItem(LAST_ANSWERS_KEY, JSON.stringify(answers))
}
