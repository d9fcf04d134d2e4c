/*
 * Registers this computer at the Portal as a numbered checkout of a store. The form in
 * SceneInitialSetting feeds both steps: the look-up of the stores of a CNPJ, and the registration
 * itself. The registration first asks whether another computer holds the number, lets the user
 * decide, then posts the data and saves the answer merged with restored or default settings. The
 * login opens once that is saved. Failures end in a dialog, except that of the preliminary check,
 * which is logged and passed over.
 */
import * as v from 'valibot'
import { navigateTo } from '@/core/history'
import { startRecord } from '@/core/shell'
import { dialogShow, showAlert } from '@/core/slices/dialogQueue'
import { SceneInitialSetting } from '@/core/slices/SceneInitialSetting'
import type { AppThunk } from '@/core/store'
import { isValidDocumentSeries } from '@/fiscal/rules/saleKey'
import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'
import { parseJson } from '@/helper/Function/json'
import { getOperationalSystem, isAndroid } from '@/helper/Function/platform'
import { getWindowHeight, getWindowWidth } from '@/helper/Function/screen'
import { mergeSettings } from '@/helper/Function/settings/mergeSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { escapeHtml } from '@/helper/Function/text'
import { read, Text } from '@/sync/client/answerShapes'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { type PortalSettings, storeLogo } from '@/sync/download/storeLogo'
import type { SettingsPatch } from '@/type/HelperSettings'
import { getDeviceSerialNumber } from './getDeviceSerialNumber'

const CHECK_LIMIT_MS = 15_000

/**
 * A missing or null list is read as empty and a missing fancyname as '', so the form needs no null
 * checks for them.
 */
const StoreReferences = v.object({
  stores: v.nullish(v.array(v.object({ reference: Text, fancyname: v.nullish(Text, '') })), () => []),
})

interface RegisterCheckAnswer {
  inuse?: boolean
  nickname?: string
  lastsale?: string
}

/**
 * The settings may come as an object, as JSON text or as an array; readPortalSettings sorts these
 * out.
 */
interface RegisterAnswer {
  idcontract: string
  iddevice: string
  cnpj: string
  ie: string
  socialname: string
  fancyname: string
  settings?: PortalSettings | string | unknown[]
}

/** Lists the stores of the CNPJ; a single one is chosen by itself. */
export function loadStoreReferences(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneInitialSetting: form, HelperDialog } = getState()
    const { storeCnpj, storeToken } = form
    // The notice of a failure takes the focus from the field, too: it would start the next failing look-up, for ever.
    if (!storeCnpj || !storeToken || HelperDialog.dialogs.length > 0) return
    dispatch(SceneInitialSetting.updateReducer({ connectingServer: true }))
    try {
      const answer = await server.get('/store/references', { cnpj: storeCnpj, token: storeToken })
      // True: the same question is still on its way, and its answer fills the list.
      if (answer === true) return
      const { stores: storeReferenceList } = read(StoreReferences, requireAnswer(answer).data)
      // Read again after the request, because the user may have chosen another store while it was
      // running.
      const { storeReference: chosen } = getState().SceneInitialSetting
      // An earlier choice survives if the new list still has it. With stores '1' and '2', a chosen
      // '2' stays, while a chosen '9' is cleared and has to be made again.
      const storeReference =
        storeReferenceList.length === 1
          ? storeReferenceList[0].reference
          : storeReferenceList.some(store => store.reference === chosen)
            ? chosen
            : ''
      dispatch(SceneInitialSetting.updateReducer({ storeReferenceList, storeReference }))
    } catch (error) {
      dispatch(
        dialogShow({
          title: 'Houve uma falha',
          text: `Desculpe, houve uma falha ao verificar as lojas vinculadas ao CNPJ.<br/><br/>${escapeHtml(describePortalFailure(error))}`,
        }),
      )
    } finally {
      dispatch(SceneInitialSetting.updateReducer({ connectingServer: false }))
    }
  }
}

