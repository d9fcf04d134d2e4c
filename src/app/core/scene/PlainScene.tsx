import { navigateTo } from '@/core/history'
import { Button } from '@/core/kit/Button'
import { Card } from '@/core/kit/Card'
import { Particles } from '@/core/kit/Particles'
import { Scene } from './Scene'

/** What a route shows until it has a scene of its own: where the operator is, and the way back. */
export function PlainScene({ title }: { title: string }) {
  return (
    <Scene>
      <Particles className="PlainScene">
        <Card title={title}>
          <p>Esta tela ainda não está disponível neste terminal.</p>
          <Button text="Voltar ao menu" icon="undo" keyAction="CANCEL" size="lg" onClick={() => navigateTo('/Home')} />
        </Card>
      </Particles>
    </Scene>
  )
}
