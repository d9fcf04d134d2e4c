import type { IconDefinition } from '@fortawesome/fontawesome-svg-core'
import { faAppleWhole } from '@fortawesome/free-solid-svg-icons/faAppleWhole'
import { faBabyCarriage } from '@fortawesome/free-solid-svg-icons/faBabyCarriage'
import { faBacon } from '@fortawesome/free-solid-svg-icons/faBacon'
import { faBagShopping } from '@fortawesome/free-solid-svg-icons/faBagShopping'
import { faBasketShopping } from '@fortawesome/free-solid-svg-icons/faBasketShopping'
import { faBeerMugEmpty } from '@fortawesome/free-solid-svg-icons/faBeerMugEmpty'
import { faBellConcierge } from '@fortawesome/free-solid-svg-icons/faBellConcierge'
import { faBlender } from '@fortawesome/free-solid-svg-icons/faBlender'
import { faBook } from '@fortawesome/free-solid-svg-icons/faBook'
import { faBottleDroplet } from '@fortawesome/free-solid-svg-icons/faBottleDroplet'
import { faBottleWater } from '@fortawesome/free-solid-svg-icons/faBottleWater'
import { faBowlFood } from '@fortawesome/free-solid-svg-icons/faBowlFood'
import { faBowlRice } from '@fortawesome/free-solid-svg-icons/faBowlRice'
import { faBox } from '@fortawesome/free-solid-svg-icons/faBox'
import { faBoxOpen } from '@fortawesome/free-solid-svg-icons/faBoxOpen'
import { faBoxTissue } from '@fortawesome/free-solid-svg-icons/faBoxTissue'
import { faBreadSlice } from '@fortawesome/free-solid-svg-icons/faBreadSlice'
import { faBrush } from '@fortawesome/free-solid-svg-icons/faBrush'
import { faBurger } from '@fortawesome/free-solid-svg-icons/faBurger'
import { faCakeCandles } from '@fortawesome/free-solid-svg-icons/faCakeCandles'
import { faCandyCane } from '@fortawesome/free-solid-svg-icons/faCandyCane'
import { faCar } from '@fortawesome/free-solid-svg-icons/faCar'
import { faCarBattery } from '@fortawesome/free-solid-svg-icons/faCarBattery'
import { faCarrot } from '@fortawesome/free-solid-svg-icons/faCarrot'
import { faChampagneGlasses } from '@fortawesome/free-solid-svg-icons/faChampagneGlasses'
import { faCheese } from '@fortawesome/free-solid-svg-icons/faCheese'
import { faCookie } from '@fortawesome/free-solid-svg-icons/faCookie'
import { faCookieBite } from '@fortawesome/free-solid-svg-icons/faCookieBite'
import { faCouch } from '@fortawesome/free-solid-svg-icons/faCouch'
import { faCow } from '@fortawesome/free-solid-svg-icons/faCow'
import { faCubes } from '@fortawesome/free-solid-svg-icons/faCubes'
import { faDove } from '@fortawesome/free-solid-svg-icons/faDove'
import { faDroplet } from '@fortawesome/free-solid-svg-icons/faDroplet'
import { faDrumstickBite } from '@fortawesome/free-solid-svg-icons/faDrumstickBite'
import { faDumbbell } from '@fortawesome/free-solid-svg-icons/faDumbbell'
import { faEgg } from '@fortawesome/free-solid-svg-icons/faEgg'
import { faFaucetDrip } from '@fortawesome/free-solid-svg-icons/faFaucetDrip'
import { faFire } from '@fortawesome/free-solid-svg-icons/faFire'
import { faFireBurner } from '@fortawesome/free-solid-svg-icons/faFireBurner'
import { faFish } from '@fortawesome/free-solid-svg-icons/faFish'
import { faFutbol } from '@fortawesome/free-solid-svg-icons/faFutbol'
import { faGamepad } from '@fortawesome/free-solid-svg-icons/faGamepad'
import { faGem } from '@fortawesome/free-solid-svg-icons/faGem'
import { faGift } from '@fortawesome/free-solid-svg-icons/faGift'
import { faGlasses } from '@fortawesome/free-solid-svg-icons/faGlasses'
import { faGlassWater } from '@fortawesome/free-solid-svg-icons/faGlassWater'
import { faHatCowboy } from '@fortawesome/free-solid-svg-icons/faHatCowboy'
import { faHelmetSafety } from '@fortawesome/free-solid-svg-icons/faHelmetSafety'
import { faHotdog } from '@fortawesome/free-solid-svg-icons/faHotdog'
import { faHouse } from '@fortawesome/free-solid-svg-icons/faHouse'
import { faIceCream } from '@fortawesome/free-solid-svg-icons/faIceCream'
import { faJar } from '@fortawesome/free-solid-svg-icons/faJar'
import { faJarWheat } from '@fortawesome/free-solid-svg-icons/faJarWheat'
import { faKitchenSet } from '@fortawesome/free-solid-svg-icons/faKitchenSet'
import { faLeaf } from '@fortawesome/free-solid-svg-icons/faLeaf'
import { faLemon } from '@fortawesome/free-solid-svg-icons/faLemon'
import { faMartiniGlassCitrus } from '@fortawesome/free-solid-svg-icons/faMartiniGlassCitrus'
import { faMugHot } from '@fortawesome/free-solid-svg-icons/faMugHot'
import { faMugSaucer } from '@fortawesome/free-solid-svg-icons/faMugSaucer'
import { faMusic } from '@fortawesome/free-solid-svg-icons/faMusic'
import { faOilCan } from '@fortawesome/free-solid-svg-icons/faOilCan'
import { faPallet } from '@fortawesome/free-solid-svg-icons/faPallet'
import { faPaw } from '@fortawesome/free-solid-svg-icons/faPaw'
import { faPencil } from '@fortawesome/free-solid-svg-icons/faPencil'
import { faPenRuler } from '@fortawesome/free-solid-svg-icons/faPenRuler'
import { faPepperHot } from '@fortawesome/free-solid-svg-icons/faPepperHot'
import { faPills } from '@fortawesome/free-solid-svg-icons/faPills'
import { faPizzaSlice } from '@fortawesome/free-solid-svg-icons/faPizzaSlice'
import { faPlateWheat } from '@fortawesome/free-solid-svg-icons/faPlateWheat'
import { faPlug } from '@fortawesome/free-solid-svg-icons/faPlug'
import { faPrescriptionBottle } from '@fortawesome/free-solid-svg-icons/faPrescriptionBottle'
import { faPrescriptionBottleMedical } from '@fortawesome/free-solid-svg-icons/faPrescriptionBottleMedical'
import { faPumpSoap } from '@fortawesome/free-solid-svg-icons/faPumpSoap'
import { faPuzzlePiece } from '@fortawesome/free-solid-svg-icons/faPuzzlePiece'
import { faRing } from '@fortawesome/free-solid-svg-icons/faRing'
import { faRug } from '@fortawesome/free-solid-svg-icons/faRug'
import { faScissors } from '@fortawesome/free-solid-svg-icons/faScissors'
import { faScrewdriverWrench } from '@fortawesome/free-solid-svg-icons/faScrewdriverWrench'
import { faSeedling } from '@fortawesome/free-solid-svg-icons/faSeedling'
import { faShirt } from '@fortawesome/free-solid-svg-icons/faShirt'
import { faShoePrints } from '@fortawesome/free-solid-svg-icons/faShoePrints'
import { faSmoking } from '@fortawesome/free-solid-svg-icons/faSmoking'
import { faSnowflake } from '@fortawesome/free-solid-svg-icons/faSnowflake'
import { faSoap } from '@fortawesome/free-solid-svg-icons/faSoap'
import { faSpa } from '@fortawesome/free-solid-svg-icons/faSpa'
import { faSprayCan } from '@fortawesome/free-solid-svg-icons/faSprayCan'
import { faSprayCanSparkles } from '@fortawesome/free-solid-svg-icons/faSprayCanSparkles'
import { faStar } from '@fortawesome/free-solid-svg-icons/faStar'
import { faStore } from '@fortawesome/free-solid-svg-icons/faStore'
import { faSun } from '@fortawesome/free-solid-svg-icons/faSun'
import { faUmbrellaBeach } from '@fortawesome/free-solid-svg-icons/faUmbrellaBeach'
import { faUtensils } from '@fortawesome/free-solid-svg-icons/faUtensils'
import { faWheatAwn } from '@fortawesome/free-solid-svg-icons/faWheatAwn'
import { faWhiskeyGlass } from '@fortawesome/free-solid-svg-icons/faWhiskeyGlass'
import { faWineBottle } from '@fortawesome/free-solid-svg-icons/faWineBottle'
import { faWineGlass } from '@fortawesome/free-solid-svg-icons/faWineGlass'

