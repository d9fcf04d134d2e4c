export { openPseudoPort, type PseudoPort } from './openPseudoPort'
export { type Scale, startScale } from './startScale'
