/*
 * Catches what its children throw while drawing, logs and reports it, and swaps the whole tree for
 * a panel whose one button restarts the application. There is no way back to the children, since
 * nothing sets hasFailed to false again.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { restartApp } from '@/helper/Function/appWindow'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { reportError } from '@/helper/Function/report/reportError'

/** When a screen fails to draw, a plain panel with its own colours takes the place of everything. */
export class RenderErrorBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  /**
   * React calls this before it draws again, so the panel shows first and componentDidCatch reports
   * afterwards.
   */
  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    // Anything can be thrown, even null, hence the optional access and the substitute text.
    const message = error?.message || 'erro sem mensagem'
    writeNativeLog(`[RENDER_ERROR] ${message}`, 'ERROR')
    reportError('high', 'terminal-render', `Erro de renderizacao capturado: ${message}`, {
      stacktrace: `${error?.stack ?? ''}\n\n${componentStack ?? ''}`,
    })
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children
    return (
      <div className="RenderErrorPanel" role="alert">
        <h1>Não foi possível abrir o aplicativo</h1>
        <p>
          Ocorreu um erro ao carregar a tela. Reinicie o aplicativo. Se o problema continuar, entre em contato com o
          suporte.
        </p>
        {/* biome-ignore lint/a11y/noAutofocus: the only thing left to do */}
        <button type="button" className="restart" autoFocus onClick={restartApp}>
          Reiniciar
        </button>
      </div>
    )
  }
}
