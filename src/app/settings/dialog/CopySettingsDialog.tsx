/*
 * Lets the user pick another terminal and the sections of its settings to bring into this
 * terminal's working copy. A hook lists the terminals at each opening and holds the chosen store
 * and device, while the dialog holds the ticked sections. Confirming fetches those sections for
 * the chosen device and merges them through changeSettingsValues, then closes. The store only
 * narrows the list of terminals; the copy itself depends on the device and the sections.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { CheckField } from '@/core/kit/CheckField'
import { Modal } from '@/core/kit/Modal'
import { SelectField } from '@/core/kit/SelectField'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { useAppDispatch, useAppState } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { changeSettingsValues, updateSettingsScene } from '@/settings/workingCopy'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import type { SettingsSection } from '@/type/HelperSettings'
import { describeTerminal, fetchSettingsToCopy, fetchTerminals, listStores, type OtherTerminal } from './otherTerminals'

const SECTIONS = [
  { section: 'general', label: 'Geral' },
  { section: 'printer', label: 'Impressora' },
  { section: 'balance', label: 'Balança' },
  { section: 'hotkey', label: 'Teclas de atalho' },
] as const

export function CopySettingsDialog() {
  const dispatch = useAppDispatch()
  const show = useAppState(state => state.SceneSettings.showCopySettings)
  const { terminals, isListing, idstore, chooseStore, iddevice, setIddevice } = useTerminalChoice(show)
  // Starts with all of them ticked. A section ticked again goes to the end: without 'printer' the
  // list is general, balance, hotkey, and ticking it gives general, balance, hotkey, printer.
  const [sections, setSections] = useState<SettingsSection[]>(SECTIONS.map(({ section }) => section))
  const [isCopying, setCopying] = useState(false)

  // The fetch comes first, so a failure leaves the working copy as it was and the dialog open with
  // its choices, ready for another try. While it runs, isCopying disables the confirm button and
  // prevents a second copy.
  const copy = async () => {
    setCopying(true)
    try {
      dispatch(changeSettingsValues(await fetchSettingsToCopy(iddevice, sections)))
      dispatch(updateSettingsScene({ showCopySettings: false }))
      showFastMessage('Configurações copiadas com sucesso!')
    } catch (error) {
      // Escaped because the description of a failure may hold characters that would be read as
      // markup in the message.
      showFastMessage(escapeHtml(describePortalFailure(error)), 'danger')
    } finally {
      setCopying(false)
    }
  }

  const stores = listStores(terminals)
  // An empty idstore means all stores. With '7' chosen, just the terminals whose idstore is
  // exactly '7' remain.
  const offered = terminals.filter(terminal => !idstore || terminal.idstore === idstore)
  const footer = (
    <>
      <Button
        text="Confirmar cópia"
        color="success"
        disabled={!iddevice || isCopying}
        loading={isCopying}
        onClick={copy}
      />
      <Button
        text="Voltar"
        hotkey="Escape"
        onClick={() => dispatch(updateSettingsScene({ showCopySettings: false }))}
      />
    </>
  )
  return (
    <Modal show={show} title="Copiar configurações" className="CopySettingsDialog" footer={footer}>
      {stores.length > 0 && (
        <SelectField
          label="Loja"
          value={idstore}
          options={[{ value: '', label: 'Todas as lojas' }, ...stores]}
          onChange={chooseStore}
        />
      )}
      <SelectField
        label="Terminal a ser copiado"
        value={iddevice}
        loading={isListing}
        options={[
          { value: '', label: '' },
          ...offered.map(terminal => ({ value: terminal.iddevice, label: describeTerminal(terminal) })),
        ]}
        onChange={setIddevice}
      />
      <fieldset>
        <legend className="form-label">Selecione as informações a serem copiadas:</legend>
        {SECTIONS.map(({ section, label }) => (
          <CheckField
            key={section}
            label={label}
            checked={sections.includes(section)}
            onChange={isTicked =>
              setSections(isTicked ? [...sections, section] : sections.filter(other => other !== section))
            }
          />
        ))}
      </fieldset>
    </Modal>
  )
}

/** The terminals are listed anew at each opening, which begins at this terminal's own store. */
function useTerminalChoice(isOpen: boolean) {
  const dispatch = useAppDispatch()
  // Made a text because it is compared with === to the idstore of the listed terminals; a number 7
  // would not equal '7'. A missing reference becomes '', which is also the value for all stores.
  const ownStore = useAppState(state => String(state.HelperSettings.store.portalReference ?? ''))
  const [terminals, setTerminals] = useState<OtherTerminal[]>([])
  const [isListing, setListing] = useState(false)
  const [idstore, setIdstore] = useState('')
  const [iddevice, setIddevice] = useState('')
  // The device is cleared along with the store change: the one chosen before may not belong to the
  // new store, and would stay selected for copying without being among the options.
  const chooseStore = (id: string) => {
    setIdstore(id)
    setIddevice('')
  }
  // An effect event reads the current ownStore without being a dependency of the effect, so a
  // change of that reference does not list the terminals again. When no listed terminal belongs to
  // the own store, the choice falls back to all stores.
  const take = useEffectEvent((listed: OtherTerminal[]) => {
    setTerminals(listed)
    chooseStore(listed.some(terminal => terminal.idstore === ownStore) ? ownStore : '')
  })

  useEffect(() => {
    if (!isOpen) return
    // Belongs to this one opening. The cleanup turns it off, so an answer that arrives after
    // closing neither replaces the list nor resets a choice made in a later opening, and a late
    // failure shows no dialog.
    let isWanted = true
    setListing(true)
    fetchTerminals()
      .then(listed => isWanted && take(listed))
      .catch(error => {
        if (!isWanted) return
        console.error('Os terminais não foram listados:', error)
        dispatch(
          dialogShow({ title: 'Houve uma falha', text: 'Desculpe, houve uma falha ao buscar a lista de terminais.' }),
        )
      })
      .finally(() => isWanted && setListing(false))
    return () => {
      isWanted = false
    }
  }, [dispatch, isOpen])
  return { terminals, isListing, idstore, chooseStore, iddevice, setIddevice }
}
