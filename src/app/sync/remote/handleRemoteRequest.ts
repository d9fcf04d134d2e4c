import type { AppThunk } from '@/core/store'
import { receiveFood99Order } from '@/delivery/food99/receiveFood99Order'
import { receiveIFoodOrder } from '@/delivery/ifood/receiveIFoodOrder'
import { isJson, parseJson } from '@/helper/Function/json'
import { readNativeLastCrash, readNativeLogs } from '@/helper/Function/nativeLog'
import { clearPendingSale } from './clearPendingSale'
import { executeSignedCommand } from './executeSignedCommand'
import { printRemotely } from './printRemotely'
import { receivePedizapOrder } from './receivePedizapOrder'
import {
  ExpectedRequestFailure,
  type RequestHandler,
  type RequestResult,
  type TerminalRemoteRequest,
} from './remoteRequest'
import { synchronizeRemotely } from './synchronizeRemotely'
import { updateRemotely } from './updateRemotely'
import { updateSettingsRemotely } from './updateSettingsRemotely'

const HANDLERS: Record<string, RequestHandler> = {
  androidLogs: () => async () => ({ output: { log: await readNativeLogs() } }),
  androidLastCrash: () => async () => ({ output: { lastCrash: await readNativeLastCrash() } }),
  executeJavascript: executeSignedCommand,
  executeSql: () => () => Promise.reject(new Error('Esse terminal não utiliza mais SQL.')),
  printEscPos: printRemotely,
  updateSettings: updateSettingsRemotely,
  ifoodOrder: input => async dispatch => ({ output: await dispatch(receiveIFoodOrder(input)) }),
  food99Order: input => async dispatch => ({ output: await dispatch(receiveFood99Order(input)) }),
  pedizapOrder: receivePedizapOrder,
  clearPendingSale,
  synchronize: synchronizeRemotely,
  appUpdate: updateRemotely,
}

/** Runs one request of the Portal and gives its output, or fails. */
export function handleRemoteRequest(request: TerminalRemoteRequest): AppThunk<Promise<RequestResult>> {
  const { idrequest, requesttype, input } = request
  return async dispatch => {
    if (!Object.hasOwn(HANDLERS, requesttype)) {
      throw new ExpectedRequestFailure(`Tipo de requisição não implementada: ${requesttype}`)
    }
    // Not the parser's own message, which quotes the text.
    if (typeof input === 'string' && input !== '' && !isJson(input)) {
      throw new Error('A entrada da requisição não é um JSON válido.')
    }
    return dispatch(HANDLERS[requesttype](typeof input === 'string' ? parseJson(input) : input, idrequest))
  }
}
