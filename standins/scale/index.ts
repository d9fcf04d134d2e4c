export { openPseudoPort } from './openPseudoPort'
export { type Scale, type ScaleOptions, startScale } from './startScale'
