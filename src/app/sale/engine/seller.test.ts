// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { md5Hex } from '@/helper/Function/digests'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSale } from '@/type/SceneSale'
import { loginSeller, setSaleSeller, skipSeller } from './seller'

// The rows go through the ways a login can end: accepted, wrong password, a name of blanks that is
// empty once trimmed, and a correct password of a user who is inactive.
test.each([
  { login: 'caio', password: '5555', accepted: true, error: '' },
  { login: 'caio', password: '1', accepted: false, error: 'Usuário ou senha incorretos.' },
  { login: ' ', password: '5555', accepted: false, error: 'Informe o usuário e a senha.' },
  {
    login: 'beto',
    password: '7777',
    accepted: false,
    error: 'Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.',
  },
])('$login logs in as seller with $password: $accepted', async ({ login, password, accepted, error }) => {
  const { dispatch, sale } = await openCounter()
  // Passwords are stored as MD5 digests, the form in which the login compares them. Caio has no
  // active field and still counts as active; Beto is shut out by his 0.
  await db.user.bulkAdd([
    { iduser: 'u1', name: 'Caio', identificator: 'caio', password: md5Hex('5555') },
    { iduser: 'u2', name: 'Beto', identificator: 'beto', password: md5Hex('7777'), active: 0 },
  ])
  expect(await dispatch(loginSeller(login, password))).toBe(accepted)
  expect(sale()).toMatchObject({ sellerLoginError: error, sellerAuthenticated: accepted })
  // A refused login must leave the sale without a seller, not merely show the message.
  expect(sale().userSeller?.name).toBe(accepted ? 'Caio' : undefined)
})

test('a seller named among the items leaves the sale there; one that the payment asked for leads on to it', async () => {
  const { dispatch, sale } = await openCounter({
    settings: { general: { activeSellerControl: true, userSellerIsRequired: true } },
  })
  await dispatch(searchProductByCode('101'))
  // The question is put by hand here, with no payment waiting behind it, so the answer has to lead
  // back to the items.
  dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_USER_SELLER' }))
  await dispatch(setSaleSeller({ iduser: 'caio', name: 'Caio' }))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT')

  // The seller is taken off again, because the payment would not ask for one who is already there.
  dispatch(updateSaleReducer({ userSeller: null }))
  await dispatch(goToPayment())
  expect(sale().saleStatus).toBe('STATUS_WAITING_USER_SELLER')
  // The same call as above now ends at payment. The difference lies in what the sale remembers as
  // its next status, not in the seller.
  await dispatch(setSaleSeller({ iduser: 'caio', name: 'Caio' }))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
})

// A waiting sale is held as a selected pre-sale too, but its seller's answer must lead to payment
// as in an ordinary sale and not back to item entry.
test('of a sale that waited, the payment asks for the seller, and goes on', async () => {
  const { dispatch, sale, portal } = await openTestSale({
    settings: { general: { activeSellerControl: true, userSellerIsRequired: true }, waitsale: { active: true } },
  })
  const [waiting] = await portal.records('presale', [{ idpresale: 'w1', identificator: '1', presaletype: 'wait' }])
  // Sets the sale up as if it had been called back: the pre-sale is selected, its type is wait and
  // its line is in the list.
  dispatch(
    updateSaleReducer({
      selectedPreSale: waiting as unknown as PreSale,
      preSaleType: 'wait',
      productList: [makeLine()],
    }),
  )
  await dispatch(goToPayment())
  expect(sale().saleStatus).toBe('STATUS_WAITING_USER_SELLER')
  await dispatch(setSaleSeller({ iduser: 'caio', name: 'Caio' }))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
})

// The first item is entered before a seller is known and goes to Carla afterwards. The second is
// entered while she is the seller, the third after Davi has taken over.
test('each seller is credited with what was entered for him, the first with what he was asked for', async () => {
  const { dispatch, sale } = await openCounter({ settings: { general: { activeSellerControl: true } } })
  await dispatch(searchProductByCode('101'))
  await dispatch(setSaleSeller({ iduser: 'carla', name: 'Carla' }))
  await dispatch(searchProductByCode('103'))
  // Naming Davi goes over the existing lines again, but both already carry Carla's id and keep it.
  await dispatch(setSaleSeller({ iduser: 'davi', name: 'Davi' }))
  await dispatch(searchProductByCode('107'))
  expect(sale().productList.map(line => line.userseller_name)).toEqual(['Carla', 'Carla', 'Davi'])
})

// Were the question merely skipped, the comanda would stay open without the password. The whole
// sale is reset instead, which is why the selected pre-sale must be gone.
test("Esc does not pass the waiter's password: the comanda closes again", async () => {
  const { dispatch, sale } = await openCounter({
    settings: { general: { activeSellerControl: true }, presale: { active: true, requireSellerPassword: true } },
  })
  // The comanda is selected but its seller is not authenticated, the state in which the password
  // is still owed.
  const asked = { selectedPreSale: { idpresale: 'p12', identificator: '12' } as PreSale, sellerAuthenticated: false }
  dispatch(updateSaleReducer({ ...asked, saleStatus: 'STATUS_WAITING_USER_SELLER' }))
  await dispatch(skipSeller())
  expect(sale()).toMatchObject({ selectedPreSale: null, saleStatus: 'STATUS_WAITING_PRODUCT' })
})
