/*
 * Asks for a product on the scale for as long as scaleTest in the store is not null; it never
 * starts a test itself, and its button or Escape sets scaleTest back to null, which closes it.
 */
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { useAppDispatch, useAppState } from '@/core/store'
import { updateSettingsScene } from '@/settings/workingCopy'

export function ScaleTestDialog() {
  const dispatch = useAppDispatch()
  const show = useAppState(state => state.SceneSettings.scaleTest !== null)
  const footer = (
    <Button
      text="Cancelar"
      icon="undo"
      hotkey="Escape"
      onClick={() => dispatch(updateSettingsScene({ scaleTest: null }))}
    />
  )
  return (
    <Modal show={show} title="Ponha um produto na balança" className="ScaleTestDialog" footer={footer}>
      Ponha algum produto sobre a balança para realizar o teste.
    </Modal>
  )
}
