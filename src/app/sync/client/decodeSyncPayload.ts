import { INCOMPLETE_ANSWER } from './requireAnswer'

/** Reads the records of a transfer: JSON text, compressed with deflate and written in Base64. */
export async function decodeSyncPayload<Records = unknown>(payload: string): Promise<Records> {
  try {
    const text = atob(payload)
    const bytes = new Uint8Array(text.length)
    for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index)
    const inflated = new Response(bytes).body?.pipeThrough(new DecompressionStream('deflate'))
    return await new Response(inflated).json()
  } catch (error) {
    throw new Error(INCOMPLETE_ANSWER, { cause: error })
  }
}
