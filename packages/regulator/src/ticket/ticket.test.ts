import type { MedicalVerificationReply } from '@brivel/api';
import type { CannabisTicketContext, GuestOtherInfo, PurchaseLimitQuoteRequest } from '@brivel/records';
import { toastMessage } from '@brivel/ui/messages';
import { describe, expect, test, vi } from 'vitest';
import {
  consumptionInventoryIds,
  cannabisAnonymousGuestEnabled,
  cannabisInventoryRoutingNotice,
  createCannabisTicketContext,
  hasCurrentMedicalVerification,
  notifyAdultEdibleLimitTransition,
  requestMobilePurchaseLimitQuote,
  routeMobileCannabisCartInventory,
  verifyMobileMedicalPatient,
  productBelongsToConsumptionInventory,
} from '.';
import { cartLine } from '../testing/cart-line';

describe('patients and quotes', () => {
  const checkedAt = Date.now();
  const verified = { status: 'VERIFIED', authoritative: true, verificationId: 'v1', provider: 'RLD', checkedAt };
  const ticket = (info: GuestOtherInfo = {}): CannabisTicketContext => ({
    cart: [cartLine({ productCannabisModel: { type: 'Flower', barcodeId: 'B7', cannabisQuantity: 3.5, uom: 'g' } })],
    cannabisSaleMode: 'MEDICAL',
    selectedGuest: {
      id: 5,
      displayName: 'Ana',
      loyaltyPoints: null,
      rawGuest: { id: 5, userOtherInfoModel: { mmjStateIDNumber: ' M1 ', ...info } },
    },
  });
  const verify = (reply: MedicalVerificationReply = verified, context = ticket()) =>
    verifyMobileMedicalPatient({ verifyMedicalPatient: async () => reply }, 3, context);

  test.each<[string, GuestOtherInfo, number, boolean]>([
    ['just under four minutes old', {}, 239_999, true],
    ['four minutes old', {}, 240_000, false],
    ['from the future', {}, -1, false],
    ['of another store', { medicalVerificationStoreId: 4 }, 0, false],
    ['of another guest', { medicalVerificationCustomerId: 6 }, 0, false],
    ['of an earlier card', { mmjStateIDNumber: 'M2' }, 0, false],
  ])('a verification %s', async (_, changes, age, current) => {
    expect(hasCurrentMedicalVerification(ticket({ ...(await verify()), ...changes }), 3, checkedAt + age)).toBe(
      current,
    );
  });

  test.each([{ status: 'EXPIRED' }, { authoritative: false }, { verificationId: '' }])(
    '%o verifies nobody',
    async (fault) => {
      await expect(verify({ ...verified, ...fault })).rejects.toThrow('could not be verified');
    },
  );

  test('a guest without a card can’t be verified', async () => {
    await expect(verify(verified, ticket({ mmjStateIDNumber: ' ' }))).rejects.toThrow('Select a patient');
  });

  test('a medical quote needs a current verification and names it; an adult-use quote names none', async () => {
    const sent: PurchaseLimitQuoteRequest[] = [];
    const purchaseLimitQuote = async (_: unknown, body: PurchaseLimitQuoteRequest) => {
      sent.push(body);
      return { ...body, quoteId: 'q', cartHash: 'h', expiresAt: 0, status: 'ALLOWED' };
    };
    const quote = (context: CannabisTicketContext) =>
      requestMobilePurchaseLimitQuote({ purchaseLimitQuote }, 3, context);
    await expect(quote(ticket())).rejects.toThrow('Re-verify the selected patient');
    const patient = ticket(await verify());
    await quote(patient);
    await quote({ ...patient, cannabisSaleMode: undefined, cannabisRoomType: 'consumption' });
    await quote({ cart: patient.cart });
    expect(sent).toMatchObject([
      { saleMode: 'MEDICAL', customerId: 5, medicalVerificationId: 'v1', roomType: 'retail', lines: [{ lineId: 'L' }] },
      { saleMode: 'ADULT_USE', customerId: 5, medicalVerificationId: null, roomType: 'consumption' },
      { customerId: null },
    ]);
  });

  test('the context stays the same record until one of its four values changes', () => {
    const contextOf = createCannabisTicketContext();
    const open = ticket();
    const context = contextOf(open);
    expect(contextOf({ ...open })).toBe(context);
    expect(contextOf({ ...open, cannabisRoomType: 'consumption' })).not.toBe(context);
  });
});

