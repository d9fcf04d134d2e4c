import { PlainScene } from '@/core/root/PlainScene'

export function Food99ManagerScene() {
  return <PlainScene title="Pedidos da 99Food" />
}
