/*
 * Renders the plain scene under the fixed title "Rotinas", with nothing else.
 */
import { PlainScene } from '@/core/root/PlainScene'

export function RoutineScene() {
  return <PlainScene title="Rotinas" />
}
