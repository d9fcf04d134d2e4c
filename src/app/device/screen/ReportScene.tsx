import { PlainScene } from '@/core/scene/PlainScene'

export function ReportScene() {
  return <PlainScene title="Relatórios" />
}
