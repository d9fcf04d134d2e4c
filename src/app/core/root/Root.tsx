/*
 * Nests the providers around the current scene and the parts that outlive it. The error boundary
 * stands inside the store and theme providers, so it covers the scene, title and terminal parts,
 * but not a failure in those providers.
 */
import { Provider } from 'react-redux'
import type { AppStore } from '@/core/store'
import { AppThemeProvider } from '@/core/theme/AppThemeProvider'
import { RenderErrorBoundary } from './RenderErrorBoundary'
import { SceneArea } from './SceneArea'
import { TerminalParts } from './TerminalParts'
import { WindowTitle } from './WindowTitle'

/** The scene, and all that can stand over it. */
export function Root({ store, firstRoute }: { store: AppStore; firstRoute: string }) {
  return (
    <Provider store={store}>
      <AppThemeProvider>
        <RenderErrorBoundary>
          <SceneArea firstRoute={firstRoute} />
          <WindowTitle />
          <TerminalParts />
        </RenderErrorBoundary>
      </AppThemeProvider>
    </Provider>
  )
}
