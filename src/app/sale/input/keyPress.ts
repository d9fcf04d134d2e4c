import type { TypedText } from '@/core/keyboard/keyRoad'
import type { EntrySource } from '@/core/keyboard/scanDetector'
import type { AppState, AppThunk } from '@/core/store'
import type { KeyAction } from '@/type/keyActions'
import type { SceneSaleState } from '@/type/SceneSale'
import type { SaleStatus } from '@/type/sale'

/** What a button or a dialog asks for: the same as the key bound to the action. */
export interface KeyActionRequest {
  keyAction: KeyAction
  /** The bar's way out of a status that offers nothing. */
  isEmptyActionsEscape?: boolean
  /** The bar's way out of an overlay that does not belong to the status. */
  isStuckOverlayEscape?: boolean
}

/** A key or a button that reached the sale. */
export interface KeyInput {
  /** Every action bound to the key, or the one of the button. */
  actions: readonly KeyAction[]
  /** The keypad's digits count as those of the main row; null for a button. */
  keyCode: number | null
  /** What the key types; empty when it types nothing. */
  character: string
  /** The same with its accent, and in the case that Caps Lock gives it: people read a name as it was written. */
  written: string
  /** A key that is held down. */
  isRepeat: boolean
  isEmptyActionsEscape: boolean
  /** The text that the key belongs to; null for a button, and for a key alone. */
  text: TypedText | null
  /** What a scanner typed right before this Enter, where it counts as typed. */
  scannedCode: string | null
  /** Enter right after one or two fast characters: the end of a scan whose beginning is lost. */
  looksLikeTruncatedScan: boolean
  /** Whether the code now confirmed was typed or scanned. */
  classifyEntry: (code: string) => EntrySource
}

/** A press that means nothing but its action: what a button sends. */
export const BUTTON_PRESS: Omit<KeyInput, 'actions'> = {
  keyCode: null,
  character: '',
  written: '',
  isRepeat: false,
  isEmptyActionsEscape: false,
  text: null,
  scannedCode: null,
  looksLikeTruncatedScan: false,
  classifyEntry: () => 'typed',
}

/** A key in the present status, with the sale as it stands. */
export interface KeyPress extends KeyInput {
  state: AppState
  sale: SceneSaleState
  settings: AppState['HelperSettings']
  /** The raw text of the operator's input line. */
  line: string
  /** Where an abandoned question leads. */
  backStatus: SaleStatus | null
  /** Presses the same key once more, in the status that the sale has by then. */
  again: () => AppThunk<Promise<void>>
}

/**
 * One thing that a key does in a status. The first rule whose key and condition match ends the key press, even when
 * there is then nothing to do: which of several actions on one key acts depends on this order.
 */
export interface KeyRule {
  /** Key actions, of which one is enough, or a test of the typed character. */
  key: KeyAction | readonly KeyAction[] | ((press: KeyPress) => boolean)
  when?: (press: KeyPress) => boolean
  /** What is to be dispatched, if anything. */
  act: (press: KeyPress) => AppThunk<unknown> | undefined
}

/** The rules of some statuses, in the order in which they are tried. */
export type StatusKeys = { readonly [Status in SaleStatus]?: readonly KeyRule[] }
