import { PlainScene } from '@/core/root/PlainScene'

export function SaleScene() {
  return <PlainScene title="Venda" />
}
