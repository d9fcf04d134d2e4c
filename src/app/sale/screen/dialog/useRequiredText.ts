import { useRef } from 'react'
import { type KeyboardField, showFastMessage } from '@/core'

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
