import DOMPurify from 'dompurify'

/**
 * Markup for an element, cleaned of whatever could act: `<span {...renderMarkup(text)} />`.
 * Every place that draws markup goes through here. Values from outside are still escaped by who writes the text.
 */
export function renderMarkup(text: string) {
  // Most labels have no mark at all, and there are many of them on a screen.
  if (!/[<&]/.test(text)) return { children: text }
  return { dangerouslySetInnerHTML: { __html: DOMPurify.sanitize(text) } }
}
