/*
 * Describes the price lookup terminal settings and reports the live state of the server that
 * answers those terminals. The static fields set whether it runs and on which port, and hints
 * computed from the panel context show the address to enter, the connected terminals and the last
 * code looked up.
 */
import { escapeHtml } from '@/helper/Function/text'
import { isOn, onDesktop } from '@/settings/field/conditions'
import { check, hint, number, type SettingsPanel, when } from '@/settings/field/fields'
import type { PanelContext } from '@/settings/field/PanelContext'

/**
 * Returns plain text, which the caller must escape because it includes error messages and terminal
 * details.
 */
function describeServer({ priceChecker: { listening, port, terminals, error } }: PanelContext): string {
  // An error is reported only while the server is stopped; without one, the text tells the user to
  // save the settings to start it.
  if (!listening) return error ? `Servidor parado: ${error}.` : 'Servidor parado (salve as configurações para iniciar).'
  // A terminal with no known model is listed by address alone, without empty brackets.
  const names = terminals.map(({ address, model }) => (model ? `${address} (${model})` : address))
  // Joining an empty list gives an empty string, which is falsy, so "nenhum" appears when nothing
  // is connected.
  return `Servidor ativo na porta ${port}. Terminais conectados: ${names.join(', ') || 'nenhum'}.`
}

const FIELDS = [
  check(
    'priceCheckerTerminal.serverActive',
    'Ativar servidor para terminais de consulta de preço (Gertec Busca Preço TC300, SC501/505, TC506, Busca Preço G2).',
  ),
  ...when(isOn('priceCheckerTerminal.serverActive'), [
    number('priceCheckerTerminal.port', 'Porta do servidor', { whole: true, min: 1, max: 65535 }),
    hint(
      context =>
        `No terminal, informe como IP do servidor: ${escapeHtml(context.ipAddress ?? '(sem rede)')} e a porta acima.`,
    ),
    hint('O Busca Preço TC300 não tem campo de porta: ele usa sempre a 6500, então deixe a porta acima como 6500.'),
    hint(context => escapeHtml(describeServer(context))),
    hint(context => `Último código consultado: ${escapeHtml(context.priceChecker.lastCode)}`, {
      // Hides the line until a code has been looked up, as an empty one would leave the label
      // dangling.
      isShown: context => Boolean(context.priceChecker.lastCode),
    }),
  ]),
]

export const PriceCheckerTerminalSettingsPanel: SettingsPanel = {
  key: 'priceCheckerTerminal',
  title: 'Terminal de consulta',
  icon: 'barcode',
  isShown: onDesktop,
  cards: [{ title: 'Terminal de consulta de preço', groups: [FIELDS] }],
}
