/** What start-up and login offer to the other subjects. */
export { checkAndroidUpdate } from './checkAndroidUpdate'
export { checkWindowsUpdate, type WindowsUpdateResult } from './checkWindowsUpdate'
export {
  findSellerByCode,
  findUserByBadge,
  findUserByBadgeCode,
  findUsersByLogin,
  getSellerDisplayName,
  INACTIVE_USER_MESSAGE,
  isLoginInactiveInStore,
  isTechnicalUser,
  isUserInactive,
  listUsers,
} from './findUsers'
export { confirmLogout, confirmShutdown, isCashierOpenForShutdown, logout, shutdownComputer } from './logout'
