import DOMPurify from 'dompurify'

/**
 * Markup for an element, cleaned of whatever could act: `<span {...renderMarkup(text)} />`.
 * Every place that draws markup goes through here. Values from outside are still escaped by who writes the text.
 */
export function renderMarkup(text: string) {
  return { dangerouslySetInnerHTML: { __html: DOMPurify.sanitize(text) } }
}
