import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'

export interface EmailImage {
  /** The body shows the image as "cid:<cid>". */
  cid: string
  name: string
  /** PNG in Base64. */
  content: string
}

export interface Email {
  recipient?: string | null
  subject?: string | null
  /** HTML. */
  body?: string | null
  images?: readonly EmailImage[]
}

const TIMEOUT_MS = 30_000

/**
 * Has the Portal send an e-mail. A failure goes to the caller, who tells the operator. It is asked once: a request whose
 * answer was lost may have sent the mail.
 */
export async function sendEmail({ recipient = null, subject = null, body = null, images }: Email): Promise<void> {
  const fields = { recipient, subject, body, ...(images && { images }) }
  requireAnswer(await server.post('/send-email', fields, { timeout: TIMEOUT_MS }))
}
