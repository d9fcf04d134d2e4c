import * as v from 'valibot'
import { requestShell, sendToShell } from '@/core/shell'
import type { AppThunk } from '@/core/store'
import { openAndroidInstaller } from '@/core/update/androidInstaller'
import { getErrorMessage } from '@/helper/Function/errors'
import { isAndroid, isDesktopShell } from '@/helper/Function/platform'
import { reportError } from '@/helper/Function/report/reportError'
import { checkWindowsUpdate } from '@/login/update/checkWindowsUpdate'
import { downloadAndroidUpdate } from '@/login/update/downloadAndroidUpdate'
import { type RequestResult, readInput, SALE_IN_PROGRESS } from './remoteRequest'

const UpdateInput = v.object({ mode: v.nullish(v.string()) })

/** Downloads a new version, or installs the one that was downloaded. */
export function updateRemotely(input: unknown): AppThunk<Promise<RequestResult>> {
  return async dispatch => {
    const { mode } = readInput(UpdateInput, input)
    if (isAndroid() || !isDesktopShell()) return updateAndroid()
    return mode === 'install' ? dispatch(installOnDesktop()) : { output: await checkWindowsUpdate() }
  }
}

function installOnDesktop(): AppThunk<Promise<RequestResult>> {
  return async (_dispatch, getState) => {
    if (getState().SceneSale.saleInitialized) return { output: SALE_IN_PROGRESS }
    if (!(await requestShell('is_update_ready'))) return { output: { ok: false, reason: 'nada-baixado' } }
    return {
      output: { ok: true, status: 'reiniciando' },
      afterAnswer: () => sendToShell('restart_and_install'),
    }
  }
}

async function updateAndroid(): Promise<RequestResult> {
  const result = await downloadAndroidUpdate()
  if (!('installerUri' in result)) return { output: result }
  const { installerUri, ...output } = result
  return {
    output,
    afterAnswer: () =>
      openAndroidInstaller(installerUri).catch(error =>
        reportError(
          'high',
          'terminal-request',
          `Instalador pronto, mas não foi possível abrir a tela de instalação: ${getErrorMessage(error)}`,
        ),
      ),
  }
}
