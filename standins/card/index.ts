export type { CardBehaviour, CardOperation } from './createCardMachine'
export { type CardTerminal, type CardTerminalOptions, startCardTerminal } from './startCardTerminal'
