/** What Ctrl does inside a text; everything else with Ctrl belongs to the browser and has no place at a counter. */
const EDITING_KEYS = new Set([
  'a',
  'c',
  'v',
  'x',
  'y',
  'z',
  'insert',
  'delete',
  'backspace',
  'home',
  'end',
  'arrowleft',
  'arrowright',
  'arrowup',
  'arrowdown',
  'control',
  'shift',
  'alt',
  'meta',
  'altgraph',
])

/** Whether the browser would open, search, reload or print something at this key. */
export function isBrowserKey(event: KeyboardEvent): boolean {
  const key = event.key.toLowerCase()
  if (/^f\d{1,2}$/.test(key)) return true
  // AltGr arrives as Ctrl with Alt and types a character.
  if (event.ctrlKey && event.altKey) return false
  if (event.altKey) return ['arrowleft', 'arrowright', 'home', 'd', 'e', 'f'].includes(key)
  if (!event.ctrlKey && !event.metaKey)
    return ['browserback', 'browserforward', 'browserhome', 'browsersearch', 'browserrefresh'].includes(key)
  return event.shiftKey ? !EDITING_KEYS.has(key) || key === 'delete' : !EDITING_KEYS.has(key)
}
