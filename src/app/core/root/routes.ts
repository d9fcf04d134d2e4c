/*
 * Maps routes to scene components that are imported on demand and then kept for drawing without a
 * wait. SceneArea asks getScene first, calls loadScene when that finds nothing, and fetches the
 * rest through loadScenes in idle time.
 */
import type { ComponentType } from 'react'
import { SplashScene } from '@/login/SplashScene'

const load =
  <Name extends string>(loadModule: () => Promise<Record<Name, ComponentType>>, name: Name) =>
  async () =>
    (await loadModule())[name]

/**
 * The imports are wrapped in functions, so building this table loads nothing.
 */
const LOADS: { readonly [route: string]: (() => Promise<ComponentType>) | undefined } = {
  '/CashierOpenClose': load(() => import('@/cashier/screen/CashierOpenCloseScene'), 'CashierOpenCloseScene'),
  '/Home': load(() => import('@/login/HomeScene'), 'HomeScene'),
  '/Food99Manager': load(() => import('@/delivery/screen/Food99ManagerScene'), 'Food99ManagerScene'),
  '/IFoodManager': load(() => import('@/delivery/screen/IFoodManagerScene'), 'IFoodManagerScene'),
  '/InitialSetting': load(() => import('@/login/InitialSettingScene'), 'InitialSettingScene'),
  '/Login': load(() => import('@/login/LoginScene'), 'LoginScene'),
  '/Sale': load(() => import('@/sale/screen/SaleScene'), 'SaleScene'),
  '/Settings': load(() => import('@/settings/SettingsScene'), 'SettingsScene'),
  '/Report': load(() => import('@/device/screen/ReportScene'), 'ReportScene'),
  '/Routine': load(() => import('@/order/screen/RoutineScene'), 'RoutineScene'),
}

/** Those that can be drawn at once. */
const loaded = new Map<string, ComponentType>([['/Splash', SplashScene]])

export const getScene = (route: string) => loaded.get(route)

/**
 * A route without an entry resolves without storing anything, so getScene still answers undefined
 * for it.
 */
export async function loadScene(route: string): Promise<void> {
  const Scene = await LOADS[route]?.()
  if (Scene) loaded.set(route, Scene)
}

/**
 * One failed import rejects the whole promise, yet the scenes that did load stay in the map.
 */
export const loadScenes = () => Promise.all(Object.keys(LOADS).map(loadScene))
