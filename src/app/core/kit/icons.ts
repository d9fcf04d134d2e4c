import { faArrowDown } from '@fortawesome/free-solid-svg-icons/faArrowDown'
import { faArrowLeft } from '@fortawesome/free-solid-svg-icons/faArrowLeft'
import { faArrowRight } from '@fortawesome/free-solid-svg-icons/faArrowRight'
import { faArrowRotateLeft } from '@fortawesome/free-solid-svg-icons/faArrowRotateLeft'
import { faArrowsRotate } from '@fortawesome/free-solid-svg-icons/faArrowsRotate'
import { faArrowUp } from '@fortawesome/free-solid-svg-icons/faArrowUp'
import { faBagShopping } from '@fortawesome/free-solid-svg-icons/faBagShopping'
import { faBan } from '@fortawesome/free-solid-svg-icons/faBan'
import { faBarcode } from '@fortawesome/free-solid-svg-icons/faBarcode'
import { faBars } from '@fortawesome/free-solid-svg-icons/faBars'
import { faBasketShopping } from '@fortawesome/free-solid-svg-icons/faBasketShopping'
import { faBellConcierge } from '@fortawesome/free-solid-svg-icons/faBellConcierge'
import { faBoltLightning } from '@fortawesome/free-solid-svg-icons/faBoltLightning'
import { faBowlFood } from '@fortawesome/free-solid-svg-icons/faBowlFood'
import { faBox } from '@fortawesome/free-solid-svg-icons/faBox'
import { faBoxesPacking } from '@fortawesome/free-solid-svg-icons/faBoxesPacking'
import { faBoxesStacked } from '@fortawesome/free-solid-svg-icons/faBoxesStacked'
import { faBurger } from '@fortawesome/free-solid-svg-icons/faBurger'
import { faCalendar } from '@fortawesome/free-solid-svg-icons/faCalendar'
import { faCalendarDays } from '@fortawesome/free-solid-svg-icons/faCalendarDays'
import { faCamera } from '@fortawesome/free-solid-svg-icons/faCamera'
import { faCartShopping } from '@fortawesome/free-solid-svg-icons/faCartShopping'
import { faCashRegister } from '@fortawesome/free-solid-svg-icons/faCashRegister'
import { faChartBar } from '@fortawesome/free-solid-svg-icons/faChartBar'
import { faChartColumn } from '@fortawesome/free-solid-svg-icons/faChartColumn'
import { faCheck } from '@fortawesome/free-solid-svg-icons/faCheck'
import { faCheckToSlot } from '@fortawesome/free-solid-svg-icons/faCheckToSlot'
import { faChevronDown } from '@fortawesome/free-solid-svg-icons/faChevronDown'
import { faChevronLeft } from '@fortawesome/free-solid-svg-icons/faChevronLeft'
import { faChevronRight } from '@fortawesome/free-solid-svg-icons/faChevronRight'
import { faChevronUp } from '@fortawesome/free-solid-svg-icons/faChevronUp'
import { faCircle } from '@fortawesome/free-solid-svg-icons/faCircle'
import { faCircleCheck } from '@fortawesome/free-solid-svg-icons/faCircleCheck'
import { faCircleInfo } from '@fortawesome/free-solid-svg-icons/faCircleInfo'
import { faCircleMinus } from '@fortawesome/free-solid-svg-icons/faCircleMinus'
import { faCirclePlus } from '@fortawesome/free-solid-svg-icons/faCirclePlus'
import { faClipboardCheck } from '@fortawesome/free-solid-svg-icons/faClipboardCheck'
import { faClipboardList } from '@fortawesome/free-solid-svg-icons/faClipboardList'
import { faClock } from '@fortawesome/free-solid-svg-icons/faClock'
import { faClockRotateLeft } from '@fortawesome/free-solid-svg-icons/faClockRotateLeft'
import { faCloud } from '@fortawesome/free-solid-svg-icons/faCloud'
import { faCloudArrowUp } from '@fortawesome/free-solid-svg-icons/faCloudArrowUp'
import { faCoins } from '@fortawesome/free-solid-svg-icons/faCoins'
import { faCommentDots } from '@fortawesome/free-solid-svg-icons/faCommentDots'
import { faCopy } from '@fortawesome/free-solid-svg-icons/faCopy'
import { faCreditCard } from '@fortawesome/free-solid-svg-icons/faCreditCard'
import { faDeleteLeft } from '@fortawesome/free-solid-svg-icons/faDeleteLeft'
import { faDollarSign } from '@fortawesome/free-solid-svg-icons/faDollarSign'
import { faDoorOpen } from '@fortawesome/free-solid-svg-icons/faDoorOpen'
import { faDownload } from '@fortawesome/free-solid-svg-icons/faDownload'
import { faEllipsis } from '@fortawesome/free-solid-svg-icons/faEllipsis'
import { faEnvelope } from '@fortawesome/free-solid-svg-icons/faEnvelope'
import { faEye } from '@fortawesome/free-solid-svg-icons/faEye'
import { faEyeSlash } from '@fortawesome/free-solid-svg-icons/faEyeSlash'
import { faFileInvoice } from '@fortawesome/free-solid-svg-icons/faFileInvoice'
import { faFileInvoiceDollar } from '@fortawesome/free-solid-svg-icons/faFileInvoiceDollar'
import { faFilter } from '@fortawesome/free-solid-svg-icons/faFilter'
import { faFloppyDisk } from '@fortawesome/free-solid-svg-icons/faFloppyDisk'
import { faGear } from '@fortawesome/free-solid-svg-icons/faGear'
import { faGears } from '@fortawesome/free-solid-svg-icons/faGears'
import { faGlobe } from '@fortawesome/free-solid-svg-icons/faGlobe'
import { faHand } from '@fortawesome/free-solid-svg-icons/faHand'
import { faHandPointRight } from '@fortawesome/free-solid-svg-icons/faHandPointRight'
import { faHandPointUp } from '@fortawesome/free-solid-svg-icons/faHandPointUp'
import { faHandshake } from '@fortawesome/free-solid-svg-icons/faHandshake'
import { faHeart } from '@fortawesome/free-solid-svg-icons/faHeart'
import { faHourglassHalf } from '@fortawesome/free-solid-svg-icons/faHourglassHalf'
import { faHouse } from '@fortawesome/free-solid-svg-icons/faHouse'
import { faIdCard } from '@fortawesome/free-solid-svg-icons/faIdCard'
import { faInfo } from '@fortawesome/free-solid-svg-icons/faInfo'
import { faJugDetergent } from '@fortawesome/free-solid-svg-icons/faJugDetergent'
import { faKey } from '@fortawesome/free-solid-svg-icons/faKey'
import { faKeyboard } from '@fortawesome/free-solid-svg-icons/faKeyboard'
import { faLandmark } from '@fortawesome/free-solid-svg-icons/faLandmark'
import { faLayerGroup } from '@fortawesome/free-solid-svg-icons/faLayerGroup'
import { faList } from '@fortawesome/free-solid-svg-icons/faList'
import { faLocationDot } from '@fortawesome/free-solid-svg-icons/faLocationDot'
import { faLock } from '@fortawesome/free-solid-svg-icons/faLock'
import { faMagnifyingGlass } from '@fortawesome/free-solid-svg-icons/faMagnifyingGlass'
import { faMessage } from '@fortawesome/free-solid-svg-icons/faMessage'
import { faMinus } from '@fortawesome/free-solid-svg-icons/faMinus'
import { faMoneyBill } from '@fortawesome/free-solid-svg-icons/faMoneyBill'
import { faMoneyBillTransfer } from '@fortawesome/free-solid-svg-icons/faMoneyBillTransfer'
import { faMoneyBillWave } from '@fortawesome/free-solid-svg-icons/faMoneyBillWave'
import { faMotorcycle } from '@fortawesome/free-solid-svg-icons/faMotorcycle'
import { faNoteSticky } from '@fortawesome/free-solid-svg-icons/faNoteSticky'
import { faPaperPlane } from '@fortawesome/free-solid-svg-icons/faPaperPlane'
import { faPenToSquare } from '@fortawesome/free-solid-svg-icons/faPenToSquare'
import { faPercent } from '@fortawesome/free-solid-svg-icons/faPercent'
import { faPhone } from '@fortawesome/free-solid-svg-icons/faPhone'
import { faPizzaSlice } from '@fortawesome/free-solid-svg-icons/faPizzaSlice'
import { faPlay } from '@fortawesome/free-solid-svg-icons/faPlay'
import { faPlus } from '@fortawesome/free-solid-svg-icons/faPlus'
import { faPowerOff } from '@fortawesome/free-solid-svg-icons/faPowerOff'
import { faPrint } from '@fortawesome/free-solid-svg-icons/faPrint'
import { faQrcode } from '@fortawesome/free-solid-svg-icons/faQrcode'
import { faReceipt } from '@fortawesome/free-solid-svg-icons/faReceipt'
import { faRightFromBracket } from '@fortawesome/free-solid-svg-icons/faRightFromBracket'
import { faRightLeft } from '@fortawesome/free-solid-svg-icons/faRightLeft'
import { faRotateLeft } from '@fortawesome/free-solid-svg-icons/faRotateLeft'
import { faRotateRight } from '@fortawesome/free-solid-svg-icons/faRotateRight'
import { faScaleBalanced } from '@fortawesome/free-solid-svg-icons/faScaleBalanced'
import { faScaleUnbalanced } from '@fortawesome/free-solid-svg-icons/faScaleUnbalanced'
import { faScrewdriverWrench } from '@fortawesome/free-solid-svg-icons/faScrewdriverWrench'
import { faServer } from '@fortawesome/free-solid-svg-icons/faServer'
import { faShuffle } from '@fortawesome/free-solid-svg-icons/faShuffle'
import { faSliders } from '@fortawesome/free-solid-svg-icons/faSliders'
import { faSpinner } from '@fortawesome/free-solid-svg-icons/faSpinner'
import { faSquareCheck } from '@fortawesome/free-solid-svg-icons/faSquareCheck'
import { faSquarePlus } from '@fortawesome/free-solid-svg-icons/faSquarePlus'
import { faStar } from '@fortawesome/free-solid-svg-icons/faStar'
import { faStop } from '@fortawesome/free-solid-svg-icons/faStop'
import { faStore } from '@fortawesome/free-solid-svg-icons/faStore'
import { faTag } from '@fortawesome/free-solid-svg-icons/faTag'
import { faThumbsDown } from '@fortawesome/free-solid-svg-icons/faThumbsDown'
import { faThumbsUp } from '@fortawesome/free-solid-svg-icons/faThumbsUp'
import { faTrash } from '@fortawesome/free-solid-svg-icons/faTrash'
import { faTrashCan } from '@fortawesome/free-solid-svg-icons/faTrashCan'
import { faTriangleExclamation } from '@fortawesome/free-solid-svg-icons/faTriangleExclamation'
import { faTruck } from '@fortawesome/free-solid-svg-icons/faTruck'
import { faUnlock } from '@fortawesome/free-solid-svg-icons/faUnlock'
import { faUpload } from '@fortawesome/free-solid-svg-icons/faUpload'
import { faUser } from '@fortawesome/free-solid-svg-icons/faUser'
import { faUserLock } from '@fortawesome/free-solid-svg-icons/faUserLock'
import { faUserPlus } from '@fortawesome/free-solid-svg-icons/faUserPlus'
import { faUserSlash } from '@fortawesome/free-solid-svg-icons/faUserSlash'
import { faUsers } from '@fortawesome/free-solid-svg-icons/faUsers'
import { faUserTie } from '@fortawesome/free-solid-svg-icons/faUserTie'
import { faUtensils } from '@fortawesome/free-solid-svg-icons/faUtensils'
import { faVolumeHigh } from '@fortawesome/free-solid-svg-icons/faVolumeHigh'
import { faWeightScale } from '@fortawesome/free-solid-svg-icons/faWeightScale'
import { faWifi } from '@fortawesome/free-solid-svg-icons/faWifi'
import { faXmark } from '@fortawesome/free-solid-svg-icons/faXmark'

