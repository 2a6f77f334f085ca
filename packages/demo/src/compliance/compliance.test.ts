import { afterEach, describe, expect, test, vi } from 'vitest';
import { demoBusiness, OPEN_ORDER } from '../testing/demo-business';
import { demoGuestAge } from './patients';

const STORE = 'cannabis-compliance/stores/1';
const ADMIN = 'cannabis-compliance/admin/stores/1';
const QUOTE = `POST ${STORE}/purchase-limit-quotes`;
const VERIFY = `POST ${STORE}/medical-verifications`;
const DISPENSE = `POST cannabis-compliance/orders/${OPEN_ORDER}/dispense`;
const REVALIDATE = 'Revalidate the demo purchase-limit quote before checkout.';

const card = { medicalCannabisCardId: 'DEMO-MMJ-0102' };
const grams = (quantity: number) => ({ lines: [{ productId: 1, quantity }] });

afterEach(() => vi.useRealTimers());

describe('purchase limits', () => {
  test.each([
    ['an anonymous adult within the limit', grams(3), []],
    ['too much flower', grams(57), ['ADULT_FLOWER_LIMIT_EXCEEDED']],
    ["a patient, by the guest's own card", { ...grams(57), saleMode: 'MEDICAL', customerId: 102 }, []],
    ['an unknown card', { ...grams(1), saleMode: 'MEDICAL', medicalCannabisCardId: 'X' }, ['MEDICAL_CARD_INVALID']],
    ["someone else's card", { ...grams(1), ...card, saleMode: 'MEDICAL', customerId: 101 }, ['MEDICAL_CARD_INVALID']],
  ])('%s', (_, request, codes) => {
    expect(demoBusiness('cannabis').ask(QUOTE, request)).toMatchObject({
      status: codes.length > 0 ? 'BLOCKED' : 'ALLOWED',
      violations: codes.map((code) => ({ code })),
    });
  });

  test('amounts are decimal texts, and plants a number', () => {
    expect(demoBusiness('cannabis').ask(QUOTE, grams(3))).toMatchObject({
      totals: { adultFlowerGrams: '3' },
      remaining: { adultFlowerGrams: '53.69904625' },
      limits: { adultEdibleThcMg: '800', immaturePlantCount: 6, medicalUnits: '425' },
    });
  });

  test('a guest comes of age on the birthday, and has no age without one', () => {
    vi.useFakeTimers({ now: new Date(2026, 5, 15, 0, 1) });
    const bornOn = (month: number, day: number) => ({ id: 1, dateOfBirth: new Date(2005, month, day, 23).getTime() });
    const guests = [bornOn(5, 15), bornOn(5, 16), bornOn(4, 30), bornOn(6, 1), { id: 1, dateOfBirth: 0 }];
    expect(guests.map(demoGuestAge)).toEqual([21, 20, 21, 20, null]);
  });

  test('a card is verified until it expires; an unknown one has no balance', () => {
    vi.useFakeTimers();
    const { ask } = demoBusiness('cannabis');
    expect(ask(VERIFY, card)).toMatchObject({ status: 'VERIFIED', remaining: 425, cardLastFour: '0102' });
    expect(ask(VERIFY, {})).toMatchObject({ status: 'INVALID', remaining: 0, patientExpirationDate: null });
    vi.advanceTimersByTime(366 * 86_400_000);
    expect(ask(VERIFY, card)).toMatchObject({ status: 'EXPIRED', remaining: 0, authoritative: false });
  });
});

