/*
 * Gives this computer a fresh random serial number and registers it at the Portal, once the
 * operator has confirmed it in a dialog. The confirm button starts a wrapping thunk that holds the
 * loading veil and tells the outcome, and that thunk awaits the one that does the work. The Portal
 * has to answer before anything local changes, so a failed request leaves the stored identity as
 * it was. After that the settings, the working copy and both local copies of the serial number are
 * changed, and the upload comes last.
 */
import * as v from 'valibot'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { writeLocalFile } from '@/helper/Function/localFiles'
import { reportError } from '@/helper/Function/report/reportError'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { noteUnsentSettingsKeys, uploadSettings } from '@/helper/Function/settings/uploadSettings'
import { escapeHtml } from '@/helper/Function/text'
import { changeSettingsValues, updateSettingsScene } from '@/settings/workingCopy'
import { FilledText, readAnswer } from '@/sync/client/answerShapes'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { server } from '@/sync/client/PortalClient'

const TIMEOUT_MS = 30_000

/** Gives this computer an identity of its own, when the Portal takes it and another one for the same device. */
export function renewDeviceIdentity(): AppThunk {
  // The terminal number shown here is the one stored when the dialog opens. It is escaped because
  // the dialog's text is markup, as the bold tags around it show.
  return (dispatch, getState) => {
    const { terminalNumber } = getState().HelperSettings.general
    dispatch(
      dialogShow({
        title: 'Gerar nova identificação',
        text: [
          'Use apenas quando <b>dois computadores</b> aparecem como o mesmo dispositivo na nuvem (o caixa aberto de um aparece no outro). Faça somente no computador cujo número de caixa difere do que está registrado na nuvem.',
          `Este computador passará a ter identificação própria no <b>caixa ${escapeHtml(terminalNumber)}</b>. Vendas, caixa aberto e configurações são mantidos.`,
          'Não faça com uma venda em andamento e confirme que há internet.',
        ].join('<br><br>'),
        buttons: [
          { text: 'Confirmar', color: 'success', icon: 'check', onClick: () => dispatch(renewAndTell()) },
          { text: 'Cancelar', color: 'danger', icon: 'times', hotkey: 'escape' },
        ],
      }),
    )
  }
}

function renewAndTell(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(setLoading(true, 'Gerando nova identificação...'))
    try {
      const deviceId = await dispatch(takeNewIdentity())
      dispatch(updateSettingsScene({ showAdvancedMode: false }))
      reportError('low', 'terminal-device', `Identificação do dispositivo renovada: novo dispositivo ${deviceId}.`)
      dispatch(
        dialogShow({
          title: 'Nova identificação gerada',
          text: 'Este computador agora tem identificação própria na nuvem. As vendas e o caixa aberto foram mantidos.',
        }),
      )
    } catch (error) {
      console.error('A identificação do dispositivo não foi renovada:', error)
      dispatch(
        dialogShow({ title: 'Não foi possível gerar a identificação', text: escapeHtml(describePortalFailure(error)) }),
      )
    } finally {
      dispatch(setLoading(false))
    }
  }
}

/** Answers the new device's id. */
function takeNewIdentity(): AppThunk<Promise<string>> {
  return async (dispatch, getState) => {
    // One value goes to four places: the request, the saved settings, the browser storage and the
    // local file. A second random value in any of them would give this computer two identities.
    const serialNumber = crypto.randomUUID()
    const fields = { serialnumber: serialNumber, terminalnumber: getState().HelperSettings.general.terminalNumber }
    const answer = await server.post('/device/renew-identity', fields, { timeout: TIMEOUT_MS })
    const { iddevice: deviceId } = readAnswer(v.object({ iddevice: FilledText }), answer)

    // The Portal has no settings of the new device yet: until ours are uploaded, what it sends must not replace them.
    noteUnsentSettingsKeys(Object.keys(getState().HelperSettings))
    // The same patch goes to the saved settings and to the settings dialog's working copy. If the
    // copy kept the old ids, it would no longer agree with what has just been saved.
    const identity = { server: { deviceId, serialNumber } }
    await dispatch(saveSettings(identity))
    dispatch(changeSettingsValues(identity))
    storage.setItem('device-uuid', serialNumber)
    await writeLocalFile('device.uuid', serialNumber)
    await dispatch(uploadSettings())
    return deviceId
  }
}
