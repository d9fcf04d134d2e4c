import type { PortalState } from './PortalState'
import type { Row } from './tables'

/** A request to the device API, its form decoded. */
export type PortalRequest = {
  path: string
  fields: Row
  headers: Record<string, string>
  /** The terminal that asks; empty where the path does not need one. */
  iddevice: string
}

/** An answer that needs more than a body. */
export class Answer {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string> = {},
    /** A partner may answer with a list, or with a page of plain text. */
    readonly body: Row | Row[] | string | null = null,
  ) {}
}

/** An HTTP error; without a message its body is empty. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message = '',
  ) {
    super(message)
  }
}

/** Answers one path; `time` is added to every body. */
export type Handler = (state: PortalState, request: PortalRequest) => Row | Answer

/** By method and path, as "POST /synchronize/document". */
export type Paths = Record<string, Handler>
