import type { CategoryId } from '../standins/portal/demo/categories'
import type { Comandas } from '../standins/portal/demo/preSales'
import { DEMO_IFOOD_CODE } from '../standins/portal/outside/ifood'
import type { DemoCommandName } from './demoCommands'

export type DemoShop = {
  /** What its back office sets, section by section. */
  settings: Record<string, Record<string, unknown>>
  /** What a visitor may try. */
  hints: string[]
  /** What he may type into the console to play the other side. */
  commands: DemoCommandName[]
  /** What lies on the scale at the start. */
  grams?: number
  /** The only categories on the menu, in this order. */
  menu?: readonly CategoryId[]
  /** Products of these categories that this shop does not offer. */
  offMenu?: readonly string[]
  /** What the guests have had so far. */
  comandas?: Comandas
}

const COMANDAS = {
  active: true,
  // The kitchen prints what is saved on a comanda, and what is sold without one.
  activeRemotePrinter: true,
  printProductionPlace: 'presale_confirmation',
  generatePreSaleOnFinalizeSale: true,
  generatePreSaleOnlyWithProductionItem: true,
}

/** No money passes here. */
const NO_CASHIER = { active: false }

const RESTAURANT = {
  menu: ['lanches', 'bebidas', 'padaria', 'doces'],
  // 11, 12 and so on are what this terminal calls the orders that it sells without a comanda.
  comandas: {
    2: { 'cafe-expresso': 1, 'bolo-chocolate': 1 },
    3: { 'cafe-expresso': 2, croissant: 1 },
    5: { coxinha: 2, 'refrigerante-lata': 1 },
    7: { hamburguer: 1, 'batata-frita': 1, suco: 1 },
    8: { 'x-salada': 1, 'cerveja-600': 2 },
    9: { pastel: 2, 'agua-gas-500': 2 },
    10: { 'combo-lanche': 1 },
    20: { 'vinho-tinto': 1 },
    21: {},
    22: { 'cafe-expresso': 4, brigadeiro: 4 },
    23: { 'x-salada': 2, 'refrigerante-lata': 2 },
    24: { 'cafe-expresso': 1 },
    25: { 'batata-frita': 1, 'cerveja-lata': 4 },
    26: { coxinha: 4, 'agua-500': 1 },
    27: { 'x-salada': 1, 'batata-frita': 1, 'cha-gelado': 1 },
    28: { sonho: 2, 'cafe-expresso': 2 },
    30: { 'combo-lanche': 2, 'bolo-cenoura': 1 },
    31: { hamburguer: 3, suco: 3 },
    32: { pastel: 3, 'cerveja-lata': 2 },
    33: { hamburguer: 1, 'agua-500': 1 },
    34: { 'combo-lanche': 4, sorvete: 1 },
    36: { coxinha: 1 },
    38: { 'x-salada': 2, suco: 2 },
    41: { pastel: 1, 'refrigerante-lata': 1 },
  },
} satisfies Partial<DemoShop>

/** The shops of `npm start -- --shop <name>`. */
export const DEMO_SHOPS: Record<string, DemoShop> = {
  market: {
    settings: {},
    hints: [
      'Toque numa categoria, ou digite o código 7891000000106 e Enter.',
      'O código 45 pesa o QUEIJO PRATO que está na balança.',
      'Cartões são aprovados sozinhos; o cupom sai neste console.',
    ],
    commands: ['peso', 'pix'],
    grams: 350,
  },
  restaurant: {
    ...RESTAURANT,
    settings: {
      presale: COMANDAS,
      ifood: { active: true, printProductionPlaceOnAccept: true, ...DEMO_IFOOD_CODE },
      food99: { active: true },
    },
    hints: [
      '"Gerenciar pedidos" mostra as comandas abertas; o que se salva nelas sai na cozinha, neste console.',
      'Em Lanches há pizzas de vários sabores e açaí com adicionais.',
      'Os pedidos de entrega chegam em até um minuto; o menu inicial leva ao iFood e à 99Food.',
    ],
    commands: ['pedido', 'recebido', 'pix', 'peso'],
  },
  waiter: {
    ...RESTAURANT,
    settings: {
      general: { saleModel: 'SALEMODEL_PRESALECOLLECTOR' },
      presale: COMANDAS,
    },
    hints: [
      'Toque numa comanda aberta, ou abra outra pelo número, e lance produtos.',
      'Depois de "Concluir", o pedido sai na cozinha, neste console.',
    ],
    commands: ['peso'],
  },
  table: {
    ...RESTAURANT,
    // A guest neither puts a pizza together nor weighs anything.
    offMenu: ['pizza-media', 'pizza-grande', 'refeicao-kg', 'pao-frances', 'pao-queijo'],
    settings: {
      general: { saleModel: 'SALEMODEL_CATALOG' },
      cashier: NO_CASHIER,
      presale: { ...COMANDAS, term: 'mesa', fixedPresaleIdentificator: '40' },
    },
    hints: [
      'Este é o cardápio da mesa 40: toque nos pratos, depois em "Meu pedido".',
      'Um toque longo no logotipo abre o menu dos funcionários.',
    ],
    commands: ['conta'],
  },
  'self-checkout': {
    settings: {
      general: {
        saleModel: 'SALEMODEL_SELFCHECKOUT',
        showProductsCategorized: true,
        enableSecurityBalance: true,
        enableBalanceProductOnSelfCheckout: true,
      },
      securityBalance: { active: true },
    },
    hints: [
      'Toque na tela, depois em "Incluir produto": o refrigerante em lata, em Bebidas, pesa 350 g na sacola.',
      'Com outro peso, o caixa para e chama a supervisora.',
      'Em Hortifruti, a banana pesa o que está na balança, 812 g: com a lata, a sacola fica com 1162 g.',
      'Pague com cartão ou Pix, e leve as compras: "sacola 0" esvazia a sacola.',
    ],
    commands: ['sacola', 'peso', 'pix'],
    grams: 812,
  },
  buffet: {
    settings: {
      general: { saleModel: 'SALEMODEL_SELFSERVICESCALE' },
      balance: {
        selfServiceProductCode: '800',
        selfServiceTareGrams: 300,
        // The ticket's barcode carries the amount, not the weight.
        codeQuantityStart: null,
        codeQuantityLength: null,
        codeTotalStart: 8,
        codeTotalLength: 5,
      },
    },
    hints: ['O prato vazio pesa 300 g: "peso 812" serve um almoço, "peso 0" o retira. O ticket sai neste console.'],
    commands: ['peso'],
  },
  'price-checker': {
    settings: { general: { saleModel: 'SALEMODEL_PRICECHECKER' }, cashier: NO_CASHIER },
    hints: ['Digite o código 7896000110015 e Enter, ou uma parte do nome de um produto.'],
    commands: [],
  },
}
