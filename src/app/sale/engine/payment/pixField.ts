/** One data object of the Pix code: identifier, length, value. */
export function pixField(_identifier: string, _value: string): string {
  throw new Error('pixField is not filled in yet')
}
