/** The colours that have a name: buttons, notices and texts ask for them by it. */
export const NAMED_COLORS = {
  primary: '#007bff',
  primaryFixed: '#007bff',
  primaryWhite: '#1486ff',
  primaryDark: '#0071eb',
  secondary: '#EF8A17',
  secondaryFixed: '#EF8A17',
  indigo: '#6610f2',
  purple: '#6f42c1',
  pink: '#e83e8c',
  red: '#dc3545',
  orange: '#fd7e14',
  yellow: '#ffc107',
  green: '#28a745',
  teal: '#20c997',
  cyan: '#17a2b8',
  white: '#fff',
  gray: '#6c757d',
  'gray-dark': '#343a40',
  success: '#28a745',
  info: '#17a2b8',
  warning: '#ffc107',
  danger: '#dc3545',
  light: '#f8f9fa',
  dark: '#222',
} as const

export type ThemeColor = keyof typeof NAMED_COLORS
