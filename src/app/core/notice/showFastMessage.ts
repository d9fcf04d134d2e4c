import { createElement } from 'react'
import { toast } from 'react-toastify'
import { Text } from '@/core/kit/Text'

export type FastMessageType = 'success' | 'info' | 'warning' | 'danger' | 'error'

/**
 * A short notice at the foot of the screen that leaves by itself. The text is markup. One that is still shown under the
 * same id is replaced.
 */
export function showFastMessage(text: string, type: FastMessageType = 'success', duration = 3000, id?: string) {
  const content = createElement(Text, null, text)
  const options = { className: type, autoClose: duration }
  if (id !== undefined && toast.isActive(id)) {
    toast.update(id, { ...options, render: content })
    return
  }
  // As long as one is leaving, its id is taken, and another message under it would not be shown.
  const isLeaving = id !== undefined && document.getElementById(id) !== null
  toast(content, { ...options, toastId: isLeaving ? undefined : id })
}
