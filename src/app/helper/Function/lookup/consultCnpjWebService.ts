/*
 * Looks a company up in steps that feed one another: the CNPJ fetches the registry's answer, the
 * postal code in it fetches the address, and the state in that address is needed to ask the Portal
 * for the state registration. The requests therefore run in sequence. A failure in the first two
 * steps is thrown up to the exported function, which logs it and answers an empty record, while a
 * failure in the last one costs only `ie`.
 */
import axios from 'axios'
import { startRecord } from '@/core/shell'
import { normalizeAlphanumeric, onlyNumbers, validateCnpj } from '@/helper/Function/identifiers'
import { server } from '@/sync/client/PortalClient'
import { corsRelayUrl } from './corsRelayUrl'

export interface CompanyRecord {
  cnpj: string
  /** State registration. */
  ie: string
  legalName: string
  fancyName: string
  cep: string
  stateName: string
  stateAbbr: string
  cityName: string
  cityCode: string
  neighborhood: string
  addressStreet: string
  addressNumber: string
  addressComplement: string
}

interface RegistryAnswer {
  cnpj: string
  nome: string
  fantasia: string
  numero: string
  complemento: string
  cep: string
}

interface PostalCodeAnswer {
  cep: string
  estado: string
  uf: string
  localidade: string
  ibge: string
  bairro: string
  logradouro: string
}

/**
 * Counts for each request separately, so the registry and the postal code service alone may take
 * up to 30 s together.
 */
const TIMEOUT_MS = 15_000

/** A company's registration by its CNPJ, from public services; an empty record when anything fails. */
export async function consultCnpjWebService(cnpj: string): Promise<Partial<CompanyRecord>> {
  try {
    // The `await` is needed here: without it a rejection would pass by the `catch` and reach the
    // caller.
    return await consultCompany(normalizeAlphanumeric(cnpj))
  } catch (error) {
    console.error('Falha ao consultar o CNPJ:', error)
    return {}
  }
}

async function consultCompany(cnpj: string): Promise<CompanyRecord> {
  if (!validateCnpj(cnpj)) throw new Error('CNPJ inválido')
  const company = await fetchCompany(cnpj)
  const cep = onlyNumbers(company.cep)
  // Checked before the address is asked for: "01.310-100" is reduced to "01310100" and passes,
  // seven digits end the look-up without a second request.
  if (cep.length !== 8) throw new Error('CEP inválido')
  const address = await fetchAddress(cep)
  // The postal code's answer covers the street and city, so number and complement come from the
  // registry. The state registration is asked for only when the state has two letters.
  return {
    cnpj: company.cnpj,
    ie: address.uf?.length === 2 ? await findStateRegistration(cnpj, address.uf) : '',
    legalName: company.nome,
    fancyName: company.fantasia,
    cep: address.cep,
    stateName: address.estado,
    stateAbbr: address.uf,
    cityName: address.localidade,
    cityCode: address.ibge,
    neighborhood: address.bairro,
    addressStreet: address.logradouro,
    addressNumber: company.numero,
    addressComplement: company.complemento,
  }
}

async function fetchCompany(cnpj: string): Promise<RegistryAnswer> {
  const url = corsRelayUrl(`${startRecord.companyRegistryAddress}/v1/cnpj/${cnpj}`)
  return (await axios.get<RegistryAnswer>(url, { timeout: TIMEOUT_MS })).data
}

async function fetchAddress(cep: string): Promise<PostalCodeAnswer> {
  const url = `${startRecord.postalCodeAddress}/ws/${cep}/json/`
  return (await axios.get<PostalCodeAnswer>(url, { timeout: TIMEOUT_MS })).data
}

/** Empty when the Portal does not tell it: the rest of the record is of use without. */
async function findStateRegistration(cnpj: string, uf: string): Promise<string> {
  try {
    const answer = await server.post<{ ie?: string }>('/ie-by-cnpj', { cnpj, uf }, { timeout: TIMEOUT_MS })
    // The client answers `true` instead of a response while the same question is already in
    // flight, so there is no `data` to read.
    return answer === true ? '' : (answer.data.ie ?? '')
  } catch (error) {
    console.error('Falha ao consultar a inscrição estadual:', error)
    return ''
  }
}
