import { INCOMPLETE_ANSWER } from './requireAnswer'

/** A page of products inflates to megabytes; in one piece that would keep the window from its keys for several frames. */
const PIECE_BYTES = 4096

/** Reads the records of a transfer: JSON text, compressed with deflate and written in Base64. */
export async function decodeSyncPayload<Records = unknown>(payload: string): Promise<Records> {
  try {
    const inflated = streamInPieces(atob(payload)).pipeThrough(new DecompressionStream('deflate'))
    return await new Response(inflated).json()
  } catch (error) {
    throw new Error(INCOMPLETE_ANSWER, { cause: error })
  }
}

/** The bytes, given as one character each, with a turn for the window after every piece. */
function streamInPieces(bytes: string): ReadableStream<BufferSource> {
  let start = 0
  return new ReadableStream({
    async pull(controller) {
      if (start > 0) await nextTask()
      if (start >= bytes.length) return controller.close()
      controller.enqueue(Uint8Array.from(bytes.slice(start, start + PIECE_BYTES), byte => byte.charCodeAt(0)))
      start += PIECE_BYTES
    },
  })
}

/** By a message, not a timer: those of a minimized window run once a second. */
function nextTask(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}
