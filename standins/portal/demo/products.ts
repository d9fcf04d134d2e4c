/*
 * Holds the demo catalogue as plain data and joins its two lists into one array. store.ts turns
 * that array into product and code rows, and pictures.ts searches it for a drawing. Entries with
 * codes written out come first; the shelves follow, and their codes are derived from their place
 * in the array. Order is therefore part of the data. Comandas, promotions, price lists and pizzas
 * point at products by reference, so a renamed reference has to be followed there too.
 */
import type { ProductRecord } from '@/type/database'
import type { CategoryId } from './categories'
import type { Drawing } from './drawings'

/** A product as the demo store writes it down, with its codes beside it. */
export type DemoProduct = Partial<Omit<ProductRecord, 'comboitems' | 'complementgroups'>> & {
  /**
   * The key that ties the demo data together: it is the reference of the product row, the start of
   * its code references ('suco' gives 'suco-plu') and the file name in its picture address. It has
   * to be unique, because pictures.ts takes the first match. Only unaccented letters, digits,
   * underscores and hyphens will do, or the pattern there won't match and the picture becomes a
   * 404.
   */
  reference: string
  /**
   * Partial makes the fields taken from ProductRecord optional; declaring reference, name and
   * price here makes those three mandatory again. The name is also copied into the lines of the
   * demo comandas.
   */
  name: string
  /**
   * The price of one unit as the product is sold, hence per kilogram where WEIGHED is spread in:
   * 0.5 of queijo-prato at 39.9 comes to 19.95. Zero occurs as well: diversos goes with
   * variable_price, and both pizzas have their prices per flavour in pizzas.ts.
   */
  price: number
  /**
   * Giving either plu or ean13 turns off the generated codes for the product altogether. suco has
   * just plu '108' and gets no EAN-13, while cafe-torrado has just an EAN-13 and gets no plu. A
   * dun14 doesn't count for this. With neither code, the plu becomes 200 plus the index in
   * DEMO_PRODUCTS, which now spans 213 to 280, so a plu written by hand has to stay out of that
   * range.
   */
  plu?: string
  /**
   * Written with all thirteen digits, as store.ts stores it without working out the check digit.
   * For 7896000110015 the first twelve digits, weighted 1 and 3 in turn, add up to 65, so the last
   * digit is 5. A product with neither code gets a generated EAN-13 unless its unit is 'KG'; then
   * it has a plu alone.
   */
  ean13?: string
  /** The code of a pack and how many units it holds. */
  dun14?: readonly [code: string, quantity: number]
  /**
   * What pictures.ts passes to drawPicture. store.ts keeps it off the product row and stores an
   * address in urlphoto instead, which for suco ends in /pictures/suco.svg. Without a picture
   * urlphoto is undefined, and asking for that address gives a 404.
   */
  picture?: Drawing
  /**
   * Left out of ProductRecord above and declared again with a loose element type, so the compiler
   * won't catch a misspelt key in an entry. Each idproductchild has to be the reference of another
   * product here. In combo-lanche these are hamburguer at 12 and suco at 10, together 22 against
   * the combo's own price of 20.
   */
  comboitems?: readonly object[]
  /**
   * As loosely typed as comboitems. The limits stand on the group: 'ponto' has 1 for both
   * minselection and maxselection and is marked grouprequired, 'acai-extras' goes from 0 to 3, and
   * 'borda' gives no minimum. A complement may also name a product, as 'queijo' does with
   * mussarela, and still has a price of its own, 3 in that case.
   */
  complementgroups?: readonly object[]
}

/** Sold by the kilogram, weighed at the counter. */
const WEIGHED = {
  unit: 'KG',
  weight_balance: 1,
  fractional_sale: 1,
  variable_weight: 1,
  // Grams in the bags of a self-checkout.
  securityweight: 1000,
  securityweightcheck: 1,
}
/**
 * Used both as the idproductreturnable of cerveja-600 and as the reference of the bottle's own
 * entry under diversos, so the link between them can't drift apart. The bottle is a product in its
 * own right, priced at 2 beside the 8.9 of the beer.
 */
const RETURNABLE_BOTTLE = 'vasilhame-600'

