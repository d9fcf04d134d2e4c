import type { MouseEvent } from 'react'

/**
 * For the mouse-down of a control: keeps the focus in its field while the on-screen keyboard is up, and answers whether
 * it did. The keyboard closes when its field loses the focus, and the control would move away from under the finger.
 */
export function keepKeyboardOnScreen(event: MouseEvent): boolean {
  const isOnScreen = document.documentElement.classList.contains('with-keyboard')
  if (isOnScreen) event.preventDefault()
  return isOnScreen
}
