export { DEMO_DEVICE, DEMO_REGISTRATION } from './demo/store'
export { type Portal, type PortalOptions, startPortal } from './startPortal'
