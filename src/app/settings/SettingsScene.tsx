import { PlainScene } from '@/core/root/PlainScene'

export function SettingsScene() {
  return <PlainScene title="Ajustes do sistema" />
}