/** Makes this computer a checkout of its store: identifiers, store data and, as a rule, settings come back. */
export function registerTerminal(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { storeReferenceList, storeReference, terminalNumber } = getState().SceneInitialSetting
    // A choice is demanded only where there are several stores. With an empty list the
    // registration goes on with the reference as it stands in the form.
    if (storeReferenceList.length > 1 && !storeReference) {
      dispatch(showAlert('Selecione a loja em que este caixa será cadastrado.'))
      return
    }
    // The form never comes back, and without a number the checkout would have no fiscal series.
    if (!terminalNumber) {
      dispatch(showAlert('Informe o número do terminal.'))
      return
    }
    dispatch(SceneInitialSetting.updateReducer({ connectingServer: true }))
    try {
      const serialnumber = await getDeviceSerialNumber()
      // Taken after the wait for the serial number, so both requests and the saved settings use
      // this one snapshot of the form.
      const form = getState().SceneInitialSetting
      const terminal = {
        cnpj: form.storeCnpj,
        token: form.storeToken,
        reference: form.storeReference,
        cashiernumber: form.terminalNumber,
        serialnumber,
      }
      const otherComputer = await findOtherComputer(terminal)
      // Declining leaves through the finally block: nothing has been registered or saved, and the
      // form can be used again with another number.
      if (otherComputer && !(await dispatch(confirmReplacement(String(form.terminalNumber), otherComputer)))) return

      const response = await server.post<RegisterAnswer>('/register', {
        ...terminal,
        nickname: form.terminalNickname,
        devicename: startRecord.deviceModel,
        devicetype: 'unknow',
        devicebrand: startRecord.deviceManufacturer,
        systemname: getOperationalSystem(),
        systemversion: startRecord.systemVersion,
      })
      // True carries no answer to work with, and without both identifiers the server section could
      // not be filled. Throwing here keeps such a checkout from being marked as initialized.
      if (response === true || !response.data.iddevice || !response.data.idcontract)
        throw new Error('Resposta inválida do portal.')
      const answer = response.data

      // Facts of this registration, kept apart from the chosen settings. Restored ones may still
      // carry the identifiers of the computer that was replaced, so these are merged in after
      // them.
      const registration: SettingsPatch = {
        system: { initialized: true },
        general: { terminalNumber: String(form.terminalNumber), terminalNickname: form.terminalNickname },
        server: { contractId: answer.idcontract, deviceId: answer.iddevice, serialNumber: serialnumber },
        store: { cnpj: answer.cnpj, ie: answer.ie, socialName: answer.socialname, fancyName: answer.fancyname },
      }
      // Defaults step in as a whole when the Portal has no usable settings; they don't fill single
      // gaps in restored ones.
      const settings = readPortalSettings(answer.settings) ?? buildDefaultSettings(String(form.terminalNumber))
      await dispatch(saveSettings(mergeSettings(settings, registration)))
      // Reached only after the save has succeeded. If it fails, the alert appears and the user
      // stays on the form.
      navigateTo('/Login')
    } catch (error) {
      dispatch(showAlert(describePortalFailure(error)))
    } finally {
      dispatch(SceneInitialSetting.updateReducer({ connectingServer: false }))
    }
  }
}

/** The computer that already uses this number; a Portal that doesn't answer in time never blocks a registration. */
async function findOtherComputer(terminal: Record<string, unknown>): Promise<RegisterCheckAnswer | null> {
  try {
    // The limit applies to this question alone. On a timeout the catch below answers null, which
    // the caller treats like a free number.
    const answer = await server.post<RegisterCheckAnswer>('/register/check', terminal, { timeout: CHECK_LIMIT_MS })
    // Only an explicit true counts as in use; a missing flag lets the registration go on without a
    // question.
    return answer !== true && answer.data.inuse === true ? answer.data : null
  } catch (error) {
    console.error('Não foi possível conferir se o número do caixa está em uso:', error)
    return null
  }
}

/**
 * Turns the dialog into a promise that registerTerminal can await: true replaces the other
 * computer, false goes back to the form.
 */
