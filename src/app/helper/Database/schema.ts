/**
 * Describes the local database to Dexie as index lists, one step per version. A step names only
 * the tables it brings or changes; Dexie carries the others over from the steps before. A table
 * named again needs its whole list, not just the new index: version 52 repeats all of
 * `withdrawalreservation` to add `idempotency_key`. Version 48 uses this constant as it is and
 * version 55 extends it, so an edit here changes both. Fields left out are still stored but can't
 * be searched with `where`, and a changed first entry, the primary key, makes the upgrade of an
 * existing database fail.
 */
const DOCUMENT_INDEXES =
  'iddocument,created,cancelled,status,model,operation,operation_type,synchronization,contingency,sale_key,document_number,customer_cpf_cnpj,synchronization_fiscal_pending,[sale_key+total_document]'

/**
 * The tables of each version: the primary key, then the indexes. A version adds and removes nothing, so that a terminal
 * may come from any older one.
 */
export const SCHEMA_VERSIONS: readonly { version: number; stores: Record<string, string> }[] = [
  {
    version: 48,
    stores: {
      user: 'iduser,active,usertype,identification,email,identificator',
      category: 'idcategory,active,name,catalogorder',
      product:
        'idproduct,active,name,idcategory,weight_balance,statuscatalog,favorite,product_type,idproductreturnable,[active+idcategory],[active+favorite],[active+statuscatalog],[active+statuscatalog+idcategory]',
      productname: '[idproduct+partname],idproduct,partname,name',
      productcode:
        'idproductcode,idproduct,codetype,code,normalizedcode,[codetype+code],[codetype+normalizedcode],[idproduct+codetype]',
      paymentmethod: 'idpaymentmethod,active,sequence,name,type,tefmodel,cashiercontrol',
      document: DOCUMENT_INDEXES,
      documentproduct: 'iddocumentproduct,iddocument,sequential,created',
      documentpayment: 'iddocumentpayment,iddocument,created,[iddocument+idpaymentmethod]',
      uselessnumber: 'iduselessnumber,synchronization',
      cashiercontrol: 'idcashiercontrol,opened,closed,synchronization,created',
      cashiercontrolpaymentmethod:
        'idcashiercontrolpaymentmethod,idcashiercontrol,operation,idpaymentmethod,created,[idcashiercontrol+operation+idpaymentmethod]',
      cashiercontrolmovement: 'idcashiercontrolmovement,idcashiercontrol,operation,movetype,created',
      promotion: 'idpromotion,status',
      ifoodorder: 'idifoodorder,created,status,iddocument',
      documenttrigger: 'iddocumenttrigger,status,triggerlocation,[status+triggerlocation]',
      pricelist: 'idpricelist,status,name',
      pricelistproduct: 'idpricelistproduct,idpricelist,idproduct,price,[idpricelist+idproduct]',
      suspiciousaction: 'idsuspiciousaction,created,synchronization',
      meta: '&key',
    },
  },
  { version: 49, stores: { presale: 'idpresale,identificator,status,presaletype,reconcileStatus,cachedAt' } },
  {
    version: 50,
    stores: {
      verantistransaction:
        'idverantistransaction,iddocument,state,idempotencyKey,requestFingerprint,cartFingerprint,sessionKey,externalKey,operation,synchronization,nextAttempt,updated',
    },
  },
  {
    version: 51,
    stores: {
      withdrawalreservation: 'idwithdrawalreservation,localdate,next_number,last_number',
      withdrawalassignment: 'iddocument,localdate,withdrawal_number',
    },
  },
  {
    version: 52,
    stores: {
      withdrawalreservation: 'idwithdrawalreservation,localdate,next_number,last_number,idempotency_key',
      withdrawalreservationpending: '&localdate,idempotency_key',
    },
  },
  { version: 53, stores: { fiscalreservation: 'id,iddocument,sequence_key,model,document_series,document_number' } },
  { version: 54, stores: { food99order: 'idfood99order,created,status,iddocument' } },
  {
    version: 55,
    stores: {
      pizzasize: 'idproduct,displayorder',
      pizzaflavor: 'idpizzaflavor,active,displayorder',
      pizzaflavorprice: '[idproduct+idpizzaflavor],idproduct,idpizzaflavor',
      // A database that has this version already gets the newer indexes of these two tables when it is opened.
      document: `${DOCUMENT_INDEXES},total_document,sale_attempt_id,[synchronization+created]`,
      documentpayment: 'iddocumentpayment,iddocument,created,[iddocument+idpaymentmethod],card_nsu',
    },
  },
  {
    version: 56,
    // Nothing uses this table any more.
    stores: { drawerpayment: '[idcashierpayment+idcashiercontrol],idcashierpayment,idcashiercontrol' },
  },
]

/**
 * Equals the highest version in `SCHEMA_VERSIONS` but is not derived from it, so a step 57 added
 * above needs this number raised with it. Dexie takes an older database through the steps above
 * its own version in ascending order: one at 53 gets `food99order` from 54, then the pizza tables
 * and the longer index lists from 55, then `drawerpayment` from 56. Dexie multiplies its versions
 * by ten for IndexedDB, so the browser's own tools show 560 for 56.
 */
export const CURRENT_VERSION = 56
