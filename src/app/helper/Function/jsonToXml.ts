/** A list of these is a tree: each is an element with its children inside. */
interface TreeNode {
  name: string
  children?: readonly TreeNode[] | string | number | null
}

/** The object form: a document or element with its parts in order, or a text. */
interface XmlPart {
  name?: string
  attributes?: Record<string, unknown>
  elements?: readonly XmlPart[]
  text?: unknown
}

/** The compact form: the keys are the elements' names; `_attributes` and `_text` belong to the element around them. */
interface CompactXml {
  [name: string]: unknown
}

/** Writes data as XML: a list of nodes with `name` and `children`, or an object in the full or the compact form. */
export function jsonToXml(data: readonly TreeNode[] | XmlPart | CompactXml, compact = false): string {
  if (isTree(data)) return writeTree(data)
  return compact ? writeCompact(data as CompactXml) : writePart(data)
}

const isTree = (data: unknown): data is readonly TreeNode[] =>
  Array.isArray(data) && typeof data[0] === 'object' && 'name' in data[0] && 'children' in data[0]

export const escapeXml = (value: unknown) =>
  String(value ?? '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')

function writeElement(name: string, attributes: Record<string, unknown> | undefined, content: string): string {
  const pairs = Object.entries(attributes ?? {}).map(([key, value]) => ` ${key}="${escapeXml(value)}"`)
  return content ? `<${name}${pairs.join('')}>${content}</${name}>` : `<${name}${pairs.join('')}/>`
}

const writeTree = (nodes: readonly TreeNode[]): string =>
  nodes
    .map(({ name, children }) =>
      writeElement(name, undefined, Array.isArray(children) ? writeTree(children) : escapeXml(children)),
    )
    .join('')

function writePart({ name, attributes, elements = [], text }: XmlPart): string {
  const content = escapeXml(text) + elements.map(writePart).join('')
  return name ? writeElement(name, attributes, content) : content
}

function writeCompact({ _attributes, _text, ...elements }: CompactXml): string {
  const content = Object.entries(elements).flatMap(([name, values]) =>
    [values].flat().map(value => writeValue(name, value)),
  )
  return escapeXml(_text) + content.join('')
}

function writeValue(name: string, value: unknown): string {
  if (typeof value !== 'object' || value === null) return writeElement(name, undefined, escapeXml(value))
  const element = value as CompactXml
  return writeElement(name, element._attributes as Record<string, unknown> | undefined, writeCompact(element))
}