/**
 * Words that categories are called by, in small letters without accents, misspelt ones included. Of two equally long
 * words in a name the upper one counts.
 */
export const CATEGORY_ICONS: Record<string, IconDefinition> = {
  abracadeira: faScrewdriverWrench,
  acai: faBowlFood,
  acessorio: faGlasses,
  achocolatado: faMugHot,
  acougue: faCow,
  adega: faWineBottle,
  adocante: faCubes,
  agua: faDroplet,
  agulha: faScissors,
  alcoolica: faMartiniGlassCitrus,
  alianca: faRing,
  almoco: faUtensils,
  aluminio: faKitchenSet,
  aneis: faRing,
  anel: faRing,
  arroz: faBowlRice,
  arruela: faScrewdriverWrench,
  automotivo: faCar,
  ave: faDrumstickBite,
  azeite: faBottleDroplet,
  azeitona: faJar,
  bala: faCandyCane,
  bandana: faHatCowboy,
  batata: faBowlFood,
  bateria: faCarBattery,
  bazar: faStore,
  bebe: faBabyCarriage,
  bebida: faGlassWater,
  'bebida fria': faWhiskeyGlass,
  'bebida quente': faMugHot,
  beirute: faBurger,
  beleza: faSpa,
  bermuda: faShirt,
  biscoito: faCookie,
  bola: faFutbol,
  bolacha: faCookieBite,
  bolinho: faCakeCandles,
  bolo: faCakeCandles,
  bomboniere: faCandyCane,
  brigadeiro: faCandyCane,
  brinde: faGift,
  brinquedo: faPuzzlePiece,
  brunch: faBacon,
  bucha: faScrewdriverWrench,
  cabelo: faScissors,
  cafe: faMugSaucer,
  calcado: faShoePrints,
  caldo: faBowlFood,
  camisa: faShirt,
  camiseta: faShirt,
  carne: faCow,
  'carne vegetal': faLeaf,
  carvao: faFire,
  casa: faHouse,
  cereal: faWheatAwn,
  cerveja: faBeerMugEmpty,
  cha: faMugHot,
  charuto: faSmoking,
  chiclete: faCandyCane,
  chips: faBowlFood,
  chocolate: faCookieBite,
  churrasco: faFireBurner,
  cigarro: faSmoking,
  coco: faUmbrellaBeach,
  coelho: faEgg,
  cogumelo: faSeedling,
  combo: faBurger,
  comida: faUtensils,
  confeccao: faScissors,
  confeitaria: faCakeCandles,
  confequicao: faScissors,
  congelado: faSnowflake,
  conserva: faJar,
  conveniencia: faStore,
  copo: faWhiskeyGlass,
  cosmetico: faSprayCanSparkles,
  descatavel: faBoxTissue,
  diverso: faBoxOpen,
  doces: faCandyCane,
  docinho: faCandyCane,
  drink: faMartiniGlassCitrus,
  eletrica: faPlug,
  eletro: faBlender,
  embalagem: faBox,
  enlatado: faJar,
  escolar: faPencil,
  escova: faBrush,
  esporte: faFutbol,
  essencia: faBottleDroplet,
  farinaceo: faWheatAwn,
  farinha: faWheatAwn,
  favorito: faStar,
  farmacia: faPrescriptionBottleMedical,
  feijoada: faBowlFood,
  ferramenta: faScrewdriverWrench,
  festa: faChampagneGlasses,
  floricultura: faSpa,
  fogareiro: faFireBurner,
  frios: faCheese,
  fruta: faAppleWhole,
  furador: faScrewdriverWrench,
  guarnicao: faPlateWheat,
  geral: faBoxOpen,
  granel: faJarWheat,
  hidraulica: faFaucetDrip,
  higiene: faPumpSoap,
  hortifruti: faCarrot,
  hotdog: faHotdog,
  jardim: faSeedling,
  jardinagem: faSeedling,
  jogo: faGamepad,
  lanche: faBurger,
  lanchonete: faBurger,
  lar: faHouse,
  laticinio: faCheese,
  lazer: faUmbrellaBeach,
  leite: faBottleDroplet,
  limpeza: faSprayCan,
  livro: faBook,
  lubrificante: faOilCan,
  macarrao: faBowlFood,
  magazine: faBagShopping,
  manutencao: faScrewdriverWrench,
  marmitex: faBowlFood,
  massa: faPizzaSlice,
  matinal: faMugSaucer,
  medicacao: faPills,
  medicamento: faPills,
  mercearia: faBasketShopping,
  'milk shake': faBlender,
  moleton: faShirt,
  molho: faPepperHot,
  movel: faCouch,
  natural: faLeaf,
  obra: faHelmetSafety,
  oleo: faBottleDroplet,
  outro: faBoxOpen,
  padaria: faBreadSlice,
  pallets: faPallet,
  pao: faBreadSlice,
  papelaria: faPenRuler,
  parafuso: faScrewdriverWrench,
  parmegiana: faPlateWheat,
  pascoa: faEgg,
  passaro: faDove,
  pastel: faBreadSlice,
  peixaria: faFish,
  peixe: faFish,
  perecivel: faAppleWhole,
  perfumaria: faSprayCanSparkles,
  perfume: faSprayCanSparkles,
  pet: faPaw,
  petisco: faDrumstickBite,
  petshop: faPaw,
  pingente: faGem,
  pizza: faPizzaSlice,
  poke: faBowlRice,
  pomada: faPrescriptionBottle,
  porca: faScrewdriverWrench,
  porcao: faBowlFood,
  prato: faPlateWheat,
  prego: faScrewdriverWrench,
  presente: faGift,
  pudim: faIceCream,
  queijo: faCheese,
  racao: faBowlFood,
  refeicao: faUtensils,
  refresco: faGlassWater,
  refrigerante: faBottleWater,
  remedio: faPills,
  restaurante: faUtensils,
  roupa: faShirt,
  sabao: faSoap,
  sabonote: faSoap,
  salada: faLeaf,
  salgadinho: faCookieBite,
  salgado: faDrumstickBite,
  sazonal: faSun,
  servico: faBellConcierge,
  sobremesa: faIceCream,
  som: faMusic,
  sorvete: faIceCream,
  suco: faLemon,
  suplemento: faDumbbell,
  suprimento: faBoxOpen,
  tabacaria: faSmoking,
  tabaco: faSmoking,
  taca: faWineGlass,
  temaki: faFish,
  tempero: faPepperHot,
  textil: faRug,
  torta: faCakeCandles,
  utensilho: faUtensils,
  utensilio: faUtensils,
  utilitario: faKitchenSet,
  vela: faFire,
  vinho: faWineGlass,
  yakisoba: faBowlRice,
}
