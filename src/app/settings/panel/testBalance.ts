/*
 * Lists the serial ports and tries out a scale for the settings scene. Both thunks put their
 * progress into the scene's state, wait for the device, and then write the result there or show it
 * in a dialog. A scale test can be overtaken while it waits, so it leaves a mark in scaleTest and
 * looks for it again afterwards.
 */
import { requestShell } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { ScaleSection } from '@/core/slices/SceneSettings'
import type { AppThunk } from '@/core/store'
import { readScaleWeight } from '@/device/scale/readScaleWeight'
import { formatNumber } from '@/helper/Function/numbers'
import { showFailure } from '@/settings/showFailure'
import { updateSettingsScene, withAllSections } from '@/settings/workingCopy'

export function loadSerialPortOptions(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSettingsScene({ serialPortsLoading: true }))
    // A failed listing becomes an empty list, so the loading flag below is switched off in that
    // case too.
    const ports = await requestShell('list_serial_ports').catch(error => {
      console.error('As portas seriais não foram listadas:', error)
      return []
    })
    dispatch(updateSettingsScene({ serialPorts: ports.filter(port => port.path), serialPortsLoading: false }))
  }
}

/** Reads one weight with the settings as they are being edited. A test that was cancelled shows and closes nothing. */
export function testBalance(section: ScaleSection, readWeight = readScaleWeight): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // This very object identifies the test, so it is kept for the comparison after the wait.
    const scaleTest = { section }
    dispatch(updateSettingsScene({ scaleTest }))
    const { port, velocity, decimalsOnReading, protocol } = withAllSections(getState().SceneSettings.values)[section]
    // Success and failure both become something to dispatch later, so nothing is shown before the
    // check below.
    const outcome = await readWeight(port, Number(velocity), Number(decimalsOnReading), undefined, protocol).then(
      showWeight,
      showFailure,
    )
    // Compared by reference: a second test of the same section has an equal object, but not this
    // one.
    if (getState().SceneSettings.scaleTest !== scaleTest) return
    dispatch(updateSettingsScene({ scaleTest: null }))
    if (outcome) dispatch(outcome)
  }
}

function showWeight(kilograms: number | null): AppThunk | null {
  // Only null means that there is nothing to show; a weight of 0 is a reading and gets its dialog.
  if (kilograms === null) return null
  return dialogShow({
    title: 'Realizado com sucesso',
    text: `A comunicação com a balança foi realizada com sucesso!<br>Peso capturado: <b>${formatNumber(kilograms, 3)}</b>`,
  })
}
