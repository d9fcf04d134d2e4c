/*
 * Looks up the active triggers for a given place in the sale flow and requests the external link
 * of those meant for this store. Requests are started without being awaited, so the returned
 * promise says nothing about their outcome.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { isJson, parseJson } from '@/helper/Function/json'
import { corsRelayUrl } from '@/helper/Function/lookup/corsRelayUrl'
import { reportError } from '@/helper/Function/report/reportError'

/** Tells the store's own systems what happened here, as the back office asked. */
export function runDocumentTriggers(triggerlocation: string): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const { portalReference } = getState().HelperSettings.store
    const triggers = await db.documenttrigger.where({ status: 'active', triggerlocation }).toArray()
    for (const { iddocumenttrigger, store_reference, actiontype, actionvalue } of triggers) {
      // A trigger without a store reference holds for every store.
      if (store_reference && store_reference !== portalReference) continue
      if (actiontype !== 'execute-external-link') continue
      // Skipping just the unreadable trigger lets the remaining ones still fire.
      if (actionvalue && !isJson(actionvalue)) {
        reportError('low', 'document-trigger', `Gatilho ${iddocumenttrigger} com dados ilegíveis, ignorado.`)
        continue
      }
      // An empty action value becomes an empty link, which openExternalLink ignores for lack of a
      // url.
      openExternalLink(parseJson<ExternalLink>(actionvalue) ?? {})
    }
  }
}

interface ExternalLink {
  method?: string
  url?: string
}

/** Nobody waits for the answer. */
export function openExternalLink({ method = 'get', url }: ExternalLink): void {
  if (!url) return
  // The method is raised here because fetch normalizes the case of common methods but not, for
  // instance, of patch.
  fetch(corsRelayUrl(url), { method: method.toUpperCase() }).catch(error =>
    console.error('Falha ao chamar o endereço externo da venda:', error),
  )
}
