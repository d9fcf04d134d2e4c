/** The text of a label without its marks, for searches and titles. */
export function plainText(markup: string): string {
  const parsed = new DOMParser().parseFromString(markup.replace(/<br\s*\/?>/gi, ' '), 'text/html')
  return (parsed.body.textContent ?? '').replace(/\s+/g, ' ').trim()
}
