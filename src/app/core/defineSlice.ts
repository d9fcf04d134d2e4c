/** What every plain action looks like: a slice answers to its own `type` and merges `data`. */
export interface SliceAction {
  type: string
  data?: object
  payload?: unknown
}

type Merge<State> = (state: State, data: Partial<State>) => State

export interface Slice<State extends object> {
  (state: State | undefined, action: SliceAction): State
  /** Merges the given fields into the slice; dispatch its result. */
  updateReducer(data: Partial<State>): (dispatch: (action: SliceAction) => unknown) => void
  initialState: State
}

const mergeTopLevel = <State extends object>(state: State, data: Partial<State>): State => ({ ...state, ...data })

/** A slice of the store: top-level fields named in an action's `data` replace the old ones, all others stay. */
export function defineSlice<State extends object>(
  type: string,
  initialState: State,
  merge: Merge<State> = mergeTopLevel,
): Slice<State> {
  const reducer = (state: State = initialState, action: SliceAction): State =>
    action.type === type ? merge(state, (action.data ?? {}) as Partial<State>) : state
  return Object.assign(reducer, {
    initialState,
    updateReducer: (data: Partial<State>) => (dispatch: (action: SliceAction) => unknown) => {
      dispatch({ type, data })
    },
  })
}
