import { HelperAskPermission } from '@/core/slices/HelperAskPermission'
import { HelperCashierHistory } from '@/core/slices/HelperCashierHistory'
import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import { HelperCommandExecuter } from '@/core/slices/HelperCommandExecuter'
import { HelperDiagnostic } from '@/core/slices/HelperDiagnostic'
import { HelperDialog } from '@/core/slices/HelperDialog'
import { HelperFood99 } from '@/core/slices/HelperFood99'
import { HelperIFood } from '@/core/slices/HelperIFood'
import { HelperKeyboard } from '@/core/slices/HelperKeyboard'
import { HelperLoading } from '@/core/slices/HelperLoading'
import { HelperMercafacil } from '@/core/slices/HelperMercafacil'
import { HelperScreenSaver } from '@/core/slices/HelperScreenSaver'
import { HelperSettings } from '@/core/slices/HelperSettings'
import { HelperSynchronizer } from '@/core/slices/HelperSynchronizer'
import { HelperUpdaterWindows } from '@/core/slices/HelperUpdaterWindows'
import { HelperValueGetter } from '@/core/slices/HelperValueGetter'
import { SceneCashierOpenClose } from '@/core/slices/SceneCashierOpenClose'
import { SceneFood99Manager } from '@/core/slices/SceneFood99Manager'
import { SceneHome } from '@/core/slices/SceneHome'
import { SceneIFoodManager } from '@/core/slices/SceneIFoodManager'
import { SceneInitialSetting } from '@/core/slices/SceneInitialSetting'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { SceneReport } from '@/core/slices/SceneReport'
import { SceneRoutineReturnable } from '@/core/slices/SceneRoutineReturnable'
import { SceneSale } from '@/core/slices/SceneSale'
import { SceneSettings } from '@/core/slices/SceneSettings'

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
