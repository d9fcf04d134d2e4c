/*
 * Shows the form through which a terminal gets its registration: the store's CNPJ, an access
 * token, the terminal's number and its nickname. What is typed goes straight into the
 * SceneInitialSetting slice and comes back from there, so the dispatched thunks get no arguments.
 * Leaving the CNPJ or the token field dispatches loadStoreReferences, and the store selector opens
 * once the slice holds more than one store. The button dispatches registerTerminal and stays
 * locked while connectingServer is true.
 */
import { Button } from '@/core/kit/Button'
import { Particles } from '@/core/kit/Particles'
import { SelectField } from '@/core/kit/SelectField'
import { TextField } from '@/core/kit/TextField'
import { Scene } from '@/core/scene/Scene'
import { SceneInitialSetting } from '@/core/slices/SceneInitialSetting'
import { useAppDispatch, useAppState } from '@/core/store'
import { applyValueGetterMask } from '@/core/valueGetter/applyValueGetterMask'
import { normalizeAlphanumeric, onlyNumbers } from '@/helper/Function/identifiers'
import { BrandLogo } from './BrandLogo'
import { loadStoreReferences, registerTerminal } from './registerTerminal'
import './login.css'

/**
 * An upper limit only: this form sets no minimum and accepts an empty field.
 */
const TERMINAL_NUMBER_LENGTH = 6
/**
 * Normalizes before masking, because the incoming text may already carry the mask's punctuation
 * from the previous keystroke. Letters are kept: 12ABC34501DE35 becomes 12.ABC.345/01DE-35.
 */
const formatCnpj = (text: string) => applyValueGetterMask(normalizeAlphanumeric(text), 'AA.AAA.AAA/AAAA-00')
/**
 * Twelve digits in three groups: 123456789012 becomes 1234-5678-9012.
 */
const formatToken = (text: string) => applyValueGetterMask(onlyNumbers(text), '0000-0000-0000')

/** Makes a new computer a checkout of its store. */
export function InitialSettingScene() {
  const dispatch = useAppDispatch()
  const form = useAppState(state => state.SceneInitialSetting)
  // Each field passes just the key it changes and relies on the reducer to leave the others as
  // they are.
  const change = (data: Partial<typeof form>) => dispatch(SceneInitialSetting.updateReducer(data))
  // Runs on every blur of either field, so it can be dispatched while the other one is still
  // empty, and again with unchanged values.
  const loadStores = () => void dispatch(loadStoreReferences())
  // Reference 001 with the name Centro is offered as "001 - Centro", while the bare reference is
  // what gets stored.
  const stores = form.storeReferenceList.map(({ reference, fancyname }) => ({
    value: reference,
    label: `${reference} - ${fancyname}`,
  }))
  // The empty option put before the stores stands for "none chosen yet". In the terminal number
  // the length limit applies to the raw text and the non-digits go afterwards, so typing 12a4
  // stores 124.
  return (
    <Scene className="EntryScene" showCloseButton showUpdateButton>
      <Particles className="InitialSettingScene">
        <form className="card">
          <div className="fields">
            <h1>Bem vindo ao Quenvar</h1>
            <p>Informe os dados para configurar esse dispositivo.</p>
            <TextField
              label="CNPJ da loja"
              format={formatCnpj}
              value={form.storeCnpj}
              onChange={storeCnpj => change({ storeCnpj })}
              onBlur={loadStores}
              autoFocus
            />
            <TextField
              label="Token de acesso"
              format={formatToken}
              inputMode="numeric"
              value={form.storeToken}
              onChange={storeToken => change({ storeToken })}
              onBlur={loadStores}
            />
            {stores.length > 1 && (
              <SelectField
                label="Referência da loja"
                value={form.storeReference}
                options={[{ value: '', label: 'Selecione a loja' }, ...stores]}
                onChange={storeReference => change({ storeReference })}
              />
            )}
            <div className="terminal">
              <TextField
                label="Número do terminal"
                inputMode="numeric"
                maxLength={TERMINAL_NUMBER_LENGTH}
                value={form.terminalNumber}
                onChange={text => change({ terminalNumber: onlyNumbers(text) })}
              />
              <TextField
                label="Apelido do terminal"
                value={form.terminalNickname}
                onChange={terminalNickname => change({ terminalNickname })}
              />
            </div>
            <Button
              size="lg"
              block
              icon={form.connectingServer ? undefined : 'angles-right'}
              loading={form.connectingServer}
              disabled={form.connectingServer}
              onClick={() => dispatch(registerTerminal())}
            >
              {form.connectingServer ? 'Aguarde...' : 'Confirmar'}
            </Button>
          </div>
          <div className="illustration" aria-hidden="true">
            <BrandLogo allowStoreLogo={false} square />
          </div>
        </form>
      </Particles>
    </Scene>
  )
}