/** The glyphs that the scenes name, at hand from the first moment; any other name of the set is loaded when it is asked for. */
export const ICONS = {
  'arrow-down': faArrowDown,
  'arrow-left': faArrowLeft,
  'arrow-right': faArrowRight,
  'arrow-up': faArrowUp,
  'arrows-rotate': faArrowsRotate,
  backspace: faDeleteLeft,
  'bag-shopping': faBagShopping,
  ban: faBan,
  barcode: faBarcode,
  bars: faBars,
  'basket-shopping': faBasketShopping,
  'bell-concierge': faBellConcierge,
  'bolt-lightning': faBoltLightning,
  'bowl-food': faBowlFood,
  box: faBox,
  'boxes-packing': faBoxesPacking,
  'boxes-stacked': faBoxesStacked,
  burger: faBurger,
  calendar: faCalendar,
  'calendar-days': faCalendarDays,
  camera: faCamera,
  'cart-shopping': faCartShopping,
  'cash-register': faCashRegister,
  'chart-bar': faChartBar,
  'chart-column': faChartColumn,
  check: faCheck,
  'check-circle': faCircleCheck,
  'check-to-slot': faCheckToSlot,
  'chevron-down': faChevronDown,
  'chevron-left': faChevronLeft,
  'chevron-right': faChevronRight,
  'chevron-up': faChevronUp,
  circle: faCircle,
  'clipboard-list': faClipboardList,
  clock: faClock,
  cloud: faCloud,
  'cloud-arrow-up': faCloudArrowUp,
  cog: faGear,
  cogs: faGears,
  coins: faCoins,
  'comment-dots': faCommentDots,
  copy: faCopy,
  'credit-card': faCreditCard,
  'delete-left': faDeleteLeft,
  'dollar-sign': faDollarSign,
  'door-open': faDoorOpen,
  download: faDownload,
  edit: faPenToSquare,
  ellipsis: faEllipsis,
  'ellipsis-h': faEllipsis,
  envelope: faEnvelope,
  'exchange-alt': faRightLeft,
  eye: faEye,
  'eye-slash': faEyeSlash,
  'file-invoice': faFileInvoice,
  'file-invoice-dollar': faFileInvoiceDollar,
  filter: faFilter,
  globe: faGlobe,
  hand: faHand,
  'hand-point-right': faHandPointRight,
  'hand-point-up': faHandPointUp,
  handshake: faHandshake,
  heart: faHeart,
  history: faClockRotateLeft,
  home: faHouse,
  'hourglass-half': faHourglassHalf,
  'id-card': faIdCard,
  info: faInfo,
  'info-circle': faCircleInfo,
  key: faKey,
  keyboard: faKeyboard,
  landmark: faLandmark,
  'layer-group': faLayerGroup,
  list: faList,
  lock: faLock,
  'magnifying-glass': faMagnifyingGlass,
  'map-marker-alt': faLocationDot,
  message: faMessage,
  minus: faMinus,
  'minus-circle': faCircleMinus,
  'money-bill': faMoneyBill,
  'money-bill-transfer': faMoneyBillTransfer,
  'money-bill-wave': faMoneyBillWave,
  motorcycle: faMotorcycle,
  'note-sticky': faNoteSticky,
  'paper-plane': faPaperPlane,
  'pen-to-square': faPenToSquare,
  percent: faPercent,
  phone: faPhone,
  'pizza-slice': faPizzaSlice,
  play: faPlay,
  plus: faPlus,
  'plus-circle': faCirclePlus,
  'power-off': faPowerOff,
  print: faPrint,
  qrcode: faQrcode,
  random: faShuffle,
  receipt: faReceipt,
  refresh: faArrowsRotate,
  'rotate-left': faRotateLeft,
  'rotate-right': faRotateRight,
  save: faFloppyDisk,
  'scale-balanced': faScaleBalanced,
  'scale-unbalanced': faScaleUnbalanced,
  'screwdriver-wrench': faScrewdriverWrench,
  search: faMagnifyingGlass,
  server: faServer,
  'shopping-cart': faCartShopping,
  'sign-out-alt': faRightFromBracket,
  sliders: faSliders,
  spinner: faSpinner,
  'square-check': faSquareCheck,
  'square-plus': faSquarePlus,
  star: faStar,
  stop: faStop,
  store: faStore,
  sync: faArrowsRotate,
  tag: faTag,
  'thumbs-down': faThumbsDown,
  'thumbs-up': faThumbsUp,
  times: faXmark,
  tools: faScrewdriverWrench,
  trash: faTrash,
  'trash-alt': faTrashCan,
  'triangle-exclamation': faTriangleExclamation,
  truck: faTruck,
  undo: faArrowRotateLeft,
  unlock: faUnlock,
  upload: faUpload,
  user: faUser,
  'user-lock': faUserLock,
  'user-plus': faUserPlus,
  'user-slash': faUserSlash,
  'user-tie': faUserTie,
  users: faUsers,
  utensils: faUtensils,
  'volume-high': faVolumeHigh,
  warning: faTriangleExclamation,
  weight: faWeightScale,
  wifi: faWifi,

  // Names that the free set does not have.
  'clipboard-list-check': faClipboardCheck,
  'pot-food': faBowlFood,
  'lock-alt': faLock,
  jug: faJugDetergent,
}
