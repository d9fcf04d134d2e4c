import { useLayoutEffect, useState } from 'react'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'

/**
 * For a field that writes its own punctuation. The browser sends the cursor of a rewritten text to its end, where the
 * next digit of a correction would land: it goes back behind as many letters and digits as before.
 */
export function useKeptCursor() {
  const [typed, setTyped] = useState<{ field: KeyboardField; characters: number } | null>(null)
  useLayoutEffect(() => {
    if (!typed) return
    const { field, characters } = typed
    let cursor = 0
    while (cursor < field.value.length && countCharacters(field.value.slice(0, cursor)) < characters) cursor += 1
    field.setSelectionRange(cursor, cursor)
  }, [typed])
  return (field: KeyboardField, format: (text: string) => string) => {
    const before = field.value.slice(0, field.selectionStart ?? undefined)
    setTyped({ field, characters: countCharacters(format(before)) })
  }
}

const countCharacters = (text: string) => normalizeAlphanumeric(text).length
