import { PlainScene } from '@/core/root/PlainScene'

export function IFoodManagerScene() {
  return <PlainScene title="Pedidos do iFood" />
}
