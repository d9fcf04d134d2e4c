/*
 * Builds the general settings card from field lists for the sale screen, display and sale options,
 * plus customer and product lists imported from a sibling module. Conditions on the sale model,
 * platform and other settings decide which fields and options apply. Some fields do more than
 * store their value: `change` callbacks preview the theme and zoom, and `also` callbacks return
 * further settings that must follow the new value. The last group holds the application version
 * and the update check.
 */
import { checkUpdates } from '@/core/scene/checkUpdates'
import { normalizeTheme, THEME_LABELS } from '@/core/theme/palettes'
import { escapeHtml } from '@/helper/Function/text'
import { atCounter, either, isOn, not, onAndroid, onDesktop, sells } from '@/settings/field/conditions'
import {
  button,
  check,
  number,
  type SelectOption,
  type SettingsPanel,
  select,
  slider,
  when,
} from '@/settings/field/fields'
import { previewTheme, previewZoom } from '@/settings/previews'
import { updateSettingsScene } from '@/settings/workingCopy'
import * as is from '@/type/sale'
import { CUSTOMER_OPTIONS, PRODUCT_OPTIONS } from './customerAndProductOptions'
import { hasSellerControl, SellerControlHint } from './SellerControlHint'

/**
 * The optional third element is the condition under which a model is offered: the waiter's and
 * catalogue models depend on their features being active, and the self-service scale on a desktop.
 */
const SALE_MODELS: SelectOption[] = [
  [is.SALEMODEL_TRADITIONAL, 'Modelo tradicional'],
  [is.SALEMODEL_CATEGORIZED, 'Modelo categorizado'],
  [is.SALEMODEL_SELFCHECKOUT, 'Auto-atendimento'],
  [is.SALEMODEL_PRESALECOLLECTOR, 'Comanda digital para o garçom', isOn('presale.active')],
  [is.SALEMODEL_CATALOG, 'Cardápio digital', isOn('catalog.active')],
  [is.SALEMODEL_PRICECHECKER, 'Busca preço'],
  [is.SALEMODEL_SELFSERVICESCALE, 'Balança self-service (restaurante)', onDesktop],
]

/**
 * Fields that make sense for one way of selling are grouped by condition: cancel timeouts go with
 * self-checkout, while change and item limits go with counter use.
 */
const SALE_SCREEN = [
  select('general.saleModel', 'Modelo da tela de vendas', SALE_MODELS, {
    // Selecting a model other than the traditional one also switches off
    // `selectProductBySequential`. The traditional model returns an empty object, so going back to
    // it does not turn the option on again.
    also: model => (model === is.SALEMODEL_TRADITIONAL ? {} : { general: { selectProductBySequential: false } }),
  }),
  select(
    'general.keyboardModel',
    'Modelo de teclado',
    [
      ['', 'Padrão do sistema'],
      ['smak', 'Smak'],
    ],
    { isShown: atCounter },
  ),
  select('general.sceneAfterLogin', 'Tela inicial após o login', [
    ['/Home', 'Home'],
    ['/Sale', 'Venda'],
  ]),
  ...when(sells(is.SALEMODEL_SELFCHECKOUT), [
    number('general.secondsToCancelSaleWithoutProducts', 'Tempo em segundos para cancelar a venda sem produtos'),
    number('general.secondsToCancelSaleWithProducts', 'Tempo em segundos para cancelar a venda com produtos'),
  ]),
  ...when(atCounter, [
    number('general.paymentChangeLimit', 'Limite de troco (R$)'),
    number('general.maxItemQuantity', 'Quantidade máxima por item', { min: 0, placeholder: 'Sem limite' }),
    number('general.maxItemTotal', 'Valor máximo por item (R$)', { min: 0, placeholder: 'Sem limite' }),
    number('general.paymentChangeAutoCloseSeconds', 'Fechar tela de troco após (seg)', {
      min: 0,
      placeholder: 'Não fecha sozinha',
    }),
  ]),
  select('general.theme', 'Tema do aplicativo', Object.entries(THEME_LABELS), {
    shows: normalizeTheme,
    // The select's value is not typed as a string, so it is converted before being passed to the
    // preview.
    change: theme => previewTheme(String(theme)),
  }),
  slider('general.applicationZoom', 'Zoom do aplicativo', {
    min: 50,
    max: 150,
    step: 5,
    // The setting holds a factor while the slider works in percent, so 1.25 is shown as 125.
    // Missing, zero or non-numeric values fall back to 1, giving 100, and rounding hides floating
    // point residue: 1.15 * 100 is slightly below 115.
    shows: factor => Math.round((Number(factor) || 1) * 100),
    change: previewZoom,
  }),
]

