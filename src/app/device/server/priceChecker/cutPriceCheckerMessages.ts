export interface CutMessages {
  /** The messages that a following "#" has ended, without their own "#". */
  messages: string[]
  /** The message that may still go on; null while none has begun. */
  open: string | null
}

/** Adds a chunk to the open message. A message runs from one "#" to the next; text outside any is dropped. */
export function cutPriceCheckerMessages(open: string | null, chunk: string): CutMessages {
  const [head = '', ...begun] = chunk.replaceAll('\0', '').split('#')
  const messages = open === null ? begun : [open + head, ...begun]
  return { messages: messages.slice(0, -1), open: messages.at(-1) ?? null }
}
