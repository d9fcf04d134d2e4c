/*
 * Lets the guest pay, and changes what he may do once money was taken. Before that he can go back
 * to the cart or give his CPF. With a TEF payment in the list, or a paid sale that couldn't be
 * finalized, those tiles and the admin access give way to a call for the attendant. After such a
 * failure a retry is offered as well, and a message replaces the payment methods.
 */
import { useEffect } from 'react'
import { askPermission } from '@/core/permission/askPermission'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { playSound } from '@/helper/Function/playSound'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { hasTefPayment } from '@/tef/tefPayments'
import { askSelfCheckoutCpf } from './finishSelfCheckoutPurchase'
import { GuestMessage } from './GuestMessage'
import { GuestScreen } from './GuestScreen'
import { PaymentMethodList } from './PaymentMethodList'
import { Tile } from './Tile'

export function PaymentScreen() {
  const dispatch = useAppDispatch()
  const isCharged = useAppState(state => hasTefPayment(state.SceneSale.paymentList))
  // The flag alone isn't enough: the list must hold a payment and nothing may remain. With 5.00
  // still open the guest keeps the payment methods, even if finalizeFailed is set.
  const hasFailed = useAppState(
    ({ SceneSale: sale }) => sale.finalizeFailed && sale.paymentList.length > 0 && sale.totalRemaining <= 0,
  )
  // Sounds when the failure appears, not at each redraw. A retry that clears the failure and then
  // fails again sounds anew.
  useEffect(() => {
    if (hasFailed) playSound('notificationLong')
  }, [hasFailed])

  // Money that was taken goes back only through an attendant.
  const needsAttendant = isCharged || hasFailed
  // When a card was charged for only part of the total, the retry is absent and the payment
  // methods stay, so the rest can still be paid.
  const tiles = needsAttendant ? (
    <>
      <Tile
        text="Chamar<br/>atendente"
        color="danger"
        icon="bell-concierge"
        onTouch={() => dispatch(callAttendant())}
      />
      {hasFailed && (
        <Tile
          text="Tentar<br/>novamente"
          color="success"
          icon="arrows-rotate"
          onTouch={() => dispatch(finalizeSale())}
        />
      )}
    </>
  ) : (
    <>
      <Tile
        text="Voltar ao<br/>carrinho"
        color="danger"
        icon="arrow-circle-left"
        onTouch={() => dispatch(backToProductsFromPayment())}
      />
      <Tile text="Informar<br/>CPF" icon="user" onTouch={() => dispatch(askSelfCheckoutCpf())} />
    </>
  )
  // Without columns GuestScreen drops its inColumns class, and the one or two tiles share the
  // footer equally.
  const columns = needsAttendant ? undefined : 'repeat(3, 1fr)'
  return (
    <GuestScreen title="Pagamento" hasAdminAccess={!needsAttendant} hasTotal columns={columns} tiles={tiles}>
      {hasFailed ? (
        <GuestMessage
          icon="triangle-exclamation"
          color="danger"
          text="Seu pagamento foi aprovado, mas não conseguimos concluir a compra.<br/>Toque em Tentar novamente ou chame um atendente."
        />
      ) : (
        <PaymentMethodList />
      )}
    </GuestScreen>
  )
}

/**
 * The touch itself cancels nothing. cancelOpenSale runs only in the callback, and gets the
 * attendant who gave the permission.
 */
function callAttendant(): AppThunk {
  return dispatch => {
    dispatch(
      askPermission(
        'can_cancel_unfinished_document',
        attendant => dispatch(cancelOpenSale(attendant)),
        undefined,
        'Cancelar a compra e estornar o cartão',
        null,
        { forcePrompt: true },
      ),
    )
  }
}
