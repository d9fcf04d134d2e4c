import { type ComponentType, lazy } from 'react'

const loads: (() => Promise<unknown>)[] = []
/** A scene is loaded at the latest when its route is entered. */
const scene = <Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name) => {
  loads.push(load)
  return lazy(async () => ({ default: (await load())[name] }))
}

/** Every scene but the logo's. */
export const ROUTES: Record<string, ComponentType> = {
  '/CashierOpenClose': scene(() => import('@/cashier/screen/CashierOpenCloseScene'), 'CashierOpenCloseScene'),
  '/Home': scene(() => import('@/login/HomeScene'), 'HomeScene'),
  '/Food99Manager': scene(() => import('@/delivery/screen/Food99ManagerScene'), 'Food99ManagerScene'),
  '/IFoodManager': scene(() => import('@/delivery/screen/IFoodManagerScene'), 'IFoodManagerScene'),
  '/InitialSetting': scene(() => import('@/login/InitialSettingScene'), 'InitialSettingScene'),
  '/Login': scene(() => import('@/login/LoginScene'), 'LoginScene'),
  '/Sale': scene(() => import('@/sale/screen/SaleScene'), 'SaleScene'),
  '/Settings': scene(() => import('@/settings/SettingsScene'), 'SettingsScene'),
  '/Report': scene(() => import('@/device/screen/ReportScene'), 'ReportScene'),
  '/Routine': scene(() => import('@/order/screen/RoutineScene'), 'RoutineScene'),
}

/** Loads them all, so that whoever types on behind the key that opens a scene finds it drawn. */
export const loadScenes = () => Promise.all(loads.map(load => load()))
