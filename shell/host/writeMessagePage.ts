import { BINDING } from './pageBridge'

const STYLE = `
  body { font: 24px sans-serif; max-width: 30em; margin: 20vh auto }
  p { white-space: pre-line }
  button { min-height: 64px; padding: 0 32px; border: 0; background: #0063ce; color: #fff; font: inherit }`

/** The address of a page that stands in the application's place. Its button asks the shell to close the window. */
export function writeMessagePage(title: string, text: string): string {
  const [safeTitle, safeText] = [title, text].map(part => part.replace(/[&<]/g, sign => `&#${sign.charCodeAt(0)};`))
  const html = `<title>${safeTitle}</title><meta charset="utf-8"><style>${STYLE}</style>
<body oncontextmenu="return false" onkeydown="return event.key === 'Enter' || event.altKey">
<h1>${safeTitle}</h1><p>${safeText}</p>
<button autofocus onclick="${BINDING}('{}')">Fechar o programa</button>`
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`
}
