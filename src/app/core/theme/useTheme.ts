import { createContext, useContext } from 'react'
import { buildTheme, type Theme } from './buildTheme'

export const ThemeContext = createContext<Theme | null>(null)

/** The theme that the screen is drawn in. */
export function useTheme(): Theme {
  return useContext(ThemeContext) ?? buildTheme('light', null, null)
}
