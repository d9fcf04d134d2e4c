import type { StartRecord } from '../channels'

/** The browser's own name for the way back to the shell; the page never sees it. */
export const BINDING = '__shell'
export const ANSWER = '__answer'

/**
 * Runs in the page before its own scripts and leaves `window.shell` there. It is text because it lives in the page: the
 * shell's code is never sent there.
 */
export function writeBridgeScript(start: StartRecord): string {
  // A "<" in a stored text could otherwise end the script element.
  const record = JSON.stringify(start).replaceAll('<', '\\u003c')
  return `{
  const binding = window.${BINDING}, asked = new Map(), heard = new Map()
  let last = 0
  delete window.${BINDING}
  // The browser hands plain ASCII over several times faster than a text with a single accent in it.
  const toEscape = sign => '\\\\u' + sign.charCodeAt(0).toString(16).padStart(4, '0')
  const post = message => binding(JSON.stringify(message).replace(/[\\u0080-\\uffff]/g, toEscape))
  Object.defineProperty(window, '${ANSWER}', { value: message => {
    if (message.event) {
      for (const listener of [...(heard.get(message.event) ?? [])]) listener(message.data)
      return
    }
    const request = asked.get(message.id)
    asked.delete(message.id)
    if (message.error) request?.reject(message.error)
    else request?.resolve(message.data)
  } })
  window.shell = {
    start: ${record},
    request: (name, data) => new Promise((resolve, reject) => {
      asked.set(++last, { resolve, reject })
      post({ id: last, name, data })
    }),
    send: (name, data) => post({ name, data }),
    on: (event, listener) => {
      if (!heard.has(event)) heard.set(event, new Set())
      heard.get(event).add(listener)
      return () => heard.get(event).delete(listener)
    },
  }
}`
}
