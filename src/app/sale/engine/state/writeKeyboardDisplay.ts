/** Writes on the display built into the keyboard, where there is one. */
export function writeKeyboardDisplay(_text: string): void {
  throw new Error('writeKeyboardDisplay is not filled in yet')
}
