import { escapeHtml } from '@/helper/Function/text'

/**
 * Printouts as markup. They hold names and notes from outside, so only the line that the printout itself made for the
 * image of a QR code passes as it is.
 */

const SCREEN_IMAGE = /^<img style="width: \d{1,3}%" alt="QR Code" src="data:image\/png;base64,[A-Za-z0-9+/=]+"><br>$/
/** The line of a printout by e-mail that draws the QR code attached to the message. */
export const EMAIL_IMAGE_LINE = '<img src="cid:qrcode" width="150">'

/** The line of a printout on screen that draws a QR code. */
export function buildScreenImageLine(image: string, widthPercent: number): string {
  return `<img style="width: ${widthPercent}%" alt="QR Code" src="${image}"><br>\n`
}

const renderLines = (content: string, renderLine: (line: string) => string) =>
  content.split('\n').map(renderLine).join('<br/>')

const renderText = (line: string) => escapeHtml(line).replaceAll('  ', '&nbsp;&nbsp;')

export function renderScreenPrint(content: string, columns: number): string {
  return renderLines(content, line => (SCREEN_IMAGE.test(line) ? line : renderText(line.slice(0, columns))))
}

export function renderEmailPrint(content: string): string {
  return renderLines(content, line => (line === EMAIL_IMAGE_LINE ? line : renderText(line)))
}
