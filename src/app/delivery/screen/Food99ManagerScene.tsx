import { PlainScene } from '@/core/scene/PlainScene'

export function Food99ManagerScene() {
  return <PlainScene title="Pedidos da 99Food" />
}
