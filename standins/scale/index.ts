export { openPseudoPort, type PseudoPort } from './openPseudoPort'
export { type Scale, type ScaleOptions, startScale } from './startScale'
