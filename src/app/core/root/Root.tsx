import { Suspense, use } from 'react'
import { Provider } from 'react-redux'
import type { AppStore } from '@/core/store'
import { AppThemeProvider } from '@/core/theme/AppThemeProvider'
import { GlobalStyles } from '@/core/theme/GlobalStyles'
import type { Equipment } from './equipTerminal'
import { RenderErrorBoundary } from './RenderErrorBoundary'
import { SceneArea } from './SceneArea'
import { WindowTitle } from './WindowTitle'

interface RootProps {
  store: AppStore
  equipment: Promise<Equipment>
  /** The steps of the start are over. */
  onSettled: () => void
}

/** The scene; all that can stand over it joins it once it is loaded. */
export function Root({ store, equipment, onSettled }: RootProps) {
  return (
    <Provider store={store}>
      <AppThemeProvider>
        <RenderErrorBoundary>
          <SceneArea equipment={equipment} onSettled={onSettled} />
          <GlobalStyles />
          <WindowTitle />
          <Suspense fallback={null}>
            <LoadedParts equipment={equipment} />
          </Suspense>
        </RenderErrorBoundary>
      </AppThemeProvider>
    </Provider>
  )
}

function LoadedParts({ equipment }: Pick<RootProps, 'equipment'>) {
  const { TerminalParts } = use(equipment)
  return <TerminalParts />
}
