/*
 * Turns the theme choice in the store into a built theme, writes it onto the document and hands
 * the same object to the components below through context.
 */
import { type ReactNode, useLayoutEffect, useMemo } from 'react'
import { shallowEqual } from 'react-redux'
import { useAppState } from '@/core/store'
import { removeAnimations } from '@/helper/Function/screen'
import { buildTheme } from './buildTheme'
import { getThemeChoice } from './getThemeChoice'
import { ThemeContext } from './useTheme'
import { writeTheme } from './writeTheme'

/** Gives every screen the theme. */
export function AppThemeProvider({ children }: { children: ReactNode }) {
  // `getThemeChoice` returns a new array on each call; without `shallowEqual` any store change
  // would redraw and rebuild the theme.
  const choice = useAppState(getThemeChoice, shallowEqual)
  const theme = useMemo(() => buildTheme(...choice), [choice])
  useLayoutEffect(() => writeTheme(theme), [theme])

  const isStill = useAppState(state => state.HelperSettings.general?.removeAppAnimations === true)
  useLayoutEffect(() => removeAnimations(isStill), [isStill])
  return <ThemeContext value={theme}>{children}</ThemeContext>
}
