import {
  combineReducers,
  configureStore,
  type Middleware,
  type ThunkAction,
  type ThunkDispatch,
} from '@reduxjs/toolkit'
import { useDispatch, useSelector, useStore } from 'react-redux'
import type { SliceAction } from './defineSlice'
import { slices } from './slices'

const rootReducer = combineReducers(slices)

export type AppState = ReturnType<typeof rootReducer>
export type AppDispatch = ThunkDispatch<AppState, undefined, SliceAction>
export type AppThunk<Result = void> = ThunkAction<Result, AppState, undefined, SliceAction>

/**
 * The store is plain: slices hold callbacks, dates and client objects, so nothing checks, freezes or replays the state.
 * Whatever must follow a change at once (storage, display, events) is a middleware given here.
 */
export function createAppStore(middlewares: Middleware[] = []) {
  return configureStore({
    reducer: rootReducer,
    devTools: false,
    middleware: getDefaultMiddleware =>
      getDefaultMiddleware({ serializableCheck: false, immutableCheck: false, actionCreatorCheck: false }).concat(
        middlewares,
      ),
  })
}

export type AppStore = ReturnType<typeof createAppStore>

/** Reads the fields that a component shows; it is drawn again only when they change. */
export const useAppState = useSelector.withTypes<AppState>()
export const useAppDispatch = useDispatch.withTypes<AppDispatch>()
export const useAppStore = useStore.withTypes<AppStore>()
