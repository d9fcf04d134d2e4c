export {
  type CardBehaviour,
  type CardOperation,
  type CardTerminal,
  type CardTerminalOptions,
  startCardTerminal,
} from './startCardTerminal'
