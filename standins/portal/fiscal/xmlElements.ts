/** Without a value there is no element. A list holds elements; anything else is text. */
export function element(name: string, content: unknown, attributes = ''): string {
  const inner = Array.isArray(content) ? content.join('') : escapeXml(content)
  return inner === '' ? '' : `<${name}${attributes}>${inner}</${name}>`
}

/** One element for each field, in their order. */
export function elements(fields: Record<string, unknown>): string[] {
  return Object.entries(fields).map(([name, content]) => element(name, content))
}

function escapeXml(value: unknown): string {
  return String(value ?? '').replace(/[<>&"']/g, character => `&#${character.charCodeAt(0)};`)
}
