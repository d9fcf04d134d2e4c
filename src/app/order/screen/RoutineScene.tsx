import { PlainScene } from '@/core/scene/PlainScene'

export function RoutineScene() {
  return <PlainScene title="Rotinas" />
}
