/** One data object of the Pix code: its identifier, the number of its characters in two digits, its value. */
export function pixField(identifier: string, value: string): string {
  return `${identifier}${String([...value].length).padStart(2, '0')}${value}`
}
