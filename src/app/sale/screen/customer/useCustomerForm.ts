/*
 * Holds the texts of a customer registration and fills them from two look-ups. A valid CNPJ known
 * at the opening of a new registration is looked up once; a CEP is looked up when it reaches full
 * length while the street is still blank. Both answers are merged into the same typed state, and
 * read finally joins that state with the last postal answer into the form to be saved.
 */
import { useEffect, useRef, useState } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { validateCnpj } from '@/helper/Function/identifiers'
import { consultCnpjWebService } from '@/helper/Function/lookup/consultCnpjWebService'
import { joinForecastDate } from '@/order/rules/forecastDate'
import { CEP_LENGTH, type CustomerForm, type CustomerTexts, toCustomerTexts } from '@/payment/customer/customerForm'
import { lookUpPostalCode, type PostalAddress } from '@/payment/portal/lookUpPostalCode'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { describePortalFailure } from '@/sync/client/describePortalFailure'

/**
 * Date and time stay two separate texts while they are typed; read joins them into one delivery
 * forecast.
 */
export interface TypedCustomer extends CustomerTexts {
  instorepickup: boolean
  forecastDate: string
  forecastTime: string
}

/** What stands in the registration during one opening, with the look-ups that fill it. Keys behind a CEP wait for it. */
export function useCustomerForm(isReviewing: boolean) {
  const dispatch = useAppDispatch()
  const reviewed = useAppState(state => state.SceneSale.selectedCustomer)
  const prefill = useAppState(state => state.SceneSale.createCustomerPrefill)
  const salePhone = useAppState(state => state.SceneSale.customerPhone)
  const saleCpfCnpj = useAppState(state => state.SceneSale.customerCpfCnpj)
  // Computed once, so later changes in the store cannot overwrite what is being typed. The prefill
  // is spread last and wins over the sale's own phone and CPF/CNPJ.
  const [initial] = useState(() =>
    toCustomerTexts(isReviewing ? reviewed : { phone: salePhone, cpfcnpj: saleCpfCnpj, ...prefill }),
  )
  const [typed, setTyped] = useState<TypedCustomer>({
    ...initial,
    instorepickup: false,
    forecastDate: '',
    forecastTime: '',
  })
  // A ref, because only read needs it and no drawing depends on it.
  const postalAddress = useRef<PostalAddress | null>(null)
  // Merges into the current state, not the one of the last render, so an answer that arrives late
  // keeps the other fields.
  const change = (fields: Partial<TypedCustomer>) => setTyped(current => ({ ...current, ...fields }))

  async function fillFromRegistry(cnpj: string) {
    const company = await dispatch(underVeil('Consultando CNPJ...', () => consultCnpjWebService(cnpj)))
    // Without a legal name the form stays as it was.
    if (!company.legalName) return
    // In one change: a CEP without its street would be looked up, and that answer has no house number.
    change(
      toCustomerTexts({
        ...initial,
        name: company.legalName,
        rgie: company.ie,
        cep: company.cep,
        statename: company.stateName,
        cityname: company.cityName,
        neighborhood: company.neighborhood,
        address: company.addressStreet,
        addressnumber: company.addressNumber,
        addresscomplement: company.addressComplement,
      }),
    )
  }

  // State, city, neighborhood and street are replaced by the answer, while a typed number or
  // complement survives when the answer has none. Filling the street starts no second look-up, as
  // the effect follows the CEP alone.
  async function fillFromPostalCode(cep: string) {
    try {
      const found = await lookUpPostalCode(cep)
      const { statename, cityname, neighborhood, address } = found
      postalAddress.current = found
      setTyped(current => ({
        ...current,
        ...{ statename, cityname, neighborhood, address },
        addressnumber: found.addressNumber || current.addressnumber,
        addresscomplement: found.addressComplement || current.addresscomplement,
      }))
      document.getElementsByName('addressnumber')[0]?.focus()
    } catch (error) {
      showFastMessage(describePortalFailure(error), 'danger')
      // An emptied CEP ends the effect at its length test, and typing the same CEP again then
      // counts as a change and repeats the look-up.
      change({ cep: '' })
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the form opens
  useEffect(() => {
    // A customer under review keeps his stored data.
    if (!isReviewing && validateCnpj(initial.cpfcnpj)) void fillFromRegistry(initial.cpfcnpj)
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the CEP looks it up
  useEffect(() => {
    // The city's code of another CEP must not travel with this one.
    postalAddress.current = null
    // A street that is already there, as after a full registry answer, makes the look-up needless.
    if (typed.cep.length < CEP_LENGTH || typed.address) return
    void dispatch(runSaleCommand(underVeil('Consultando CEP...', () => fillFromPostalCode(typed.cep))))
  }, [typed.cep])

  // The postal answer is spread first, so typed fields win where both have one, and what only the
  // answer knows still gets through.
  const read = (): CustomerForm => {
    const { forecastDate, forecastTime, ...fields } = typed
    return { ...postalAddress.current, ...fields, deliveryForecast: joinForecastDate(forecastDate, forecastTime) }
  }
  return { typed, change, read }
}
