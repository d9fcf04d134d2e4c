/*
 * Mounts the dialogs, pollers, servers and key handlers that must not depend on which scene is
 * open. They are drawn beside the scene rather than inside it, so a change of route neither
 * unmounts them nor restarts their effects. They share the error boundary with the scene: one that
 * throws while drawing takes all the others down with it.
 */
import { CashierHistoryDialog } from '@/cashier/screen/CashierHistoryDialog'
import { CashMovementWizard } from '@/cashier/screen/CashMovementWizard'
import { CommandExecuterDialog } from '@/core/console/CommandExecuterDialog'
import { DialogHost } from '@/core/dialog/DialogHost'
import { FastMessageContainer } from '@/core/notice/FastMessageContainer'
import { OnScreenKeyboard } from '@/core/onScreenKeyboard/OnScreenKeyboard'
import { PermissionPrompt } from '@/core/permission/PermissionPrompt'
import { useAppDispatch } from '@/core/store'
import { ValueGetterKeypad } from '@/core/valueGetter/ValueGetterKeypad'
import { LoadingVeil } from '@/core/veil/LoadingVeil'
import { Food99Poller } from '@/delivery/screen/Food99Poller'
import { IFoodCancellationDialog } from '@/delivery/screen/IFoodCancellationDialog'
import { IFoodPoller } from '@/delivery/screen/IFoodPoller'
import { MicroTerminalServer } from '@/device/server/MicroTerminalServer'
import { PriceCheckerTerminalServer } from '@/device/server/PriceCheckerTerminalServer'
import { UpdaterNotice } from '@/login/UpdaterNotice'
import { TicketGatePoller } from '@/order/screen/TicketGatePoller'
import { tellLostText } from '@/sale/item/tellLostText'
import { DiagnosticMonitor } from '@/sync/DiagnosticMonitor'
import { RemoteRequestPoller } from '@/sync/remote/RemoteRequestPoller'
import { SaleLiveEventSender } from '@/sync/SaleLiveEventSender'
import { SynchronizationLoop } from '@/sync/SynchronizationLoop'
import { interruptTefTransaction } from '@/tef/cardWait'
import { AndroidBackButton } from './AndroidBackButton'
import { DeveloperToolsKey } from './DeveloperToolsKey'

/** Everything that can open over any scene, and every loop that runs as long as the application. */
export function TerminalParts() {
  // Needed for the loading veil alone: its onEndCardWait dispatches the interruption of the card
  // transaction at the moment the veil calls it, not while drawing.
  const dispatch = useAppDispatch()
  // A fragment, so no element of its own wraps the parts. React runs the mount effects of siblings
  // from top to bottom, which makes this order also the order in which they start.
  return (
    <>
      <PermissionPrompt onStrayScan={tellLostText} />
      <CashierHistoryDialog />
      <CashMovementWizard />
      <UpdaterNotice />
      <DialogHost />
      <IFoodPoller />
      <IFoodCancellationDialog />
      <Food99Poller />
      <FastMessageContainer />
      <OnScreenKeyboard />
      <LoadingVeil onEndCardWait={() => dispatch(interruptTefTransaction())} />
      <ValueGetterKeypad />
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
    </>
  )
}