/** The products that the journeys know by heart. */
const KNOWN: readonly (DemoProduct & { idcategory: CategoryId })[] = [
  {
    reference: 'refrigerante-lata',
    idcategory: 'bebidas',
    name: 'REFRIGERANTE LATA',
    price: 4.5,
    plu: '101',
    ean13: '7891000000106',
    securityweight: 350,
    securityweightcheck: 1,
    dun14: ['17891000000103', 12],
    favorite: 1,
    picture: ['can', '#c4372c'],
  },
  {
    reference: 'queijo-prato',
    idcategory: 'frios',
    name: 'QUEIJO PRATO',
    price: 39.9,
    plu: '45',
    ...WEIGHED,
    picture: ['cheese', '#f2b93b'],
  },
  {
    reference: 'arroz-5kg',
    idcategory: 'mercearia',
    name: 'ARROZ 5KG',
    price: 10,
    plu: '103',
    ean13: '7891000000304',
    securityweight: 5000,
    securityweightcheck: 1,
    dun14: ['37891000000206', 3],
    picture: ['sack', '#3f7cba'],
  },
  {
    reference: 'diversos',
    idcategory: 'diversos',
    name: 'DIVERSOS',
    price: 0,
    variable_price: 1,
    plu: '104',
    dun14: ['47891000000401', 12],
    picture: ['basket', '#8a5a34'],
  },
  {
    reference: 'bala-antiga',
    idcategory: 'doces',
    name: 'BALA ANTIGA',
    price: 0.5,
    active: 0,
    plu: '105',
    picture: ['candy', '#a2447c'],
  },
  {
    reference: 'combo-lanche',
    idcategory: 'lanches',
    name: 'COMBO LANCHE',
    price: 20,
    plu: '106',
    product_type: 'combo',
    comboitems: [
      { idproductchild: 'hamburguer', quantity: 1, applydiscount: true },
      { idproductchild: 'suco', quantity: 1, applydiscount: true },
    ],
    favorite: 1,
    picture: ['meal', '#c4502a'],
  },
  {
    reference: 'hamburguer',
    idcategory: 'lanches',
    name: 'HAMBURGUER',
    price: 12,
    plu: '107',
    picture: ['burger', '#4b8b3b'],
  },
  {
    reference: 'refeicao-kg',
    idcategory: 'lanches',
    name: 'REFEIÇÃO POR KG',
    price: 59.9,
    plu: '800',
    ...WEIGHED,
    picture: ['meal', '#4b8b3b'],
  },
  { reference: 'suco', idcategory: 'bebidas', name: 'SUCO', price: 10, plu: '108', picture: ['glass', '#f08c2e'] },
  {
    reference: 'cafe-torrado',
    idcategory: 'mercearia',
    name: 'Café Torrado 500 g',
    price: 18.9,
    ean13: '7896000110015',
    securityweight: 500,
    securityweightcheck: 0,
    favorite: 1,
    picture: ['pack', '#6b3f24'],
  },
  {
    reference: 'refrigerante-cola',
    idcategory: 'bebidas',
    name: 'Refrigerante Cola 2 L',
    price: 9.49,
    ean13: '7896000110022',
    picture: ['bottle', '#3a2018'],
  },
  {
    reference: 'banana-prata',
    idcategory: 'hortifruti',
    name: 'Banana Prata',
    price: 5.99,
    plu: '123',
    ...WEIGHED,
    favorite: 1,
    picture: ['banana', '#f4cf3f'],
  },
  {
    reference: 'biscoito-agua-sal',
    idcategory: 'doces',
    name: 'Biscoito Água e Sal',
    price: 5,
    // Tiles and labels show it; the sale charges the price, and the store's promotion makes up the difference.
    offer_price: 4,
    ean13: '7896000110039',
    picture: ['biscuits', '#2c6cab'],
  },
]

