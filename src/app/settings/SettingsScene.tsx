import { PlainScene } from '@/core/scene/PlainScene'

export function SettingsScene() {
  return <PlainScene title="Ajustes do sistema" />
}
