import { unbuilt } from '../unbuilt'

export interface CompanyRecord {
  cnpj: string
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

/** A company's registration by its CNPJ; an empty record when anything fails. */
export async function consultCnpjWebService(_cnpj: string): Promise<Partial<CompanyRecord>> {
  return unbuilt('consultCnpjWebService')
}
