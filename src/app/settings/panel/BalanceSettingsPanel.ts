/*
 * Describes the settings of the checkout scale, the barcode labels, the self-service scale and the
 * security scale as data. Conditions on the platform, the sale model and other settings decide
 * which cards and fields appear, and they are evaluated anew for each context. The checkout and
 * security scales share their speeds, units, port list and test button, but store their values in
 * separate sections.
 */
import type { ScaleSection } from '@/core/slices/SceneSettings'
import { validateBalanceLabelLayout } from '@/device/scale/scaleLabel'
import { escapeHtml } from '@/helper/Function/text'
import { all, either, isOn, not, onDesktop, sells } from '@/settings/field/conditions'
import {
  alert,
  button,
  check,
  heading,
  number,
  plainOptions,
  type SelectOption,
  type SettingsPanel,
  select,
  text,
  when,
} from '@/settings/field/fields'
import type { PanelContext } from '@/settings/field/PanelContext'
import * as is from '@/type/sale'
import { loadSerialPortOptions, testBalance } from './testBalance'

/**
 * The self-service model passes this too, so it uses the same activation box and connection fields
 * as a checkout.
 */
export const isScalePossible = all(onDesktop, not(sells(is.SALEMODEL_PRICECHECKER)))
const isScaleActive = all(isScalePossible, isOn('balance.active'))
const isBuffetScale = sells(is.SALEMODEL_SELFSERVICESCALE)

const SPEEDS = plainOptions('2400', '4800', '9600')
const UNITS: SelectOption[] = [
  ['3', 'Gramas'],
  ['0', 'Quilogramas'],
]
/**
 * Shared by both scales. Each list puts its own continuous mode in front, and the stored word
 * differs: 'continuous' for the checkout scale, 'default' for the security scale.
 */
const ON_DEMAND: SelectOption[] = [
  ['demand', 'Demanda'],
  ['prt4', 'Demanda Prt4 (Toledo Prix)'],
]

/**
 * The empty first option lets the operator choose no port. A port without a friendly name is
 * listed by its path.
 */
function listPorts({ scene }: PanelContext): SelectOption[] {
  return [['', ''], ...scene.serialPorts.map(({ path, friendlyName }): SelectOption => [path, friendlyName || path])]
}

function testButton(section: ScaleSection) {
  return button('Testar comunicação', () => testBalance(section), {
    icon: 'scale-balanced',
    // A running test of either scale disables both buttons, since they look at the same scene
    // value. The section comparison below shows progress on the button that started it: while
    // 'balance' is tested, the 'securityBalance' button is disabled but not busy.
    isEnabled: ({ scene }) => scene.scaleTest === null,
    isBusy: ({ scene }) => scene.scaleTest?.section === section,
  })
}

/**
 * The activation box stands outside the group that depends on it. Inside, it would disappear once
 * unticked and could not be ticked again.
 */
const CHECKOUT_SCALE = [
  check('balance.active', 'Ativar integração com a balança.', { isShown: isScalePossible }),
  ...when(isScaleActive, [
    select('balance.port', 'Porta', listPorts),
    select('balance.velocity', 'Velocidade', SPEEDS, { isBusy: ({ scene }) => scene.serialPortsLoading }),
    select('balance.protocol', 'Modo de leitura', [['continuous', 'Contínuo'], ...ON_DEMAND]),
    select('balance.decimalsOnReading', 'Medida', UNITS),
    button('Recarregar portas', loadSerialPortOptions, { icon: 'arrows-rotate' }),
    testButton('balance'),
  ]),
]

/**
 * The barcode layout also appears for the self-service scale when label reading is off, because
 * the ticket that model prints uses the same layout. The nested group adds its condition to the
 * outer one: the weight tolerances need the layout fields to be shown, an active scale and the
 * weight check switched on.
 */
