/*
 * Each function throws as soon as it is called, before it returns a thunk, so the error comes up
 * in the caller itself and not as a rejected promise.
 */
import type { AppThunk } from '@/core'
import type { UserRecord } from '@/type/database'

export function selectSellerByCode(_code: string): AppThunk<Promise<boolean>> {
  throw new Error('selectSellerByCode is not filled in yet')
}

export function loginSeller(_login: string, _password: string): AppThunk<Promise<boolean>> {
  throw new Error('loginSeller is not filled in yet')
}

export function setSaleSeller(_user: UserRecord): AppThunk<Promise<void>> {
  throw new Error('setSaleSeller is not filled in yet')
}

export function skipSeller(): AppThunk<Promise<void>> {
  throw new Error('skipSeller is not filled in yet')
}