describe('routing', () => {
  const line = (name: string, quantity: number, rld: unknown, store: unknown, model = {}) =>
    cartLine({
      lineId: name,
      name,
      quantity,
      productCannabisModel: { rldInventoryId: 70, rldAvailableQuantity: rld, storeAvailableQuantity: store, ...model },
    });

  test.each([
    ['more than the regulator has', [line('a', 3, 2, 5)], ['a']],
    ['a store that has no more either', [line('a', 3, 2, 2)], []],
    ['the second line of one package', [line('a', 2, 3, 10), line('b', 2, 3, 10)], ['b']],
    ['a line beyond both stocks uses both up', [line('a', 4, 3, 3.5), line('b', 1, 3, 3.5)], []],
    ['a missing figure is not 0', [line('a', 1, null, 5), line('b', 1, ' ', 5), line('c', 1, undefined, 5)], []],
    ['grams for each unit', [line('a', 2, 6, 10, { cannabisQuantity: '', rldPackageContentQuantity: 3.5 })], ['a']],
    ['packages', [line('a', 2, 6, 10, { cannabisQuantity: 3.5, rldSaleUnit: 'PKG' })], []],
    ['the last of a package at once', [line('a', 3, 3.3, 9, { cannabisQuantity: 1.1 })], []],
    ['the last of a package in three', ['a', 'b', 'c'].map((name) => line(name, 1.1, 3.3, 9)), []],
    ['the last of the store', [line('a', 2.2, 0, 3.3), line('b', 1.1, 0, 3.3)], ['a', 'b']],
    ['a held line takes no stock', [line('a', 3, 3, 9, { rldReportingHeld: true }), line('b', 3, 3, 9)], ['a']],
  ])('local-only: %s', (_, cart, lineIds) => {
    expect(routeMobileCannabisCartInventory(cart).localOnlyLineIds).toEqual(lineIds);
  });

  test('the notice says what happens to the other items', () => {
    const [short, plain, held] = [
      line('A', 3, 2, 5),
      line('B', 1, 9, 9),
      line('C', 1, 9, 9, { rldReportingHeld: true }),
    ];
    const notice = (...cart: (typeof short)[]) =>
      cannabisInventoryRoutingNotice(routeMobileCannabisCartInventory(cart));
    expect(routeMobileCannabisCartInventory([])).toMatchObject({ allCannabisLinesLocalOnly: false, hybrid: false });
    expect(notice(plain)).toBeNull();
    expect(notice(short, cartLine(), { ...plain, lineType: 'bundle_parent' })).toMatch(
      /^A exceeds .* not be sent to RLD\.$/,
    );
    expect(notice(short, plain)).toMatch(/other cannabis items are sent to RLD\.$/);
    expect(notice(held)).toMatch(/^C will be recorded locally, .* reconciliation\. The customer/);
    expect(notice(held, short, plain)).toMatch(/^C, A will be .* Other cannabis items report normally\. The customer/);
  });
});

test('the edible limit is announced when it is crossed, not while it stays so', () => {
  const toast = vi.spyOn(toastMessage, 'errorToastWith15Seconds').mockImplementation(() => {});
  const within = { violations: [] };
  const over = { violations: [{ code: 'ADULT_EDIBLE_LIMIT_EXCEEDED', message: 'Too much THC.' }] };
  notifyAdultEdibleLimitTransition(within, over);
  notifyAdultEdibleLimitTransition(over, over);
  notifyAdultEdibleLimitTransition(over, within);
  expect(toast.mock.calls).toEqual([['Checkout blocked. Too much THC.']]);
});

test.each([
  [[{ name: ' AnonymousGuestEnabled ', value: 'TRUE' }], true],
  [[{ name: 'anonymousGuestEnabled', value: 1 }], true],
  [[{ name: 'anonymousGuestEnabled', value: 'yes' }], false],
  [undefined, false],
])('anonymous guests under %j', (settings, enabled) => expect(cannabisAnonymousGuestEnabled(settings)).toBe(enabled));

test('the consumption area offers its own packages only, and an empty code matches nothing', () => {
  const ids = consumptionInventoryIds([{ barCode: 'AB7 ' }]);
  const products = [{ productCannabis: { barcodeId: 'ab7' } }, { productCannabisModel: { barcodeId: '' } }, {}];
  expect(products.map((product) => productBelongsToConsumptionInventory(product, ids))).toEqual([true, false, false]);
});
