import { PlainScene } from '@/core/scene/PlainScene'

export function IFoodManagerScene() {
  return <PlainScene title="Pedidos do iFood" />
}
