import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isValidDocumentNumber, isValidDocumentSeries } from '@/fiscal/rules/saleKey'
import { dbBackupSyncConfig } from '@/helper/Database/backup/shellConfig'
import { diffSettings, listSettingsKeys } from '@/helper/Function/settings/diffSettings'
import { mergeSettings } from '@/helper/Function/settings/mergeSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { noteUnsentSettingsKeys, uploadSettings } from '@/helper/Function/settings/uploadSettings'
import { settingsStep } from '@/sync/download/synchronizeSettings'
import { runStep } from '@/sync/runStep'
import type { StoredSettings } from '@/type/HelperSettings'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { isCounter } from '@/type/saleModels'
import { endPreviews } from './previews'

/**
 * Saves what the operator changed, and only that: what the back office, a marketplace or a sale changed while the scene
 * was open stays as it is now.
 */
export function saveSettingsScene(): AppThunk {
  return (dispatch, getState) => {
    const { values, initialValues } = getState().SceneSettings
    const refusal = findFiscalRefusal(values)
    if (refusal) return showFastMessage(refusal, 'danger')

    const before = initialValues ?? getState().HelperSettings
    const changes = diffSettings(withoutStrayModes(values, before), before)
    noteUnsentSettingsKeys(listSettingsKeys(changes))
    // The store has the new settings at once; nothing below waits for the disk or the Portal.
    void dispatch(saveSettings(changes))
    void dispatch(sendSettings())
    void dbBackupSyncConfig(getState().HelperSettings)
    dispatch(leaveSettingsScene())
  }
}

/**
 * What is sent replaces the Portal's copy: what the back office changed since the last synchronization is fetched first.
 * The same step then sends what was changed here.
 */
function sendSettings(): AppThunk<Promise<void>> {
  return async dispatch => {
    // The Portal may have no settings of this terminal yet, and answers with a failure until it gets them.
    if ((await dispatch(runStep(settingsStep(), false))) === 'failed') await dispatch(uploadSettings())
  }
}

export function leaveSettingsScene(): AppThunk {
  return dispatch => {
    dispatch(endPreviews())
    navigateTo('/Home')
  }
}

function findFiscalRefusal({ fiscal }: StoredSettings): string | null {
  const series = [fiscal?.documentSeries55, fiscal?.documentSeries65].filter(value => (value ?? '') !== '')
  if (!series.every(isValidDocumentSeries)) return 'A série fiscal deve ser um número entre 0 e 999.'
  if (!fiscal?.transmitSalesInContingency) return null
  return isValidDocumentSeries(fiscal.documentSeries65) && isValidDocumentNumber(fiscal.nextDocumentNumber65)
    ? null
    : 'Para transmitir vendas em contingência, informe a série (0 a 999) e o número da próxima NFC-e (inteiro de 1 a 999999999).'
}

/**
 * Switches off "only presales" where there are no presales or no counter, and "only quotations" when a self-checkout
 * becomes a counter. The boxes of both are hidden there, and nobody could untick them.
 */
function withoutStrayModes(values: StoredSettings, before: StoredSettings): StoredSettings {
  const { presale, general } = values
  const isAtCounter = isCounter(general)
  const isStray = presale?.keepOnlyPreSaleWorking && !(presale.active && isAtCounter)
  const leavesSelfCheckout = isAtCounter && before.general?.saleModel === SALEMODEL_SELFCHECKOUT
  return mergeSettings(values, {
    ...(isStray && { presale: { keepOnlyPreSaleWorking: false } }),
    ...(leavesSelfCheckout && { budget: { keepOnlyBudgetWorking: false } }),
  })
}
