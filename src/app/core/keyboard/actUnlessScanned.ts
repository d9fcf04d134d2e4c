import { isEditableElement } from '@/core/kit/isEditableElement'
import type { KeyNote } from './keyRoad'
import { SCAN_INTER_KEY_MS } from './scanDetector'

/**
 * Acts on a key that somebody pressed. Whoever scans a product while a dialog is open has answered nothing: a character
 * waits whether another one follows at once, and the Enter behind a code is no answer either.
 */
export function actUnlessScanned(
  { key }: KeyboardEvent,
  { sinceCharacter, isFollowed }: KeyNote,
  act: () => unknown,
): void {
  const isCharacter = key.length === 1
  const isScannable = (isCharacter || key === 'Enter') && !isEditableElement(document.activeElement)
  if (isScannable && sinceCharacter < SCAN_INTER_KEY_MS) return
  if (isScannable && isCharacter) window.setTimeout(() => isFollowed() || act(), SCAN_INTER_KEY_MS)
  else act()
}
