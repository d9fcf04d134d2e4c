import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { hideSecrets } from '@/helper/Function/settings/hideSecrets'
import type { RequestOutput } from './remoteRequest'

export interface RequestAnswer {
  idrequest: string
  status: 'completed' | 'failed'
  output: RequestOutput
}

/** In the storage, so that it outlives a restart: an update ends with one. */
const LAST_ANSWER_KEY = 'lastRemoteRequestAnswer'

export function findLastAnswer(idrequest: string): RequestAnswer | null {
  const answer = parseJson<RequestAnswer>(storage.getItem(LAST_ANSWER_KEY))
  return answer?.idrequest === idrequest ? answer : null
}

export function keepLastAnswer(requesttype: string, answer: RequestAnswer): void {
  // Its output holds every secret of the settings, and saving the same patch again does no harm.
  if (requesttype === 'updateSettings' && answer.status === 'completed') return
  const output = typeof answer.output === 'string' ? hideSecrets(answer.output) : answer.output
  storage.setItem(LAST_ANSWER_KEY, JSON.stringify({ ...answer, output }))
}
