/** How far a key moves a text, in heights of what is seen of it. */
const SCROLL_KEYS: Record<string, number> = {
  ArrowDown: 0.2,
  ArrowUp: -0.2,
  PageDown: 0.9,
  PageUp: -0.9,
  End: 1000,
  Home: -1000,
}

/** Moves a text that is longer than its frame, which never has the focus. Answers whether it could. */
export function scrollByKey(frame: Element | null | undefined, key: string): boolean {
  const step = SCROLL_KEYS[key]
  if (!step || !frame || frame.scrollHeight <= frame.clientHeight) return false
  frame.scrollTop += step * frame.clientHeight
  return true
}
