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

/** Has the Portal send an e-mail. A failure goes to the caller, who tells the operator. */
export async function sendEmail({ recipient = null, subject = null, body = null, images }: Email): Promise<void> {
  requireAnswer(await server.post('/send-email', { recipient, subject, body, ...(images && { images }) }))
}
