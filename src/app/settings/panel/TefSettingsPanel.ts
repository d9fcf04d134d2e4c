/*
 * Declares the TEF panel, whose fields depend on the chosen model and on the platform. The fields
 * that need SiTef share conditions built once at the top, and the two buttons run actions from
 * tefActions instead of changing a setting.
 */
import { all, isOn, isOneOf, onAndroid, onDesktop, takesPayments } from '@/settings/field/conditions'
import { button, check, number, type SettingsPanel, select, text, when } from '@/settings/field/fields'
import type { PanelContext } from '@/settings/field/PanelContext'
import { logInToTef, openTefAdministrativeMenu } from './tefActions'

/**
 * Only the value 'sitef' is listed, so 'sitefclover' counts as another model in the conditions
 * below.
 */
const isSiTef = isOneOf('tef.model', 'sitef')
const isSiTefOnDesktop = all(isSiTef, onDesktop)

/**
 * Spread over both pin pad boxes. They stay in the panel on other terminals, but disabled.
 */
const NEEDS_PIN_PAD = {
  isEnabled: isSiTefOnDesktop,
  // A condition is a function of the panel's context, so it can be called here directly. The
  // reason is given exactly when isEnabled fails.
  note: (context: PanelContext) =>
    isSiTefOnDesktop(context) ? undefined : 'Disponível apenas em terminais SiTef no Windows',
}

/**
 * The nested when blocks add up: the card function numbers need tef.active as well as SiTef on the
 * desktop. The button for the administrative menu has no condition on the model, so its action has
 * to cope with none being chosen.
 */
const FIELDS = [
  check('tef.active', 'Ativar integração com TEF.'),
  ...when(isOn('tef.active'), [
    select('tef.model', 'Modelo', [
      ['', ''],
      ['elgin', 'Elgin'],
      ['getnet', 'GetNet'],
      ['paygo', 'PayGo'],
      ['scope', 'Scope Tecpleno'],
      ['sitef', 'SiTef SoftwareExpress'],
      ['sitefclover', 'SiTef Clover'],
    ]),
    select('tef.receiptsToPrint', 'Recibos a serem impressos', [
      ['all', 'Todas as vias'],
      ['customer', 'Apenas a via do cliente'],
      ['store', 'Apenas a via da loja'],
      ['', 'Não imprimir nenhuma via'],
    ]),
    check('tef.cancelPaymentOnCancelSale', 'Cancelar transação ao cancelar uma venda.'),
    ...when(isOn('store.pixKey'), [
      check('tef.usePixKeyWhenOffline', 'Utilizar chave PIX quando não houver internet.'),
      check('tef.forcePixKeyPayment', 'Forçar pagamento via chave PIX.'),
    ]),
    check('tef.collectCpfOnPinPad', 'Solicitar o CPF ou CNPJ do cliente no PinPad.', NEEDS_PIN_PAD),
    check('tef.collectPinOnPinPad', 'Solicitar a senha do convênio no PinPad (autoatendimento).', NEEDS_PIN_PAD),
    ...when(isSiTefOnDesktop, [
      number('tef.cardInvoicePaymentFunction', 'Função do TEF para pagamento de fatura do cartão', { whole: true }),
      number('tef.cardBalanceInquiryFunction', 'Função do TEF para consulta de saldo do cartão', { whole: true }),
      check('tef.askCardInvoicePaymentValue', 'Solicitar o valor da fatura no PDV antes de iniciar a operação.'),
    ]),
    text('tef.sitefToken', 'Token de registro', { secret: true, isShown: all(isSiTef, onAndroid) }),
    button('Login', logInToTef, { icon: 'user', isShown: isOneOf('tef.model', 'getnet') }),
    button('Menu administrativo', openTefAdministrativeMenu, { icon: 'list' }),
  ]),
]

export const TefSettingsPanel: SettingsPanel = {
  key: 'tef',
  title: 'TEF',
  icon: 'credit-card',
  isShown: takesPayments,
  cards: [{ title: 'TEF', groups: [FIELDS] }],
}
