import type { KeyAction } from '@/type/keyActions'

/** What a button or a dialog asks for: the same as the key bound to the action. */
export interface KeyActionRequest {
  keyAction: KeyAction
  /** The bar's way out of a status that offers nothing. */
  isEmptyActionsEscape?: boolean
  /** The bar's way out of an overlay that does not belong to the status. */
  isStuckOverlayEscape?: boolean
}