describe('dispensing', () => {
  test("a medical dispense takes from the patient's allotment once", () => {
    const { ask, record } = demoBusiness('cannabis');
    const status = `GET cannabis-compliance/orders/${OPEN_ORDER}/status`;
    expect(ask(status)).toMatchObject({ status: 'PENDING', attempts: [] });

    const { quoteId, cartHash } = record(QUOTE, { ...grams(3), ...card, saleMode: 'MEDICAL' });
    const dispensed = ask(DISPENSE, { quoteId, cartHash });
    expect(dispensed).toMatchObject({ status: 'COMPLETE', grandTotalAmount: 21.65 });
    expect(ask(DISPENSE, { quoteId })).toEqual(dispensed);
    expect(ask(status)).toEqual(dispensed);
    expect(ask(VERIFY, card)).toMatchObject({ usedLast90Days: 3, remaining: 422 });
    expect(ask(QUOTE, { ...grams(423), ...card, saleMode: 'MEDICAL' })).toMatchObject({ status: 'BLOCKED' });
  });

  test('a quote that is unknown, blocked, for another cart or too old dispenses nothing', () => {
    vi.useFakeTimers();
    const { ask, record } = demoBusiness('cannabis');
    const { quoteId } = record(QUOTE, grams(1));
    expect(() => ask(DISPENSE, { quoteId: 'made-up' })).toThrow(REVALIDATE);
    expect(() => ask(DISPENSE, { quoteId: record(QUOTE, grams(57)).quoteId })).toThrow(REVALIDATE);
    expect(() => ask(DISPENSE, { quoteId, cartHash: '' })).toThrow('Demo cart changed');
    vi.advanceTimersByTime(300_001);
    expect(() => ask(DISPENSE, { quoteId })).toThrow(REVALIDATE);
  });

  test('a saved order is paid whenever the guest comes back, and dispensed once', () => {
    vi.useFakeTimers();
    const { ask, record } = demoBusiness('cannabis');
    const patient = { cannabisSaleMode: 'MEDICAL', customerId: 102 };
    const save = (quantity: number) => record('POST order', { ...patient, orderDetails: grams(quantity).lines }).id;
    const checkout = (orderId: unknown) => ask(`POST cannabis-compliance/orders/${Number(orderId)}/checkout`);
    const [order, tooMuch] = [save(2), save(424)];
    vi.advanceTimersByTime(3_600_000);

    const dispensed = checkout(order);
    expect(dispensed).toMatchObject({ status: 'COMPLETE', captureMode: 'LOCAL_ONLY' });
    vi.advanceTimersByTime(3_600_000);
    expect(checkout(order)).toEqual(dispensed);
    expect(ask(VERIFY, card)).toMatchObject({ usedLast90Days: 2 });
    expect(() => checkout(tooMuch)).toThrow(REVALIDATE);
    expect(checkout(OPEN_ORDER)).toMatchObject({ status: 'COMPLETE' });

    expect(ask(`POST cannabis-compliance/orders/${Number(order)}/void`)).toMatchObject({ status: 'VOIDED' });
    expect(ask(VERIFY, card)).toMatchObject({ usedLast90Days: 0 });
    expect(checkout(order)).toMatchObject({ status: 'COMPLETE' });
    expect(ask(VERIFY, card)).toMatchObject({ usedLast90Days: 2 });
  });
});

test('inventory that has arrived becomes sellable only once it is described and priced', () => {
  const { ask } = demoBusiness('cannabis');
  const prepare = () => ask(`POST ${ADMIN}/inventory/990000012/prepare-sale`);
  const setUp = (fields: object = {}) =>
    ask(`POST ${ADMIN}/rld/inventory-setup`, {
      inventoryId: 990000012,
      menuId: 1,
      categoryId: 1,
      basePrice: 15,
      ...fields,
    });

  expect(prepare).toThrow('Ask a manager');
  expect(() => setUp({ categoryId: 9 })).toThrow('Demo inventory setup was not found.');
  expect(() => setUp({ stockRoom: 'ATTIC' })).toThrow('Choose Sales Floor');
  expect(() => setUp({ basePrice: 0 })).toThrow('Enter a product price');
  expect(setUp).toThrow('Enter manufacturer');
  expect(ask(`GET ${STORE}/transition-status`)).toMatchObject({ matchedInventoryCount: 11, newInventoryCount: 5 });

  ask('PUT product/update/12', { productCannabisModel: { manufacturer: 'Farm', cannabisQuantity: 1, uom: 'g' } });
  expect(setUp()).toMatchObject({ productId: 12, setupStatus: 'READY' });
  expect(prepare()).toMatchObject({ inventoryMarket: 'DUAL', adultUnitPrice: 15, adultFlowerGrams: 1, active: true });
  expect(ask('GET product/12/pos-modifiers')).toMatchObject({ medicalPrice: 15 });

  setUp({ inventoryId: 990000013, basePrice: 0, acceptWithoutPrice: true, active: false });
  expect(ask(`POST ${ADMIN}/rld/inventory-sync`)).toMatchObject({
    inventoryCount: 16,
    pendingSetup: [14, 15, 16].map((productId) => ({ productId, setupStatus: 'PENDING_SETUP' })),
  });
});

