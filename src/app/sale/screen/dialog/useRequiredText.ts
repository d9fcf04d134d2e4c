import { useRef } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'

/** The field of a question that only a text answers: an empty one is asked for once more. */
export function useRequiredText(question: string, take: (text: string) => unknown) {
  const field = useRef<KeyboardField>(null)
  const confirm = () => {
    const text = field.current?.value.trim()
    if (text) {
      take(text)
      return
    }
    field.current?.focus()
    showFastMessage(question, 'warning')
  }
  return { field, confirm }
}
