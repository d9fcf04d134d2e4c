/*
 * Shows a blocking dialog for as long as SceneSale.bleedGate holds a cash amount and a limit. It
 * offers two ways on: back to the main menu, which clears the gate, or the cashier movement, where
 * cash can be taken out.
 */
import { openCashierMovement } from '@/cashier/movement/openCashierMovement'
import { navigateTo } from '@/core/history'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** The drawer holds more cash than the store allows: nothing is sold until some of it is taken out. */
export function BleedGateDialog() {
  const dispatch = useAppDispatch()
  // While the movement dialog is visible this one steps aside, but the gate stays in the store. If
  // the movement closes with the gate still set, the block shows again.
  const gate = useAppState(({ SceneSale, HelperCashierMovement }) =>
    HelperCashierMovement.visible ? null : SceneSale.bleedGate,
  )
  const goBack = () => {
    // Cleared before leaving, since navigating alone does not touch this state.
    dispatch(updateSaleReducer({ bleedGate: null }))
    navigateTo('/Home')
  }
  // The children are evaluated even with no gate, hence the optional chaining on the amounts.
  return (
    <Modal
      show={gate !== null}
      title="Caixa bloqueado: sangria necessária"
      footer={
        <>
          <Button text="Voltar ao menu" color="secondary" icon="arrow-left" keyAction="CANCEL" onClick={goBack} />
          <Button
            text="Fazer sangria"
            color="success"
            icon="money-bill-transfer"
            keyAction="CASHIER_MOVEMENT"
            onClick={() => dispatch(openCashierMovement())}
          />
        </>
      }
    >
      <p>
        O dinheiro em caixa ({formatMoney(gate?.cashAmount)}) atingiu o limite de {formatMoney(gate?.limit)} definido
        para esta loja.
        <br />
        <br />
        Faça uma sangria para continuar vendendo. O caixa é liberado assim que o dinheiro em caixa ficar abaixo do
        limite.
      </p>
    </Modal>
  )
}
