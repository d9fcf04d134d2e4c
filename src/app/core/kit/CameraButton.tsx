import { useAppState } from '@/core/store'
import { captureCameraBarcode } from '@/helper/Function/appWindow'
import { isAndroid } from '@/helper/Function/platform'
import { Icon } from './Icon'

/** Stands inside a field and reads a barcode with the camera, on Android terminals whose settings allow it. */
export function CameraButton({ onRead }: { onRead: (code: string) => unknown }) {
  const isAllowed = useAppState(state => state.HelperSettings.general.activeCameraBarcode)
  if (!isAllowed || !isAndroid()) return null
  const read = async () => {
    try {
      const code = await captureCameraBarcode()
      if (code) onRead(code)
    } catch (error) {
      console.error('Erro ao ler um código com a câmera:', error)
    }
  }
  return (
    <button type="button" className="field-button" title="Ler código com a câmera" onClick={read}>
      <Icon name="camera" />
    </button>
  )
}
