/** What Ctrl does inside a text; everything else with Ctrl belongs to the browser and has no place at a counter. */
const EDITING_KEYS =
  'a c v x y z insert delete backspace home end arrowleft arrowright arrowup arrowdown control shift alt meta altgraph'
const BROWSER_KEYS = 'browserback browserforward browserhome browsersearch browserrefresh'
const isOneOf = (keys: string, key: string) => keys.split(' ').includes(key)

/** Whether the browser would open, search, reload or print something at this key. */
export function isBrowserKey(event: KeyboardEvent): boolean {
  const key = event.key.toLowerCase()
  if (/^f\d{1,2}$/.test(key)) return true
  // AltGr arrives as Ctrl with Alt and types a character.
  if (event.ctrlKey && event.altKey) return false
  if (event.altKey) return isOneOf('arrowleft arrowright home d e f', key)
  if (!event.ctrlKey && !event.metaKey) return isOneOf(BROWSER_KEYS, key)
  // With Shift, Delete clears the browser's data and C opens the developer tools.
  return !isOneOf(EDITING_KEYS, key) || (event.shiftKey && isOneOf('delete c', key))
}
