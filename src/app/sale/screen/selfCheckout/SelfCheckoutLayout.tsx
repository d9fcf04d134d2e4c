/*
 * Chooses the guest's screen from the sale's state and keeps the watchers of the self checkout
 * running beside it. State decides and components follow: chooseScreen gives a name, and SCREENS
 * turns it into a component. The banner and the two dialogs are mounted whatever the screen, so
 * they outlive a change of it. The watchers sit in a component that draws nothing.
 */
import { type ComponentType, useEffect } from 'react'
import { useAppState, useAppStore } from '@/core/store'
import { resetProduct } from '@/sale/item/resetProduct'
import { CustomerEmailDialog } from '@/sale/screen/dialog/CustomerEmailDialog'
import { DocumentFinderDialog } from '@/sale/screen/dialog/DocumentFinderDialog'
import { useCategories } from '@/sale/screen/selection/useCategories'
import { isSecurityBalanceActive } from '@/sale/screen/selfCheckout/securityBalance/getTracker'
import {
  GraceScreen,
  MismatchScreen,
  RemovedScreen,
  VerifyingScreen,
} from '@/sale/screen/selfCheckout/securityBalance/WeightScreens'
import {
  needsSecurityBalance,
  watchSecurityBalance,
} from '@/sale/screen/selfCheckout/securityBalance/watchSecurityBalance'
import { useErrorNotices } from '@/sale/screen/useErrorNotices'
import { useStatusReaction } from '@/sale/screen/useStatusReaction'
import { CartScreen, SearchScreen, SelectItemScreen } from './CartScreens'
import { chooseScreen, type SelfCheckoutScreen } from './chooseScreen'
import { enterSelfCheckoutStatus } from './enterSelfCheckoutStatus'
import { GuestScreen } from './GuestScreen'
import { ConsumptionTypeScreen, PriorityTypeScreen } from './OrderQuestionScreens'
import { PaymentScreen } from './PaymentScreen'
import { PlaceAsideBanner } from './PlaceAsideBanner'
import { ReceiptScreen } from './ReceiptScreen'
import { useGuestScanner } from './useGuestScanner'
import { usePaidSale } from './usePaidSale'
import { WelcomeScreen } from './WelcomeScreen'

/**
 * The Record type demands an entry for each name in SelfCheckoutScreen, so a new name without a
 * component doesn't compile. 'empty' uses the bare GuestScreen, which without props is just an
 * empty card.
 */
const SCREENS: Record<SelfCheckoutScreen, ComponentType> = {
  welcome: WelcomeScreen,
  cart: CartScreen,
  search: SearchScreen,
  selectItem: SelectItemScreen,
  grace: GraceScreen,
  verifying: VerifyingScreen,
  mismatch: MismatchScreen,
  removed: RemovedScreen,
  consumptionType: ConsumptionTypeScreen,
  priorityType: PriorityTypeScreen,
  payment: PaymentScreen,
  receipt: ReceiptScreen,
  empty: GuestScreen,
}

/** The checkout that the guest works himself, with a scanner and a touch screen. */
export function SelfCheckoutLayout() {
  // chooseScreen may find no screen for a state; the fallback then keeps the lookup below from
  // yielding undefined.
  const screen = useAppState(state => chooseScreen(state.SceneSale) ?? 'empty')
  const Screen = SCREENS[screen]
  return (
    <>
      <SelfCheckoutWatch />
      <Screen />
      <PlaceAsideBanner isAtCart={screen === 'cart'} />
      <DocumentFinderDialog />
      <CustomerEmailDialog />
    </>
  )
}

/** Stands beside the screen, so that what it watches draws nothing anew. */
function SelfCheckoutWatch() {
  useCategories()
  const store = useAppStore()
  const hasScale = useAppState(isSecurityBalanceActive)
  // What watchSecurityBalance returns becomes the effect's cleanup, so the watch ends when the
  // scale is switched off or the layout is left. Without a scale nothing is started.
  useEffect(() => (hasScale ? watchSecurityBalance(store) : undefined), [store, hasScale])
  // The back office may switch the scale off while a guest stands before it: nothing else would end his wait.
  const isScaleMissed = useAppState(state => !hasScale && needsSecurityBalance(state.SceneSale.saleStatus))
  // Acts when the two conditions first meet: no active scale, and a status that needs one. If
  // resetProduct ends that status, the value turns false and the effect is ready for another time.
  useEffect(() => {
    if (isScaleMissed) store.dispatch(resetProduct())
  }, [store, isScaleMissed])
  // These hooks work for as long as the layout is mounted, whichever screen is shown. Moved into a
  // screen, they would stop and start with it.
  useStatusReaction(enterSelfCheckoutStatus)
  useErrorNotices()
  useGuestScanner()
  usePaidSale()
  return null
}
