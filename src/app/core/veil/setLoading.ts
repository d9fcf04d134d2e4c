import { HelperLoading } from '@/core/slices/HelperLoading'
import type { AppThunk } from '@/core/store'

type KeyFilter = (event: KeyboardEvent) => boolean

/** Who holds the veil and who looks at the keys before it; both for the whole application. */
const veil: { ownerKey: string | null; keyFilter: KeyFilter | null } = { ownerKey: null, keyFilter: null }

const DEFAULT_TEXT = 'Por favor, aguarde...'

/**
 * Shows or hides the veil that holds back every key while the terminal works.
 * A long operation gives a key of its own: until it hides the veil with that key, nobody else changes it.
 * The text "__hide" dims the screen without a word.
 */
export function setLoading(
  show: boolean,
  text: string | null = DEFAULT_TEXT,
  icon = true,
  ownerKey: string | null = null,
): AppThunk {
  return dispatch => {
    if (veil.ownerKey !== null && veil.ownerKey !== ownerKey) return
    veil.ownerKey = show ? ownerKey : null
    dispatch(HelperLoading.updateReducer({ show, text: text || DEFAULT_TEXT, icon }))
  }
}

/** Sees every key before the veil does; a key for which it answers true goes no further. Null removes it. */
export function setLoadingKeyFilter(filter: KeyFilter | null) {
  veil.keyFilter = filter
}

export function isTakenByLoadingKeyFilter(event: KeyboardEvent): boolean {
  return veil.keyFilter?.(event) ?? false
}
