/*
 * Holds fixed records in one object, keyed by table name, so that a table is found by its key and
 * its rows come as a plain list. Rows refer to each other and to other demo data by plain text
 * ids: the service order and the purchase both name the customer 'joana', and the stock names
 * products. Nothing here checks those links, so an id that is renamed must be renamed everywhere.
 * Totals are written out by hand next to the lines that they sum up: the purchase's 78 is 2 × 9 +
 * 7.5 + 3 × 0.5 + 51, and has to be changed together with its items.
 */
import type { Row } from '../tables'

/** What only the back office keeps: the terminals ask for it when they need it. */
export const DEMO_BACK_OFFICE: Record<string, Row[]> = {
  productionplace: [{ reference: 'cozinha', name: 'Cozinha', address: 'localhost' }],

  // Codes that the terminals don't have, one for each reason.
  codestatus: [
    { code: '901', reason: 'no-price', name: 'CAFETEIRA ITALIANA' },
    { code: '902', reason: 'variation-parent', name: 'CAMISETA LISA' },
    { code: '903', reason: 'inactive', name: 'GELATINA ANTIGA' },
    { code: '904', reason: 'eligible', name: 'SUCO DE CAJU 1 L' },
  ],

  // Products without a record are not counted.
  stock: [
    { idproduct: 'refrigerante-lata', quantity: 240 },
    { idproduct: 'cafe-torrado', quantity: 36 },
    { idproduct: 'arroz-5kg', quantity: 18 },
    { idproduct: 'biscoito-agua-sal', quantity: 0 },
  ],

  returnablecontrol: [
    {
      idreturnablecontrol: 'vale-1001',
      sequential: 1001,
      movetype: 'in',
      created: '2025-01-02 11:00:00',
      idproduct: 'vasilhame-600',
      productname: 'Vasilhame 600 ml',
      quantity: 6,
      used: 0,
      returned: 0,
      note: null,
      price: 2,
    },
  ],

  // What customers bought before the first terminal was set up. Only the rice can be sold again as it was.
  purchase: [
    {
      iddocument: 'compra-joana',
      idcustomer: 'joana',
      realizeddate: '2025-01-02',
      totaldocument: 78,
      items: [
        { idproduct: 'arroz-5kg', productname: 'ARROZ 5KG', quantity: 2, unit: 'UN', price: 9 },
        { idproduct: 'diversos', productname: 'DIVERSOS', quantity: 1, unit: 'UN', price: 7.5 },
        { idproduct: 'bala-antiga', productname: 'BALA ANTIGA', quantity: 3, unit: 'UN', price: 0.5 },
        { idproduct: 'pizza-grande', productname: 'Pizza Grande', quantity: 1, unit: 'UN', price: 51 },
      ],
    },
  ],

  voucher: [{ code: 'MODELO10' }],

  // The public look-ups.
  company: [
    {
      cnpj: '44555666000181',
      nome: 'PADARIA DO SOL LTDA',
      fantasia: 'PADARIA DO SOL',
      numero: '150',
      complemento: '',
      cep: '01.001-000',
    },
  ],
  postalcode: [
    {
      cep: '01001000',
      estado: 'São Paulo',
      uf: 'SP',
      localidade: 'São Paulo',
      ibge: '3550308',
      bairro: 'Centro',
      logradouro: 'Rua das Flores',
    },
    {
      cep: '01310100',
      estado: 'São Paulo',
      uf: 'SP',
      localidade: 'São Paulo',
      ibge: '3550308',
      bairro: 'Bela Vista',
      logradouro: 'Avenida Paulista',
    },
  ],

  serviceorder: [
    {
      idserviceorder: 'os-501',
      code: '501',
      customername: 'Joana Alves',
      customeritemdescription: 'Cesta de Natal',
      totalserviceorder: 42.8,
      iduserseller: 'caio',
      usersellername: 'Caio Lima',
      customer: { idcustomer: 'joana', name: 'Joana Alves', cpfcnpj: '248.153.602-94', persontype: 'F' },
      items: [
        serviceItem(1, 'embrulho', 'Embrulho para Presente', 'service', 1, 5),
        serviceItem(2, 'cafe-torrado', 'Café Torrado 500 g', 'product', 2, 18.9),
      ],
    },
  ],

  customerorder: [
    {
      idcustomerorder: 'encomenda-301',
      code: '301',
      customername: 'Pedro Rocha',
      customerphone: '(11) 98888-1002',
      customercpfcnpj: '316.749.250-34',
      forecastdate: '',
      forecasttime: '',
      note: 'Escrever "Parabéns, Bia"',
      products: [{ productname: 'Bolo de Chocolate', quantity: 1, saleunit: 'UN' }],
      productsummary: '1 UN Bolo de Chocolate',
      status: 'open',
      balance: 10,
    },
  ],
}

/**
 * Fills in an item of the service order from the few values that differ. It can be called in the
 * constant above because a function declaration is hoisted; an arrow function in a const down here
 * would not be ready yet.
 */
function serviceItem(
  sequential: number,
  idproduct: string,
  productname: string,
  itemkind: string,
  quantity: number,
  unitprice: number,
): Row {
  // The id has the order's own 'os-501' built in, so the sequential must be unique within that
  // order, and items for a second order would need another prefix. The total is rounded to whole
  // cents, which removes floating-point remainders: 1 × 5 gives 5 and 2 × 18.9 gives 37.8,
  // together the 42.8 that the order states as its total.
  return {
    idserviceorderitem: `os-501-${sequential}`,
    sequential,
    idproduct,
    productname,
    productreference: idproduct,
    itemkind,
    quantity,
    unitprice,
    totaldiscount: 0,
    totalsurcharge: 0,
    totalitem: Math.round(quantity * unitprice * 100) / 100,
  }
}
