import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { isRecord } from '@/helper/Function/json'

/** Work that the Portal left for this terminal. */
export interface TerminalRemoteRequest {
  idrequest: string
  requesttype: string
  /** A record, or the JSON text of one. */
  input: unknown
}

export type RequestOutput = string | object

export interface RequestResult {
  output: RequestOutput
  /** Runs once the Portal was answered: what ends the program must not come before the answer. */
  afterAnswer?: () => unknown
}

export type RequestHandler = (input: unknown, idrequest: string) => AppThunk<Promise<RequestResult>>

/** A failure that is no fault of the program, such as a printer without paper: it is reported as "low". */
export class ExpectedRequestFailure extends Error {}

export const RecordField = v.custom<Record<string, unknown>>(isRecord)

/** The input in the shape that its handler needs. The failure names the field, never its value: it may be a secret. */
export function readInput<Schema extends v.GenericSchema>(schema: Schema, input: unknown): v.InferOutput<Schema> {
  // An empty record may arrive as nothing, or as an empty list.
  const isEmpty = input === null || input === undefined || (Array.isArray(input) && input.length === 0)
  const result = v.safeParse(schema, isEmpty ? {} : input)
  if (result.success) return result.output
  throw invalidInput(v.getDotPath(result.issues[0]))
}

export function invalidInput(field: string | null): Error {
  return new Error(field ? `Entrada inválida na requisição: campo "${field}".` : 'Entrada inválida na requisição.')
}

/** The output of a request that gives way to the customer at the counter. */
export const SALE_IN_PROGRESS = { ok: false, reason: 'venda-em-andamento' } as const