test('a chosen purchase-limit category stands in place of the built-in one', () => {
  const { ask } = demoBusiness('cannabis');
  const path = `${ADMIN}/rld/compliance-type-mappings`;
  const mapped = (complianceCategory: string, mappingSource: string) => ({
    mappings: expect.arrayContaining([
      expect.objectContaining({ productType: 'Cannabis Packaged', complianceCategory, mappingSource }),
    ]),
  });
  expect(ask(`GET ${path}`)).toEqual(mapped('FLOWER', 'BUILT_IN'));
  ask(`PUT ${path}`, { productType: 'Cannabis Packaged', complianceCategory: 'CONCENTRATE' });
  expect(ask(`GET ${path}`)).toEqual(mapped('CONCENTRATE', 'ADMIN'));
});

describe('purchase cost', () => {
  const path = `${STORE}/products/3/purchase-cost`;
  const details = { purchaseUnit: 'EACH', quantity: 3, priceBasis: 'TOTAL', amount: 10, fees: 0, discount: 0 };
  const first = {
    requestKey: 'a',
    batchKey: '["1",3,990000003,"DEMO-RLD-3","EACH"]',
    expectedRevisionId: null,
    expectedProductCostUpdatedAt: null,
    details,
  };

  test('a save must name the cost that it replaces, and its key cannot be used for another', () => {
    const { ask } = demoBusiness('cannabis');
    const save = (fields: object = {}) => ask(`POST ${path}`, { ...first, ...fields });
    expect(() => save({ expectedRevisionId: undefined })).toThrow('Purchase cost changed.');
    expect(() => save({ requestKey: '' })).toThrow('Purchase cost changed.');
    expect(() => save({ details: { ...details, quantity: 0 } })).toThrow('Enter a valid purchase');

    const view = save();
    expect(save()).toEqual(view);
    expect(ask('GET product/3')).toMatchObject({ unitCost: 3.3333, costSource: 'CANNABIS_PURCHASE' });
    expect(() => save({ details: { ...details, amount: 11 } })).toThrow('already used with different details');
    expect(() => save({ requestKey: 'b' })).toThrow('Purchase cost changed.');
    expect(() => demoBusiness('restaurant').ask(`GET ${path}`)).toThrow('Cannabis inventory was not found');
  });

  test('saves within one millisecond get rising times, and the newest fifty are kept', () => {
    vi.useFakeTimers({ now: 5_000_000_000 });
    const { ask, state } = demoBusiness('cannabis');
    ask(`POST ${path}`, first);
    const view = () => state.cannabisPurchaseCosts?.get(first.batchKey)?.view;
    for (let count = 1; count <= 50; count += 1) {
      const expected = {
        expectedRevisionId: view()?.current?.id,
        expectedProductCostUpdatedAt: view()?.productCostUpdatedAt,
      };
      ask(`POST ${path}`, { ...first, ...expected, requestKey: `key-${count}` });
    }
    const times = view()?.history.map((cost) => cost.savedAt);
    expect(times).toEqual(Array.from({ length: 50 }, (_, index) => 5_000_000_050 - index));
  });
});
