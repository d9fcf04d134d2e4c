import * as v from 'valibot'
import type { MarketplaceIntegration } from '@/delivery/order/MarketplaceIntegration'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { filledText, numberOrNull, textOrNull } from '@/helper/Function/lenientFields'
import { reportError } from '@/helper/Function/report/reportError'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import type { HelperSettings } from '@/type/HelperSettings'
import { readRefusal, sendToMerchantApi } from './merchantApi'

const DEFAULT_LIFE_S = 21_600
/** A token is given up so long before iFood ends it. */
const SAFETY_S = 300
const RENEW_AHEAD_S = 600
const RETRY_PAUSE_MS = 30 * 60_000

const NOT_AUTHORIZED = 'Sem autorização válida no iFood. Reautorize em Configurações → iFood'

const Grant = v.object({ accessToken: filledText, expiresIn: numberOrNull, refreshToken: textOrNull })
type Grant = v.InferOutput<typeof Grant>

const nowInSeconds = () => Math.round(trustedNow().getTime() / 1000)

/** Keeps the terminal authorized at iFood: trades the owner's code for tokens, and renews them. */
export class IFoodAuthorization {
  /** A code works once and refresh tokens rotate: a second grant at the same time would be refused. */
  private runningGrant: Promise<string> | null = null
  private lastRetryAt = 0

  constructor(private readonly integration: MarketplaceIntegration) {}

  /** The token for a call, obtained or renewed first when need be. */
  async getAccessToken(): Promise<string> {
    if (this.runningGrant) return this.runningGrant
    const { accessToken, accessTokenValidity, refreshToken, authorizationCode } = this.settings
    const isExpired = Boolean(refreshToken) && Number(accessTokenValidity) < nowInSeconds()
    if (accessToken && !isExpired) return accessToken
    if ((!isExpired && !authorizationCode) || !this.canRetryAuthorization()) throw new Error(`${NOT_AUTHORIZED}.`)
    return this.runGrant(isExpired ? this.apiOauthRefreshToken() : this.apiOauthToken())
  }

  /** Renews the token ten minutes before it would be used up. */
  async ensureAccessToken(): Promise<void> {
    const { active, operationType, refreshToken, accessTokenValidity } = this.settings
    if (!active || operationType === 'grocery' || !refreshToken) return
    if (Number(accessTokenValidity) - RENEW_AHEAD_S > nowInSeconds()) return
    if (this.runningGrant) await this.runningGrant
    else if (this.canRetryAuthorization()) await this.runGrant(this.apiOauthRefreshToken())
  }

  private get settings() {
    return this.integration.getState().HelperSettings.ifood
  }

  private save(ifood: Partial<HelperSettings['ifood']>): Promise<void> {
    return this.integration.dispatch(saveSettings({ ifood }))
  }

  private runGrant(grant: Promise<Grant>): Promise<string> {
    this.runningGrant = grant
      .then(granted => this.storeAccessToken(granted))
      .finally(() => {
        this.runningGrant = null
      })
    return this.runningGrant
  }

  private apiOauthToken(): Promise<Grant> {
    return this.askForGrant(
      { grantType: 'authorization_code' },
      { authorizationCode: null, authorizationCodeVerifier: null },
    )
  }

  private apiOauthRefreshToken(): Promise<Grant> {
    return this.askForGrant({ grantType: 'refresh_token', refreshToken: this.settings.refreshToken })
  }

  private async askForGrant(fields: object, clearedByRefusal?: Partial<HelperSettings['ifood']>): Promise<Grant> {
    const { clientId, clientSecret, authorizationCode, authorizationCodeVerifier } = this.settings
    const form = { ...fields, clientId, clientSecret, authorizationCode, authorizationCodeVerifier }
    const response = await sendToMerchantApi('post', 'authentication', 'oauth/token', form)
    if (response.status === 200) {
      const grant = v.safeParse(Grant, response.data)
      if (grant.success) return grant.output
    }
    const reason = readRefusal(response).message || `HTTP ${response.status}`
    if (response.status === 400 || response.status === 401)
      await this.markAuthorizationExpired(reason, clearedByRefusal)
    throw new Error(`Erro ao obter token de acesso do iFood:\n${reason}`)
  }

  private async storeAccessToken({ accessToken, expiresIn, refreshToken }: Grant): Promise<string> {
    await this.save({
      accessToken,
      accessTokenValidity: nowInSeconds() + Math.trunc(expiresIn || DEFAULT_LIFE_S) - SAFETY_S,
      refreshToken: refreshToken ?? this.settings.refreshToken,
      authorizationExpired: false,
    })
    return accessToken
  }

  /** After a refusal: one more try at once, then one in half an hour. */
  private canRetryAuthorization(): boolean {
    if (!this.settings.authorizationExpired) return true
    const now = trustedNow().getTime()
    if (now - this.lastRetryAt < RETRY_PAUSE_MS) return false
    this.lastRetryAt = now
    return true
  }

  private async markAuthorizationExpired(reason: string, cleared?: Partial<HelperSettings['ifood']>): Promise<void> {
    const isNews = !this.settings.authorizationExpired
    await this.save({ ...cleared, authorizationExpired: true })
    if (!isNews) return
    this.lastRetryAt = 0
    this.integration.fastMessage(`${NOT_AUTHORIZED} para voltar a receber pedidos.`, 'danger', 15_000)
    reportError('high', 'ifood-sync', `Autorização do iFood inválida ou expirada: ${reason}`)
  }
}
