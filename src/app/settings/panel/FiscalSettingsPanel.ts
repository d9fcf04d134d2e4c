/*
 * Describes the fiscal settings as one card with two groups, one choosing which document a sale or
 * return issues and one holding series and next numbers. The panel has no visibility condition of
 * its own. Field definitions are plain data, except for one option list that is computed from the
 * current settings.
 */
import { alert, check, number, type SettingsPanel, select } from '@/settings/field/fields'

/**
 * Limits shared by both series fields, so models 65 and 55 accept the same whole numbers from 0 to
 * 999.
 */
const SERIES = { whole: true, min: 0, max: 999 }
/**
 * Numbering starts at 1, unlike the series where 0 is valid, and is capped at nine digits.
 */
const NEXT_NUMBER = { whole: true, min: 1, max: 999_999_999, atLeast: 1 }

/**
 * The CNPJ choice builds its options from the context because the `store` label shows what the
 * store's registration currently implies: a truthy `transmit55WhenCnpj` reads "(NF-e)", anything
 * else "(NFC-e)".
 */
const DOCUMENTS = [
  check('fiscal.printDanfe55', 'Imprimir DANFE dos documentos NF-e.'),
  check(
    'fiscal.nfeOnDemandButton',
    'Mostrar o botão NF-e na venda (tecla N). O operador emite NF-e (modelo 55) só quando o cliente pede, para CPF ou CNPJ; apertar de novo volta para NFC-e (cupom).',
  ),
  check(
    'fiscal.transmitSalesInContingency',
    'Transmitir vendas em contingência. As NFC-e são finalizadas direto em contingência, sem esperar a nuvem, e a nuvem transmite na sincronização. A NF-e continua sendo transmitida na hora.',
  ),
  select(
    'fiscal.nfeForCpfMode',
    'NF-e (modelo 55) para cliente com CPF',
    [
      ['disabled', 'Desligado (sempre NFC-e)'],
      ['always', 'Sempre emitir NF-e'],
      ['ask', 'Perguntar a cada venda'],
    ],
    { isWide: true },
  ),
  select(
    'fiscal.nfeForCnpjMode',
    'NF-e (modelo 55) para cliente com CNPJ',
    ({ settings }) => [
      ['store', `Automático, conforme o cadastro da loja (${settings.fiscal.transmit55WhenCnpj ? 'NF-e' : 'NFC-e'})`],
      ['ask', 'Perguntar a cada venda'],
    ],
    { isWide: true },
  ),
  select(
    'fiscal.nfeOnSaleReturnMode',
    'NF-e de devolução (modelo 55) na devolução de venda. Exige a nota da venda autorizada e o cliente identificado (CPF ou CNPJ) com cadastro completo',
    [
      ['disabled', 'Desligado (devolução sem nota fiscal)'],
      ['always', 'Sempre emitir NF-e de devolução'],
      ['ask', 'Perguntar a cada devolução'],
    ],
    { isWide: true },
  ),
]

const NUMBERING = [
  number('fiscal.documentSeries65', 'Série da NFC-e', SERIES),
  number('fiscal.nextDocumentNumber65', 'Nº da próxima NFC-e', NEXT_NUMBER),
  number('fiscal.documentSeries55', 'Série da NF-e', SERIES),
  number('fiscal.nextDocumentNumber55', 'Nº da próxima NF-e', NEXT_NUMBER),
  alert('Dados de série e número são utilizados para contingência.', { color: 'info', icon: 'plug-circle-xmark' }),
]

export const FiscalSettingsPanel: SettingsPanel = {
  key: 'fiscal',
  title: 'Fiscal',
  icon: 'landmark',
  cards: [{ title: 'Fiscal', groups: [DOCUMENTS, NUMBERING] }],
}