/**
 * Two entries depend on the platform in opposite ways: removing animations is left out on Android,
 * while the video acceleration switch needs a desktop.
 */
const DISPLAY = [
  check('general.fullScreen', 'Ativar tela cheia.'),
  check('general.activeVirtualKeyboard', 'Ativar teclado virtual ao focar em um campo.'),
  check('general.showResellerPanel', 'Exibir painel com dados da revenda na tela de vendas.', {
    isShown: sells(is.SALEMODEL_CATEGORIZED),
  }),
  check('general.removeAppAnimations', 'Remover as animações do aplicativo.', { isShown: not(onAndroid) }),
  check(
    'system.disableHardwareAcceleration',
    'Desligar a aceleração de vídeo (use quando a tela fica branca ou pisca; vale a partir da próxima abertura do sistema).',
    { isShown: onDesktop },
  ),
  check(
    'general.useCommaForCents',
    'Usar vírgula para informar os centavos ao digitar valores, em vez de começar sempre pelos centavos.',
  ),
  button('Definir teclas de atalho', () => updateSettingsScene({ showHotkeys: true }), {
    icon: 'keyboard',
    isWide: true,
    isShown: atCounter,
  }),
]

const SALE_OPTIONS = [
  ...when(atCounter, [
    check('general.showFinishSaleButtonOnSumaryPanel', 'Exibir botão de finalizar venda ao lado do total.'),
    check('general.active10PercentButton', 'Ativar botão para 10% de acréscimo no final da venda.', {
      // Unticking clears both automatic 10% settings, since their boxes are tied to this one and
      // would otherwise stay on with no visible way to change them. Ticking returns an empty
      // object and leaves them alone.
      also: isTicked =>
        isTicked ? {} : { general: { autoAplly10Percent: false, autoApply10PercentOnlyPreSale: false } },
    }),
    ...when(isOn('general.active10PercentButton'), [
      check('general.autoAplly10Percent', 'Aplicar 10% de acréscimo automaticamente.', {
        // Same rule one level down: the restriction to presales has no meaning without the
        // automatic surcharge, so it is cleared with it.
        also: isTicked => (isTicked ? {} : { general: { autoApply10PercentOnlyPreSale: false } }),
      }),
      check('general.autoApply10PercentOnlyPreSale', 'Aplicar os 10% automáticos somente em comandas.', {
        isShown: isOn('general.autoAplly10Percent'),
      }),
    ]),
    check('pricelist.askPriceListEverySale', 'Escolher tabela de preço no inicio da venda.', {
      isShown: isOn('pricelist.active'),
    }),
  ]),
  ...when(either(atCounter, sells(is.SALEMODEL_SELFCHECKOUT)), [
    check('general.askUserSellerOnStartSale', 'Perguntar vendedor ao passar primeiro produto.', {
      isEnabled: hasSellerControl,
    }),
    check('general.userSellerIsRequired', 'Obrigar informar o vendedor na venda.', { isEnabled: hasSellerControl }),
    SellerControlHint,
  ]),
]

/**
 * The click handler is wrapped in a function so that the check runs on the press, with its
 * argument fixed to `true`, and not while the module loads.
 */
const VERSION_LINE = button(
  context => (context.isAndroid ? 'Atualizar' : 'Verificar atualizações'),
  () => checkUpdates(true),
  {
    // The caption contains markup, so the version is escaped before it is placed inside the bold
    // tag.
    caption: context => `Versão do aplicativo: <b>${escapeHtml(context.version)}</b>`,
    icon: 'cloud-arrow-up',
    isWide: true,
  },
)

/**
 * Sale screen and display fields are spread into one group, while the other lists stay groups of
 * their own. The single version button needs its own array because a group is a list of fields.
 */
export const GeneralSettingsPanel: SettingsPanel = {
  key: 'general',
  title: 'Geral',
  icon: 'sliders',
  cards: [
    {
      title: 'Geral',
      groups: [[...SALE_SCREEN, ...DISPLAY], SALE_OPTIONS, CUSTOMER_OPTIONS, PRODUCT_OPTIONS, [VERSION_LINE]],
    },
  ],
}
