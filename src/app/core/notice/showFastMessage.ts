import { createElement } from 'react'
import { toast } from 'react-toastify'
import { Text } from '@/core/kit/Text'

export type FastMessageType = 'success' | 'info' | 'warning' | 'danger' | 'error'

/** A short notice at the foot of the screen that leaves by itself. The text is markup. One with an id stands there once. */
export function showFastMessage(text: string, type: FastMessageType = 'success', duration = 3000, toastId?: string) {
  toast(createElement(Text, null, text), { className: type, autoClose: duration, toastId })
}
