/** Digits typed one after the other, until the operator pauses. */
export interface TypedDigits {
  text: string
  /** When the last one came, in milliseconds. */
  at: number
}

const PAUSE_MS = 1200

/** Adds a digit to the line number being typed; one that no line has begins anew with this digit. */
export function typeLineNumber({ text, at }: TypedDigits, digit: string, now: number, lineCount: number): TypedDigits {
  const number = now - at > PAUSE_MS ? digit : text + digit
  return { text: Number(number) > lineCount ? digit : number, at: now }
}