function confirmReplacement(
  terminalNumber: string,
  { nickname, lastsale }: RegisterCheckAnswer,
): AppThunk<Promise<boolean>> {
  return dispatch =>
    new Promise(resolve => {
      // Name and last sale are both optional. Each is left out of the sentence when absent, so the
      // text still reads well without them.
      const lastSale = parseCloudDate(lastsale)
      const otherName = nickname ? ` (${escapeHtml(nickname)})` : ''
      const lastSaleText = lastSale
        ? `, que vendeu pela última vez em ${dateLibrary(lastSale).format('DD/MM HH:mm')}`
        : ''
      dispatch(
        dialogShow({
          title: 'Caixa já em uso por outro computador',
          text: [
            `O caixa <b>${escapeHtml(terminalNumber)}</b> já está sendo usado por outro computador${otherName}${lastSaleText}.`,
            'Se os dois continuarem em uso, eles passam a dividir a numeração fiscal e o caixa aberto, e o Quenvar vai acusar "Identificação duplicada". Continue somente se este computador está <b>substituindo</b> o outro.',
            'Se os dois seguem em uso, volte e escolha outro número de caixa.',
          ].join('<br/><br/>'),
          buttons: [
            {
              text: 'Escolher outro número',
              color: 'success',
              icon: 'undo',
              hotkey: 'escape',
              // Escape leads here, to the choice that changes nothing. Replacing has no hotkey and
              // needs a deliberate press.
              onClick: () => resolve(false),
            },
            {
              text: 'Substituir o outro computador',
              color: 'warning',
              icon: 'check',
              onClick: () => resolve(true),
            },
          ],
        }),
      )
    })
}

/**
 * The settings that came with the answer, without its synchronization markers. They tell what an earlier installation
 * had downloaded; this one has nothing yet.
 */
function readPortalSettings(answered: RegisterAnswer['settings']): SettingsPatch | null {
  const settings = typeof answered === 'string' ? parseJson<PortalSettings | unknown[]>(answered) : answered
  // An array holds no named sections, so it counts as no settings, just like text that yields
  // nothing. The null makes the caller use the defaults.
  if (!settings || Array.isArray(settings)) return null
  const { synchronization: _markers, ...rest } = settings as PortalSettings
  return storeLogo(rest)
}

/**
 * Each pair is an exclusive upper limit in pixels and its zoom. The first match is taken, so the
 * limits must stay in ascending order; with 1500 at the top, every smaller window would get 0.95.
 */
const ZOOM_STEPS = [
  [900, 0.65],
  [1000, 0.7],
  [1100, 0.75],
  [1200, 0.8],
  [1300, 0.85],
  [1400, 0.9],
  [1500, 0.95],
] as const

/** What a terminal starts with when its store has no settings for it yet. */
export function buildDefaultSettings(terminalNumber: string): SettingsPatch {
  const android = isAndroid()
  // The longer side makes the zoom independent of orientation: 1366 by 768 and 768 by 1366 both
  // give 0.9. A side of exactly 1400 gives 0.95, and from 1500 on the zoom is 1.
  const longerSide = Math.max(getWindowWidth(), getWindowHeight())
  // The series follows the terminal number, so checkouts with different valid numbers start in
  // different series. Parsing drops leading zeros, as '07' becomes '7'; a number that is no valid
  // series leaves null.
  const series = isValidDocumentSeries(terminalNumber) ? String(Number.parseInt(terminalNumber, 10)) : null
  return {
    general: {
      applicationZoom: ZOOM_STEPS.find(([limit]) => longerSide < limit)?.[1] ?? 1,
      fullScreen: !android,
      activeCameraBarcode: android,
    },
    printer: android
      ? { active: true, connection: 'manufacturer', address: 'm10', columns: 32 }
      : { active: false, connection: 'localport', address: 'com1', columns: 48 },
    fiscal: {
      documentSeries55: series,
      documentSeries65: series,
      nextDocumentNumber55: 1,
      nextDocumentNumber65: 1,
    },
  }
}
