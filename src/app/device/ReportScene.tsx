/*
 * Draws a plain scene that has a title and no content.
 */
import { PlainScene } from '@/core/root/PlainScene'

export function ReportScene() {
  return <PlainScene title="Relatórios" />
}
