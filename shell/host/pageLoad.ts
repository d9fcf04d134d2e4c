/** One load of the page: what it opened ends with it. */
export type PageLoad = {
  /** Sends an event to this load; nothing happens when it is gone. */
  emit: (event: string, data: unknown) => void
  /** Runs when the page reloads, dies or closes; at once when it already did. The function it answers forgets it. */
  onGone: (close: () => void) => () => void
}

export function startPageLoad(send: (message: unknown) => void) {
  const closers = new Set<() => void>()
  let gone = false
  const post = (message: unknown) => {
    if (!gone) send(message)
  }
  const page: PageLoad = {
    emit: (event, data) => post({ event, data }),
    onGone: close => {
      if (gone) close()
      else closers.add(close)
      return () => closers.delete(close)
    },
  }
  const end = () => {
    gone = true
    for (const close of closers) close()
    closers.clear()
  }
  return { page, post, end }
}
