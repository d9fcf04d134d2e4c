/**
 * Draws a horizontal rule, styled through the divider class.
 */
export function Divider() {
  return <hr className="divider" />
}
