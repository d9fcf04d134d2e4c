/** What is read of a markup, for places that draw no marks. */
export function plainText(markup: string): string {
  // Most texts hold none, and the prompt band comes here with every typed digit.
  if (!/[<&]/.test(markup)) return markup
  const parsed = new DOMParser().parseFromString(markup.replace(/<br\s*\/?>/gi, ' '), 'text/html')
  return (parsed.body.textContent ?? '').replace(/\s+/g, ' ').trim()
}
