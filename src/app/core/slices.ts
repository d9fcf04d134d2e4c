import { HelperAskPermission } from './slices/HelperAskPermission'
import { HelperCashierHistory } from './slices/HelperCashierHistory'
import { HelperCashierMovement } from './slices/HelperCashierMovement'
import { HelperCommandExecuter } from './slices/HelperCommandExecuter'
import { HelperDiagnostic } from './slices/HelperDiagnostic'
import { HelperDialog } from './slices/HelperDialog'
import { HelperFood99 } from './slices/HelperFood99'
import { HelperIFood } from './slices/HelperIFood'
import { HelperKeyboard } from './slices/HelperKeyboard'
import { HelperLoading } from './slices/HelperLoading'
import { HelperMercafacil } from './slices/HelperMercafacil'
import { HelperScreenSaver } from './slices/HelperScreenSaver'
import { HelperSettings } from './slices/HelperSettings'
import { HelperSynchronizer } from './slices/HelperSynchronizer'
import { HelperUpdaterWindows } from './slices/HelperUpdaterWindows'
import { HelperValueGetter } from './slices/HelperValueGetter'
import { SceneCashierOpenClose } from './slices/SceneCashierOpenClose'
import { SceneFood99Manager } from './slices/SceneFood99Manager'
import { SceneHome } from './slices/SceneHome'
import { SceneIFoodManager } from './slices/SceneIFoodManager'
import { SceneInitialSetting } from './slices/SceneInitialSetting'
import { SceneLogin } from './slices/SceneLogin'
import { SceneReport } from './slices/SceneReport'
import { SceneRoutineReturnable } from './slices/SceneRoutineReturnable'
import { SceneSale } from './slices/SceneSale'
import { SceneSettings } from './slices/SceneSettings'

/** The 26 slices of the application: `Scene…` belong to scenes, `Helper…` to services and overlays. */
export const slices = {
  HelperAskPermission,
  HelperCashierHistory,
  HelperCashierMovement,
  HelperCommandExecuter,
  HelperDiagnostic,
  HelperDialog,
  HelperFood99,
  HelperIFood,
  HelperKeyboard,
  HelperLoading,
  HelperMercafacil,
  HelperScreenSaver,
  HelperSettings,
  HelperSynchronizer,
  HelperUpdaterWindows,
  HelperValueGetter,
  SceneCashierOpenClose,
  SceneFood99Manager,
  SceneHome,
  SceneIFoodManager,
  SceneInitialSetting,
  SceneLogin,
  SceneReport,
  SceneRoutineReturnable,
  SceneSale,
  SceneSettings,
}
