import { DEMO_MERCHANT } from '../marketplace/ifoodOrders'
import { DEMO_IFOOD_CLIENT } from '../outside/ifood'
import { STORE_LOGO } from './storeLogo'

/** The settings that the back office of the demo store sends to its terminals. */
export const DEMO_SETTINGS = {
  logo: STORE_LOGO,
  store: {
    portalReference: '1',
    socialName: 'Mercado Modelo Comércio de Alimentos Ltda',
    fancyName: 'Mercado Modelo',
    cnpj: '11.222.333/0001-81',
    ie: '111111111111',
    cep: '01001-000',
    stateCode: 35,
    stateName: 'São Paulo',
    stateAbbreviation: 'SP',
    cityCode: '3550308',
    cityName: 'São Paulo',
    neighborhood: 'Centro',
    address: 'Rua das Flores',
    addressNumber: '100',
  },
  fiscal: {
    active: true,
    fiscalEnvironment: 2,
    documentSeries55: '1',
    nextDocumentNumber55: 1,
    documentSeries65: '1',
    nextDocumentNumber65: 1,
    federalAverageTax: 13.45,
    stateAverageTax: 18,
  },
  sound: { volume: 100, playOnInsertProduct: true },
  balance: {
    parseLabel: true,
    codeProductStart: 2,
    codeProductLength: 6,
    codeQuantityStart: 8,
    codeQuantityLength: 5,
  },
  printer: { withdrawalPasswordEnabled: true },
  presale: { sharedAutonumber: true },
  cashier: { active: true },
  waitsale: { active: false },
  ifood: {
    activePortal: true,
    operationType: 'restaurant',
    ...DEMO_IFOOD_CLIENT,
    merchantId: DEMO_MERCHANT.id,
    paymentMethodReference: 'ifood',
    idproductDefault: 'diversos',
  },
  food99: { activePortal: true, autoConfirm: false, paymentMethodReference: 'food99', idproductDefault: 'diversos' },
}
