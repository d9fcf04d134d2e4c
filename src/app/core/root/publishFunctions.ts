/*
 * Puts a handful of helpers on the global object, where they can be called by name without an
 * import.
 */
import { COMMAND_RUNNER } from '@shell/channels'
import { describeCommandResult } from '@/core/console/describeCommandResult'
import { getQrCodeFromXml } from '@/device/printout/getQrCodeFromXml'
import { focusApp } from '@/helper/Function/appWindow'
import { jsonToXml } from '@/helper/Function/jsonToXml'
import { consultCnpjWebService } from '@/helper/Function/lookup/consultCnpjWebService'
import { playSound } from '@/helper/Function/playSound'

/** Makes the functions that support uses from the diagnostic console global. */
export function publishFunctions(): void {
  // The shorthand keys become the global names, so renaming an import here changes what has to be
  // typed in the console.
  Object.assign(globalThis, { consultCnpjWebService, focusApp, getQrCodeFromXml, jsonToXml, playSound })
  Object.assign(globalThis, { [COMMAND_RUNNER]: describeCommandResult })
}
