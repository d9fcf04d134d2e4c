import { Provider } from 'react-redux'
import { CashierHistoryDialog } from '@/cashier/CashierHistoryDialog'
import { CashMovementWizard } from '@/cashier/CashMovementWizard'
import { Food99Poller } from '@/delivery/Food99Poller'
import { IFoodCancellationDialog } from '@/delivery/IFoodCancellationDialog'
import { IFoodPoller } from '@/delivery/IFoodPoller'
import { MicroTerminalServer } from '@/device/MicroTerminalServer'
import { PriceCheckerTerminalServer } from '@/device/PriceCheckerTerminalServer'
import { UpdaterNotice } from '@/login/UpdaterNotice'
import { TicketGatePoller } from '@/order/TicketGatePoller'
import { DiagnosticMonitor } from '@/sync/DiagnosticMonitor'
import { RemoteRequestPoller } from '@/sync/RemoteRequestPoller'
import { SaleLiveEventSender } from '@/sync/SaleLiveEventSender'
import { SynchronizationLoop } from '@/sync/SynchronizationLoop'
import { CommandExecuterDialog } from '../console/CommandExecuterDialog'
import { DialogHost } from '../dialog/DialogHost'
import { FastMessageContainer } from '../notice/FastMessageContainer'
import { OnScreenKeyboard } from '../onScreenKeyboard/OnScreenKeyboard'
import { PermissionPrompt } from '../permission/PermissionPrompt'
import type { AppStore } from '../store'
import { AppThemeProvider } from '../theme/AppThemeProvider'
import { GlobalStyles } from '../theme/GlobalStyles'
import { ValueGetterKeypad } from '../valueGetter/ValueGetterKeypad'
import { LoadingVeil } from '../veil/LoadingVeil'
import { AndroidBackButton } from './AndroidBackButton'
import { DeveloperToolsKey } from './DeveloperToolsKey'
import { RenderErrorBoundary } from './RenderErrorBoundary'
import { SceneArea } from './SceneArea'
import { WindowTitle } from './WindowTitle'

/** The scene, everything that can open over it, and every loop that runs as long as the application. */
export function Root({ store }: { store: AppStore }) {
  return (
    <Provider store={store}>
      <AppThemeProvider>
        <RenderErrorBoundary>
          <SceneArea />
          <PermissionPrompt />
          <CashierHistoryDialog />
          <CashMovementWizard />
          <UpdaterNotice />
          <DialogHost />
          <IFoodPoller />
          <IFoodCancellationDialog />
          <Food99Poller />
          <FastMessageContainer />
          <OnScreenKeyboard />
          <LoadingVeil />
          <ValueGetterKeypad />
          <GlobalStyles />
          <DeveloperToolsKey />
          <CommandExecuterDialog />
          <SynchronizationLoop />
          <SaleLiveEventSender />
          <TicketGatePoller />
          <DiagnosticMonitor />
          <RemoteRequestPoller />
          <AndroidBackButton />
          <MicroTerminalServer />
          <PriceCheckerTerminalServer />
          <WindowTitle />
        </RenderErrorBoundary>
      </AppThemeProvider>
    </Provider>
  )
}
