/** The sale on the screen. */

export { loadScreenSaverImages, syncScreenSaverImages } from './screenSaver/screenSaverImages'
