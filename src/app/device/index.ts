/** Printers, drawer, scale and displays. */

export { cancelScaleReading, readScaleWeight } from './readScaleWeight'
export { showOnSecondDisplay } from './showOnSecondDisplay'