const LABELS = [
  check('balance.parseLabel', 'Interpretar código de etiqueta de balança (prefixo 2, 13 dígitos) na venda.'),
  ...when(either(isOn('balance.parseLabel'), isBuffetScale), [
    {
      kind: 'table',
      label: 'Composição do código de barras',
      columns: ['Campo', 'Inicio', 'Tamanho'],
      rows: [
        { name: 'Código do produto', keys: ['balance.codeProductStart', 'balance.codeProductLength'] },
        { name: 'Quantidade', keys: ['balance.codeQuantityStart', 'balance.codeQuantityLength'] },
        { name: 'Valor total', keys: ['balance.codeTotalStart', 'balance.codeTotalLength'] },
      ],
    },
    check('balance.preferEanOverPlu', 'Dar preferência ao EAN em vez do PLU na leitura da etiqueta.'),
    check(
      'balance.warnDuplicateLabel',
      'Avisar quando a mesma etiqueta de balança for lançada duas vezes na mesma venda.',
      { onByDefault: true },
    ),
    ...when(all(isScaleActive, isOn('general.enableBalanceLabelWeightCheck')), [
      heading('Conferência do peso da etiqueta na balança do caixa'),
      number('balance.labelWeightTolerance', 'Tolerância (%)'),
      number('balance.labelWeightToleranceMinGrams', 'Tolerância mínima (g)'),
    ]),
  ]),
]

/**
 * Runs on each evaluation against the working copy, so the message follows the layout while it is
 * being edited. Null means that the layout has no error.
 */
const getLayoutError = ({ settings }: PanelContext) => validateBalanceLabelLayout(settings.balance)

const BUFFET_SCALE = [
  text('balance.selfServiceProductCode', 'Código do produto da refeição por kg (PLU ou EAN)'),
  number('balance.selfServiceTareGrams', 'Tara do prato (g)'),
  number('balance.selfServiceMinNetGrams', 'Peso líquido mínimo para imprimir (g)'),
  alert('Ative a integração com a balança, acima, para este modelo funcionar.', {
    color: 'danger',
    isShown: not(isOn('balance.active')),
  }),
  alert(context => escapeHtml(getLayoutError(context)), {
    color: 'danger',
    // This is checked before the label is resolved, so the message is worked out for display just
    // when there is an error to show.
    isShown: context => getLayoutError(context) !== null,
  }),
  alert(
    'O ticket sai com o valor total no código de barras. Configure a composição do código (acima) igual à do terminal Quenvar que vai ler o ticket no pagamento, com o valor total e o dígito verificador livre na posição 13. O produto precisa ser de balança e vendido por kg, e esse terminal precisa enxergá-lo no cadastro.',
    { color: 'info' },
  ),
]

/**
 * Depends on its own switch and not on the checkout scale's, so either scale can be active without
 * the other.
 */
const SECURITY_SCALE = [
  check('securityBalance.active', 'Ativar balança de segurança neste terminal.'),
  ...when(isOn('securityBalance.active'), [
    select('securityBalance.port', 'Porta', listPorts),
    select('securityBalance.velocity', 'Velocidade', SPEEDS),
    select('securityBalance.protocol', 'Modo de leitura', [['default', 'Contínuo'], ...ON_DEMAND]),
    select('securityBalance.decimalsOnReading', 'Medida', UNITS),
    number('securityBalance.tolerance', 'Tolerância (%)'),
    number('securityBalance.checkIntervalSeconds', 'Intervalo de verificação (seg)'),
    testButton('securityBalance'),
  ]),
]

/**
 * The key names the section mainly edited here, though the last card writes to 'securityBalance'.
 * The first card has no condition of its own, since its label settings also apply where no scale
 * can be connected.
 */
export const BalanceSettingsPanel: SettingsPanel = {
  key: 'balance',
  title: 'Balança',
  icon: 'scale-balanced',
  cards: [
    { title: 'Balança', groups: [CHECKOUT_SCALE, LABELS] },
    { title: 'Balança self-service (restaurante)', isShown: all(onDesktop, isBuffetScale), groups: [BUFFET_SCALE] },
    {
      title: 'Balança de segurança',
      isShown: all(onDesktop, sells(is.SALEMODEL_SELFCHECKOUT), isOn('general.enableSecurityBalance')),
      groups: [SECURITY_SCALE],
    },
  ],
}
