import { onTestFinished } from 'vitest'
import { startPageLoad } from '../host/pageLoad'

type Message = { event: string; data: Record<string, unknown> }

/** A load of the page that notes what it hears, and ends with the test. */
export function createTestPage() {
  const heard: Message[] = []
  const { page, end } = startPageLoad(message => heard.push(message as Message))
  onTestFinished(end)
  return {
    page,
    end,
    /** The data of each event of a name, oldest first. */
    heard: (event: string) => heard.filter(message => message.event === event).map(({ data }) => data),
  }
}
