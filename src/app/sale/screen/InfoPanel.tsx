/*
 * Shows a logo with a phone and a site below it. A reseller's own picture, kept in storage as
 * base64 with its file extension, replaces the product logo and the maker's name; phone and site
 * come from the settings.
 */
import { storage } from '@/core/storage'
import { useAppState } from '@/core/store'
import { normalizeTheme } from '@/core/theme/palettes'
import { parseJson } from '@/helper/Function/json'
import productLogo from '../../../assets/quenvar.svg'
import productLogoWhite from '../../../assets/quenvar-white.svg'

/**
 * Stands in for the reseller field by field: with a phone but an empty website, the reseller's
 * phone appears beside this site.
 */
const MAKER = { name: 'Marrowstead', phone: '(11) 5555-0142', site: 'quenvar.example' }

/** Whose system this is, and whom to call. */
export function InfoPanel() {
  const reseller = useAppState(state => state.HelperSettings.reseller)
  const isLight = useAppState(state => normalizeTheme(state.HelperSettings.general.theme) === 'light')
  // Read again on each render, but nothing here subscribes to storage: a new logo shows only when
  // something else renders the panel.
  const logo = parseJson<{ resellerExtension?: string; resellerContent?: string } | null>(storage.getItem('logo'))
  return (
    <div className="card InfoPanel">
      {logo?.resellerContent ? (
        <img
          className="resellerLogo"
          src={`data:image/${logo.resellerExtension};base64,${logo.resellerContent}`}
          alt="Logotipo da revenda"
        />
      ) : (
        <>
          <img className="quenvarInfoLogo" src={isLight ? productLogo : productLogoWhite} alt="" />
          <div>
            <strong className="quenvarInfoSystem">Quenvar</strong>
            <span className="quenvarInfoBy">por</span> <span className="quenvarInfoDeveloper">{MAKER.name}</span>
          </div>
        </>
      )}
      <div>
        <strong className="quenvarInfoPhone">{reseller?.phone || MAKER.phone}</strong>
        <span className="quenvarInfoSite">{reseller?.website || MAKER.site}</span>
      </div>
    </div>
  )
}
