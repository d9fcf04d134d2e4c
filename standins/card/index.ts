export type { CardBehaviour, CardOperation } from './createCardMachine'
export type { CardTerminal } from './createCardTerminal'
export { startCardTerminal } from './startCardTerminal'
