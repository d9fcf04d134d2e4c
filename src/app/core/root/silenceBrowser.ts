import { isEditableElement } from '@/core/kit/isEditableElement'

/** What the browser does by itself with mouse and wheel: menus, zoom, leaving the page. None of it belongs to a checkout. */
export function silenceBrowser() {
  const cancelIf = <Name extends keyof WindowEventMap>(
    name: Name,
    isUnwanted: (event: WindowEventMap[Name]) => boolean,
  ) => window.addEventListener(name, event => isUnwanted(event) && event.preventDefault(), { passive: false })

  cancelIf('contextmenu', event => !isEditableElement(event.target))
  cancelIf('wheel', event => event.ctrlKey)
  // A link or a form in somebody's message would put its page in the place of the terminal.
  cancelIf('click', event => event.target instanceof Element && event.target.closest('[href]') !== null)
  cancelIf('auxclick', () => true)
  cancelIf('submit', () => true)
  // The side buttons go back and forward; a dropped file would open in place of the terminal.
  cancelIf('mouseup', event => event.button > 2)
  cancelIf('dragover', () => true)
  cancelIf('drop', () => true)
}
