import type { KeyAction } from './keyActions'
import type { ThemeColor } from './namedColors'

/**
 * Where an answer of a dialog or a bar leads. "back" stands left in paper colour, "on" right and in green; red is given
 * by hand, to what destroys.
 */
export type Lead = 'back' | 'on'

export interface Answer {
  hotkey?: string
  keyAction?: KeyAction
  /** Only where no key says it, or where Enter presses what leads back. */
  leads?: Lead
}

const LEADS: { readonly [Action in KeyAction]?: Lead } = {
  CANCEL: 'back',
  BACK_TO_HOME: 'back',
  CONFIRM: 'on',
  FINISH_SALE: 'on',
}

/** Escape leads back and Enter leads on, whatever the button is called. */
export function getLead({ hotkey, keyAction, leads }: Answer): Lead | undefined {
  if (leads) return leads
  const key = hotkey?.toLowerCase()
  if (key === 'escape' || key === 'esc') return 'back'
  return key === 'enter' ? 'on' : keyAction && LEADS[keyAction]
}

export function getAnswerColor(answer: Answer): ThemeColor {
  const lead = getLead(answer)
  if (!lead) return 'primary'
  return lead === 'back' ? 'light' : 'success'
}

/** The way back first and the way on last; the others keep their order between them. */
export function arrangeAnswers<Item extends Answer>(answers: readonly Item[]): Item[] {
  const places = { back: 0, other: 1, on: 2 }
  return answers.toSorted((a, b) => places[getLead(a) ?? 'other'] - places[getLead(b) ?? 'other'])
}
