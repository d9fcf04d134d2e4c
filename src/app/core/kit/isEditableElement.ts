/** Whether typing goes into the element: a field, a text area, a list or anything editable. */
export function isEditableElement(element: unknown): boolean {
  if (!(element instanceof HTMLElement)) return false
  return element.matches('input, textarea, select') || element.isContentEditable
}
