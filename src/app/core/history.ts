/** The scenes on the way: which one is shown, and the way to another from anywhere in the application. */
export interface AppHistory {
  readonly location: string
  push(route: string): void
  replace(route: string): void
  back(): void
  /** Hears every change of route; answers the function that stops listening. */
  listen(listener: (route: string) => void): () => void
}

declare global {
  interface Window {
    _history?: AppHistory
  }
}

/** The route stands behind "#", so that a reload asks for the same page whatever scene is open. */
export const appHistory: AppHistory = {
  get location() {
    return window.location.hash.slice(1) || '/'
  },
  push(route) {
    window.history.pushState(null, '', `#${route}`)
    window.dispatchEvent(new PopStateEvent('popstate'))
  },
  replace(route) {
    window.history.replaceState(null, '', `#${route}`)
    window.dispatchEvent(new PopStateEvent('popstate'))
  },
  back() {
    window.history.back()
  },
  listen(listener) {
    const tell = () => listener(appHistory.location)
    window.addEventListener('popstate', tell)
    return () => window.removeEventListener('popstate', tell)
  },
}

/** Shows the scene of a route, from anywhere. */
export function navigateTo(route: string) {
  appHistory.push(route)
}

/** Publishes the history as the global `_history`. */
export function setNavigator(history: AppHistory = appHistory) {
  window._history = history
}
