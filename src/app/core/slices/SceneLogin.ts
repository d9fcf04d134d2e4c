import { defineSlice } from '@/core/defineSlice'

export const SceneLogin = defineSlice('SCENE_LOGIN', {
  initialized: false,
  /** The stored operator may be the one of the last run, who has given no password since. */
  loggedInSinceStart: false,
  login: '',
  loginError: '',
  password: '',
  passwordError: '',
  token: '',
  tokenError: '',
  tokenGenerated: {
    token: '',
    /** The digits of the user's CPF; empty for a user without one. */
    identification: '',
    userEmail: null as string | null,
    /** In milliseconds since the epoch. */
    expiresIn: null as number | null,
  },
  attempts: 0,
  newPassword: '',
  newPasswordError: '',
  buttonLoading: false,
  rememberLogin: false,
  keepConnected: false,
  cashierIsOpen: false,
  cashierOpenedBy: '',
  cashierOpenedAt: '' as string | Date,
})
