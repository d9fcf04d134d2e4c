import { isEditableElement } from '../kit/isEditableElement'

/** What the browser does by itself with mouse and wheel: menus, zoom, leaving the page. None of it belongs to a checkout. */
export function silenceBrowser() {
  const cancelIf = <Name extends keyof WindowEventMap>(
    name: Name,
    isUnwanted: (event: WindowEventMap[Name]) => boolean,
  ) => window.addEventListener(name, event => isUnwanted(event) && event.preventDefault(), { passive: false })

  cancelIf('contextmenu', event => !isEditableElement(event.target))
  cancelIf('wheel', event => event.ctrlKey)
  // The side buttons go back and forward; a dropped file would open in place of the terminal.
  cancelIf('mouseup', event => event.button > 2)
  cancelIf('dragover', () => true)
  cancelIf('drop', () => true)
}