/** The rest of the shelves, category by category; plu and EAN-13 are given in this order. */
const SHELVES: Record<CategoryId, readonly DemoProduct[]> = {
  bebidas: [
    { reference: 'agua-500', name: 'Água Mineral 500 ml', price: 2.5, favorite: 1, picture: ['bottle', '#9fd3ec'] },
    { reference: 'agua-gas-500', name: 'Água com Gás 500 ml', price: 3, picture: ['bottle', '#6fbf8f'] },
    { reference: 'agua-coco', name: 'Água de Coco 1 L', price: 12.9, picture: ['carton', '#6aa84f'] },
    { reference: 'cha-gelado', name: 'Chá Mate Gelado 1,5 L', price: 8.49, picture: ['bottle', '#b5651d'] },
    { reference: 'suco-laranja', name: 'Suco de Laranja 1 L', price: 11.9, picture: ['carton', '#f08c2e'] },
    { reference: 'suco-uva', name: 'Suco de Uva Integral 1 L', price: 15.9, picture: ['wine', '#5b2a6e'] },
    { reference: 'energetico', name: 'Energético 250 ml', price: 8.99, picture: ['can', '#2f4d8f'] },
    {
      reference: 'cerveja-lata',
      name: 'Cerveja Pilsen 350 ml',
      price: 3.99,
      alcoholic: 1,
      picture: ['can', '#d9a62e'],
    },
    {
      reference: 'cerveja-600',
      name: 'Cerveja Pilsen 600 ml Retornável',
      price: 8.9,
      alcoholic: 1,
      idproductreturnable: RETURNABLE_BOTTLE,
      picture: ['wine', '#7a4a1e'],
    },
    {
      reference: 'vinho-tinto',
      name: 'Vinho Tinto Seco 750 ml',
      price: 34.9,
      alcoholic: 1,
      picture: ['wine', '#6d1f2f'],
    },
  ],
  hortifruti: [
    { reference: 'abacaxi', name: 'Abacaxi Pérola', price: 7.99, picture: ['pineapple', '#e3a72f'] },
    { reference: 'alface', name: 'Alface Crespa', price: 3.49, vegan: 1, organic: 1, picture: ['leaves', '#6aa84f'] },
    { reference: 'batata', name: 'Batata Inglesa', price: 5.99, ...WEIGHED, picture: ['root', '#d8b06a'] },
    { reference: 'cebola', name: 'Cebola', price: 4.99, ...WEIGHED, picture: ['root', '#b86a4b'] },
    { reference: 'cenoura', name: 'Cenoura', price: 4.79, ...WEIGHED, picture: ['carrot', '#ee7f2d'] },
    { reference: 'laranja', name: 'Laranja Pera', price: 4.49, ...WEIGHED, picture: ['fruit', '#f3952c'] },
    { reference: 'limao', name: 'Limão Taiti', price: 5.49, ...WEIGHED, picture: ['fruit', '#7fb53c'] },
    { reference: 'maca', name: 'Maçã Gala', price: 9.99, ...WEIGHED, picture: ['fruit', '#cf3b33'] },
    { reference: 'melancia', name: 'Melancia', price: 2.99, ...WEIGHED, picture: ['melon', '#3f7d3a'] },
    { reference: 'tomate', name: 'Tomate Italiano', price: 8.99, ...WEIGHED, picture: ['fruit', '#d8402f'] },
  ],
  padaria: [
    {
      reference: 'pao-frances',
      name: 'Pão Francês',
      price: 18.9,
      ...WEIGHED,
      favorite: 1,
      picture: ['bread', '#d99a4a'],
    },
    { reference: 'pao-queijo', name: 'Pão de Queijo', price: 42.9, ...WEIGHED, picture: ['buns', '#e8bf5a'] },
    { reference: 'pao-forma', name: 'Pão de Forma 500 g', price: 9.9, picture: ['loaf', '#c98a3e'] },
    { reference: 'bolo-cenoura', name: 'Bolo de Cenoura', price: 22, picture: ['cake', '#f08c2e'] },
    { reference: 'bolo-chocolate', name: 'Bolo de Chocolate', price: 24, picture: ['cake', '#6b3f24'] },
    { reference: 'croissant', name: 'Croissant de Queijo', price: 7.5, picture: ['croissant', '#dd9f45'] },
    { reference: 'sonho', name: 'Sonho com Creme', price: 6.5, picture: ['buns', '#cf8a3a'] },
  ],
  mercearia: [
    { reference: 'acucar', name: 'Açúcar Refinado 1 kg', price: 4.99, picture: ['pack', '#7fa8cf'] },
    { reference: 'azeite', name: 'Azeite Extra Virgem 500 ml', price: 39.9, picture: ['wine', '#6f7d2a'] },
    { reference: 'farinha', name: 'Farinha de Trigo 1 kg', price: 5.49, picture: ['pack', '#d5b98c'] },
    {
      reference: 'feijao',
      name: 'Feijão Carioca 1 kg',
      price: 8.49,
      wholesale_price: 7.49,
      wholesale_quantity: 6,
      picture: ['pack', '#a8653a'],
    },
    { reference: 'macarrao', name: 'Macarrão Espaguete 500 g', price: 4.59, picture: ['pack', '#e0b33c'] },
    { reference: 'molho-tomate', name: 'Molho de Tomate 300 g', price: 3.29, picture: ['jar', '#c8352b'] },
    { reference: 'oleo-soja', name: 'Óleo de Soja 900 ml', price: 7.79, picture: ['bottle', '#eec643'] },
    { reference: 'sal', name: 'Sal Refinado 1 kg', price: 2.99, picture: ['pack', '#5f87a8'] },
  ],
  frios: [
    { reference: 'iogurte', name: 'Iogurte Natural 170 g', price: 3.49, picture: ['tub', '#8fb8de'] },
    { reference: 'leite', name: 'Leite Integral 1 L', price: 5.29, favorite: 1, picture: ['carton', '#3f7cba'] },
    { reference: 'manteiga', name: 'Manteiga com Sal 200 g', price: 11.9, picture: ['tub', '#f0cf5b'] },
    { reference: 'mussarela', name: 'Mussarela Fatiada', price: 49.9, ...WEIGHED, picture: ['cheese', '#f6dc8b'] },
    { reference: 'ovos', name: 'Ovos Brancos 12 un', price: 11.9, picture: ['eggs', '#8d97a5'] },
    { reference: 'presunto', name: 'Presunto Cozido', price: 34.9, ...WEIGHED, picture: ['ham', '#e58d8d'] },
    { reference: 'requeijao', name: 'Requeijão Cremoso 200 g', price: 8.99, picture: ['tub', '#d96b4a'] },
  ],
  lanches: [
    {
      reference: 'acai',
      name: 'Açaí 500 ml',
      price: 16,
      vegetarian: 1,
      complementgroups: [
        {
          idcomplementgroup: 'acai-extras',
          name: 'Adicionais',
          minselection: 0,
          maxselection: 3,
          complements: [
            { idcomplement: 'granola', name: 'Granola', price: 2 },
            { idcomplement: 'leite-po', name: 'Leite em pó', price: 2.5 },
            { idcomplement: 'banana', name: 'Banana', price: 1.5 },
          ],
        },
      ],
      picture: ['bowl', '#5b2a6e'],
    },
    { reference: 'batata-frita', name: 'Batata Frita', price: 15, picture: ['fries', '#c8352b'] },
    { reference: 'cafe-expresso', name: 'Café Expresso', price: 5, favorite: 1, picture: ['cup', '#6b3f24'] },
    { reference: 'coxinha', name: 'Coxinha de Frango', price: 7, favorite: 1, picture: ['drop', '#d08a35'] },
    { reference: 'pastel', name: 'Pastel de Carne', price: 9, picture: ['pastel', '#e0a94c'] },
    { reference: 'pizza-media', name: 'Pizza Média', price: 0, picture: ['pizza', '#c8352b'] },
    {
      reference: 'pizza-grande',
      name: 'Pizza Grande',
      price: 0,
      picture: ['pizza', '#4b8b3b'],
      complementgroups: [
        {
          idcomplementgroup: 'borda',
          name: 'Borda',
          maxselection: 1,
          complements: [
            { idcomplement: 'catupiry', name: 'Catupiry', price: 8 },
            { idcomplement: 'cheddar', name: 'Cheddar', price: 8 },
          ],
        },
      ],
    },
    {
      reference: 'x-salada',
      name: 'X-Salada',
      price: 18,
      complementgroups: [
        {
          idcomplementgroup: 'ponto',
          name: 'Ponto da carne',
          minselection: 1,
          maxselection: 1,
          grouprequired: true,
          complements: [
            { idcomplement: 'ao-ponto', name: 'Ao ponto', price: 0 },
            { idcomplement: 'bem-passado', name: 'Bem passado', price: 0 },
          ],
        },
        {
          idcomplementgroup: 'extras',
          name: 'Extras',
          minselection: 0,
          maxselection: 4,
          complements: [
            { idcomplement: 'bacon', name: 'Bacon', price: 4 },
            { idcomplement: 'ovo', name: 'Ovo', price: 2.5 },
            { idcomplement: 'queijo', idproduct: 'mussarela', name: 'Queijo extra', price: 3 },
          ],
        },
      ],
      picture: ['burger', '#c8352b'],
    },
  ],
  doces: [
    { reference: 'biscoito-recheado', name: 'Biscoito Recheado 130 g', price: 3.49, picture: ['biscuits', '#6b3f24'] },
    { reference: 'brigadeiro', name: 'Brigadeiro', price: 4, picture: ['truffle', '#5a3220'] },
    { reference: 'chocolate', name: 'Chocolate ao Leite 90 g', price: 7.99, picture: ['bar', '#a2447c'] },
    { reference: 'goma', name: 'Bala de Goma 100 g', price: 4.49, picture: ['candy', '#4b8b3b'] },
    { reference: 'pacoca', name: 'Paçoca', price: 1.5, picture: ['truffle', '#c99552'] },
    { reference: 'sorvete', name: 'Sorvete de Creme 1,5 L', price: 24.9, picture: ['icecream', '#e7a1b8'] },
  ],
  limpeza: [
    { reference: 'agua-sanitaria', name: 'Água Sanitária 1 L', price: 4.49, picture: ['cleaner', '#e9e3d0'] },
    { reference: 'amaciante', name: 'Amaciante 2 L', price: 14.9, picture: ['cleaner', '#8aa9e0'] },
    { reference: 'desinfetante', name: 'Desinfetante Pinho 1 L', price: 6.99, picture: ['cleaner', '#5fa055'] },
    { reference: 'detergente', name: 'Detergente Neutro 500 ml', price: 2.79, picture: ['soap', '#e8cf4a'] },
    { reference: 'esponja', name: 'Esponja Dupla Face 3 un', price: 5.49, picture: ['sponge', '#f0c93d'] },
    { reference: 'papel-higienico', name: 'Papel Higiênico 12 rolos', price: 21.9, picture: ['rolls', '#9cc3dd'] },
    { reference: 'sabao-po', name: 'Sabão em Pó 1 kg', price: 13.9, picture: ['box', '#2c6cab'] },
  ],
  diversos: [
    { reference: 'carvao', name: 'Carvão 3 kg', price: 18.9, picture: ['sack', '#3b3f45'] },
    {
      reference: 'embrulho',
      name: 'Embrulho para Presente',
      price: 5,
      item_kind: 'service',
      picture: ['gift', '#a2447c'],
    },
    { reference: 'pilha', name: 'Pilha AA 4 un', price: 16.9, picture: ['battery', '#c98a2e'] },
    { reference: 'sacola', name: 'Sacola Reutilizável', price: 3.5, picture: ['bag', '#4b8b3b'] },
    {
      reference: RETURNABLE_BOTTLE,
      name: 'Vasilhame 600 ml',
      price: 2,
      product_type: 'returnable',
      picture: ['wine', '#9a7a55'],
    },
  ],
}

/**
 * Object.entries keeps the written order of the categories, so the shelves start at index 13,
 * after the thirteen known products, and end with vasilhame-600 at 80. At 13, agua-500 gets plu
 * 213 and EAN-13 7896000200136. Inserting or moving an entry shifts the generated codes of those
 * behind it; adding one at the end of diversos shifts none. store.ts finds the index with indexOf,
 * which compares identity, so it needs the very objects of this array, not copies.
 */
export const DEMO_PRODUCTS: readonly DemoProduct[] = [
  ...KNOWN,
  ...Object.entries(SHELVES).flatMap(([idcategory, products]) => products.map(product => ({ idcategory, ...product }))),
]
