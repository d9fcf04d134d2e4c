/** What the return codes of the card library mean. */

import { TefError } from '@/tef/TefCardResult'

/** The function wants to be called again. */
export const GOES_ON = 10_000

/**
 * Codes arrive as numbers, but property keys are strings: -5 finds '-5'. The `undefined` makes a
 * lookup deal with codes that have no entry.
 */
type Messages = Record<string, string | undefined>

/**
 * Both tables below spread this one. Codes whose wording differs between them, -12 and -42, stand
 * there and not here.
 */
const COMMON: Messages = {
  '-1': 'Módulo não inicializado. O PDV tentou chamar alguma rotina sem antes executar a função configura.',
  '-2': 'Operação cancelada pelo operador.',
  '-3': 'O parâmetro função / modalidade é inexistente/inválido.',
  '-4': 'Falta de memória no PDV.',
  '-5': 'Sem comunicação com o SiTef.',
  '-6': 'Operação cancelada pelo usuário (no pinpad).',
  '-8': 'A CliSiTef não possui a implementação da função necessária, provavelmente está desatualizada (a CliSiTefI é mais recente).',
  '-9': 'A automação chamou a rotina ContinuaFuncaoSiTefInterativo sem antes iniciar uma função iterativa.',
  '-10': 'Algum parâmetro obrigatório não foi passado pela automação comercial.',
  '-13':
    'Documento fiscal não encontrado nos registros da CliSiTef. Retornado em funções de consulta tais como ObtemQuantidadeTransaçõesPendentes.',
  '-15': 'Operação cancelada pela automação comercial.',
  '-20': 'Parâmetro inválido passado para a função.',
  '-21':
    'Utilizada uma palavra proibida, por exemplo SENHA, para coletar dados em aberto no pinpad. Por exemplo na função ObtemDadoPinpadDiretoEx.',
  '-25': 'Erro no Correspondente Bancário: Deve realizar sangria.',
  '-30': 'Erro de acesso ao arquivo. Certifique-se que o usuário que roda a aplicação tem direitos de leitura/escrita.',
  '-40': 'Transação negada pelo servidor SiTef.',
  '-41': 'Dados inválidos.',
  '-43': 'Problema na execução de alguma das rotinas no pinpad.',
  '-50': 'Transação não segura.',
  '-100': 'Erro interno do módulo.',
}

/**
 * Positive codes have a text only in this table. In an interactive function a positive code other
 * than `GOES_ON` is a refusal by the authorizer.
 */
const CONFIGURATION: Messages = {
  ...COMMON,
  '-12':
    'Erro na execução da rotina iterativa. Provavelmente o processo iterativo anterior não foi executado até o final (enquanto o retorno for igual a 10000).',
  '-42': 'Reservado',
  '1': 'Endereço IP inválido ou não resolvido.',
  '2': ' Código da loja inválido.',
  '3': 'Código do terminal inválido.',
  '6': 'Erro na inicialização do TCP/IP.',
  '7': 'Falta de memória.',
  '8': 'Não encontrou a CliSiTef ou ela está com problemas.',
  '9': 'Configuração de servidores SiTef foi excedida.',
  '10': 'Erro de acesso na pasta CliSiTef. Possível falta de permissão para escrita.',
  '11': 'Dados inválidos passados pela automação.',
  '12': 'Modo seguro não ativo. Possível falta de configuração no servidor SiTef do arquivo ".cha".',
  '13': 'Caminho DLL inválido. O caminho completo das bibliotecas está muito grande.',
}

/**
 * Negative codes suffice, because `validarRetornoInterativo` has dealt with zero and the positive
 * ones before it looks here.
 */
const INTERACTIVE: Messages = {
  ...COMMON,
  '-7': 'Reservado.',
  '-12':
    'Erro na execução da rotina iterativa. Provavelmente o processo iterativo anterior não foi executadoaté o final (enquanto o retorno for igual a 10000).',
  '-42': 'Reservado.',
}

/**
 * Gives a text for whatever code it gets and never throws. The caller must know already that the
 * code is a failure: 0 would give "Erro desconhecido. Código 0".
 */
export function getConfigurationMessage(code: number): string {
  return CONFIGURATION[code] ?? `Erro desconhecido. Código ${code}`
}

/**
 * Hands back 0 and `GOES_ON` unchanged, so that the caller can tell whether to call again; other
 * codes throw. For example, 51 gives "Negado pelo autorizador. Código 51", -5 gives "Sem
 * comunicação com o SiTef.", and -999 falls back to the unknown error.
 */
export function validarRetornoInterativo(code: number): number {
  // Must come before the next check, since `GOES_ON` is positive, too.
  if (code === 0 || code === GOES_ON) return code
  if (code > 0) throw new TefError(`Negado pelo autorizador. Código ${code}`)
  throw new TefError(INTERACTIVE[code] ?? `Erro desconhecido. Código ${code}`)
}
