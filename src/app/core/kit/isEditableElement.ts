/** Whether typing goes into the element: a field, a text area, a list or anything editable. */
export function isEditableElement(element: unknown): boolean {
  if (!(element instanceof HTMLElement)) return false
  return element.matches('input, textarea, select') || element.isContentEditable
}

/**
 * Whether the key types something there. A box to tick and a slider have no use for characters but the space. "Dead" is
 * an accent that waits for its letter.
 */
export function isTypedInto(element: unknown, key: string): boolean {
  if ((key.length !== 1 && key !== 'Dead') || !isEditableElement(element)) return false
  return key === ' ' || !(element as HTMLElement).matches('[type=checkbox], [type=radio], [type=range]')
}
