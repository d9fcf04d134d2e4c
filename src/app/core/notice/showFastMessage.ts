import { createElement } from 'react'
import { type Id, toast } from 'react-toastify'
import { Text } from '@/core/kit/Text'

export type FastMessageType = 'success' | 'info' | 'warning' | 'danger' | 'error'

/** The newest notice of each id. Every one has a name of its own: one that is leaving takes no other along. */
const newest = new Map<string, Id>()

/**
 * A short notice at the foot of the screen that leaves by itself. The text is markup. One that is still shown under the
 * same id is replaced.
 */
export function showFastMessage(text: string, type: FastMessageType = 'success', duration = 3000, id?: string) {
  const content = createElement(Text, null, text)
  const options = { className: type, autoClose: duration }
  const shown = id && newest.get(id)
  if (shown && toast.isActive(shown)) {
    // Without its usual delay, in which the notice could begin to leave.
    toast.update(shown, { ...options, render: content, delay: undefined })
    return
  }
  const notice = toast(content, options)
  if (id) newest.set(id, notice)
}
