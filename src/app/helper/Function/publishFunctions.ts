import { getQrCodeFromXml } from '@/device'
import { focusApp } from './appWindow'
import { jsonToXml } from './jsonToXml'
import { consultCnpjWebService } from './lookup/consultCnpjWebService'
import { playSound } from './playSound'

/** Makes the functions that support uses from the diagnostic console global. */
export function publishFunctions(): void {
  Object.assign(globalThis, { consultCnpjWebService, focusApp, getQrCodeFromXml, jsonToXml, playSound })
}
