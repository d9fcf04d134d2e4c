/*
 * Loads the global styles, Bootstrap first so that the application's own rules win at equal
 * specificity, then starts the application.
 */
import 'bootstrap/dist/css/bootstrap.min.css'
import '@/core/theme/tokens.css'
import '@/core/theme/ground.css'
import '@/core/kit/kit.css'
import '@/core/kit/overlays.css'
import { startApplication } from '@/core/root/startApplication'

startApplication()
