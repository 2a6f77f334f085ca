/*
 * Drives the product sheet through its buttons and checks what stands between them and the ticket:
 * the strain tag, the regulator's setup and the purchase cost. Catalog calls are replaced by
 * spies, while other requests meet a scripted service that records what was sent. `open` renders
 * the sheet and presses a first button, and `press` carries a test from step to step. The first
 * replies must be in place before `open`, because that press already starts the checks.
 */
import { brivelApi, type PurchaseCostView, WAIT_MS } from '@brivel/api';
import { failure, heldReply, inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { catalogEditRepository as edits } from '@brivel/catalog';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import type { ProductDetail } from '@brivel/records';
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { type } from '../../../testing/controls';
import { renderTranslated } from '../testing/render-translated';
import { ProductDetailModal } from './product-detail-modal';
import type { ProductDetailModalProps as Props } from './sheet-props';

const SATIVA = { id: 1, displayName: 'Sativa', active: true };
const MODEL = { manufacturer: 'Acme', cannabisQuantity: 1, uom: 'g' };
/**
 * Priced and named but untagged, so adding it stops at the strain tag sheet. Its ids come back in
 * the expected calls as store 3, menu 8, product 4.
 */
const LOCAL = { id: 4, name: 'Jar', basePrice: 20, categoryModel: { id: 1, menuId: 8 }, productCannabisModel: MODEL };
const TAGGED = { ...LOCAL, controlledTags: [SATIVA] };
const RLD = { rldInventoryId: 5, rldProductType: 'Flower', rldPackageContentQuantity: 3.5, rldPackageContentUnit: 'g' };
/**
 * Has a tag, a price and full package details but no compliance profile, so the setup sheet finds
 * nothing missing and the add goes on to the regulator's step.
 */
const JAR = { ...TAGGED, productCannabisModel: { ...MODEL, ...RLD } };
const PROFILE = {
  metadataVersion: 'RLD:1',
  providerInventoryId: '5',
  inventoryMarket: 'ADULT_USE',
  adultUnitPrice: 20,
};
/**
 * The same jar with its profile, used as the product detail that the service returns once the sale
 * is prepared.
 */
const PREPARED = { ...JAR, productCannabisModel: { ...JAR.productCannabisModel, complianceProfile: PROFILE } };

const ADMIN = 'cannabis-compliance/admin/stores/3';
const MAPPINGS = `${ADMIN}/rld/compliance-type-mappings`;
const PREPARE = `POST ${ADMIN}/inventory/5/prepare-sale`;
const REPAIR = `POST ${ADMIN}/inventory/5/compliance-profile/repair`;
const DETAIL = 'GET product/4/pos-detail';
/**
 * The type differs from the product's "Flower" in case and by a leading space, so a lookup by
 * exact text would miss it.
 */
const mapped = (mappingSource: string) => ({
  mappings: [{ productType: ' flower', complianceCategory: 'FLOWER', mappingSource }],
});

/**
 * Waits for the control to appear before clicking, then settles inside `act`, so that the updates
 * caused by the click are applied before the next step.
 */
async function press(name: string, role = 'button') {
  fireEvent.click(await screen.findByRole(role, { name }));
  await act(settle);
}

/**
 * Returns the two host callbacks as mocks. `onAddToCart` answers undefined unless a test says
 * otherwise, and the sheet does not take that as a refusal; only the purchase cost test makes it
 * answer false.
 */
async function open(product: ProductDetail, first = 'Add to cart') {
  const host = { onAddToCart: vi.fn<Props['onAddToCart']>(), onClose: vi.fn() };
  await renderTranslated(
    <ProductDetailModal visible product={product} initialCart={[]} scaleContext={{ storeId: 3 }} {...host} />,
  );
  await press(first);
  return host;
}

// By default the store knows one tag and the product carries none, so a test that needs a tagged
// product from the service has to override `fetchProductTags`.
beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
  vi.spyOn(edits, 'fetchProductTagDefinitions').mockResolvedValue([SATIVA]);
  vi.spyOn(edits, 'fetchProductTags').mockResolvedValue([]);
  vi.spyOn(edits, 'fetchProductsIncludingInactive').mockResolvedValue([]);
});

test.each([
  ['is added once its tag is saved', false, 1],
  ['stays off the ticket when the sheet is closed during the save', true, 0],
])('an untagged product %s', async (_, closes, adds) => {
  // The save hangs until `release`, which leaves room to close the tag sheet while it is still
  // under way.
  const held = heldReply();
  const assign = vi.spyOn(edits, 'assignProductTags').mockImplementation(() => held.reply().then(() => [SATIVA]));
  const { onAddToCart } = await open(LOCAL);
  await press('Sativa', 'radio');
  await press('Save tag & add');
  if (closes) await press('Close strain tag selection');
  await act(() => held.release());
  // The tag is saved in both cases, as store 3, menu 8, product 4 and tag ids [1]; closing the
  // sheet only keeps the product off the ticket.
  expect([assign.mock.calls, onAddToCart.mock.calls.length]).toEqual([[[3, 8, 4, [1]]], adds]);
});

test('without a connection a tagged product sells, and an untagged one is refused with the reason', async () => {
  testDevice.fetch = () => Promise.reject(new Error('Network request failed'));
  vi.mocked(edits.fetchProductTags).mockRejectedValue(new Error('Network request failed'));
  // The gates ask the connectivity store, not the failed request, so both have to be set to act
  // out a lost connection.
  connectivityStore.setNetworkConnected(false);
  const untagged = await open(LOCAL);
  screen.getByText(/has no strain tag yet/);
  expect([screen.queryByText('Select a strain tag'), untagged.onAddToCart.mock.calls]).toEqual([null, []]);
  // Removes the first sheet, or the next `open` would find two "Add to cart" buttons.
  cleanup();
  expect((await open(TAGGED)).onAddToCart).toHaveBeenCalledOnce();
});

test("a regulator's product gets its price, tag and category, and only then goes to the regulator", async () => {
  // Lacks the price and the tag, and the UNMAPPED reply below takes away the category as well,
  // which makes up the three needs listed on the sheet.
  const unpriced = { ...JAR, basePrice: 0, controlledTags: [] };
  const service = scriptAppService({ [`GET ${MAPPINGS}`]: mapped('UNMAPPED'), [DETAIL]: PREPARED });
  vi.spyOn(edits, 'fetchProduct').mockResolvedValue(unpriced);
  vi.spyOn(edits, 'assignProductTags').mockResolvedValue([SATIVA]);
  const update = vi.spyOn(edits, 'updateProduct').mockResolvedValue(null);
  const { onAddToCart } = await open(unpriced);
  screen.getByText('Still needed: strain tag, price, purchase-limit category.');
  await press('Sativa', 'radio');
  await press('Flower', 'radio');
  screen.getByText('Still needed: price.');
  await press('Save setup & add');
  // With the price still missing, the press must write nothing, not even the tag and category
  // already chosen to the product record.
  expect(update).not.toHaveBeenCalled();

  type('Product price', '20');
  await press('Save setup & add');
  expect(update.mock.calls).toMatchObject([[3, 8, 4, { basePrice: 20 }]]);
  // The order matters here: the category mapping is stored first, and only then is the sale
  // prepared.
  expect(service.sent().filter((call) => !call.startsWith('GET'))).toEqual([`PUT ${MAPPINGS}`, PREPARE]);
  // The line carries the profile from the re-read detail, which the record opened at the start did
  // not have.
  expect(onAddToCart.mock.calls).toMatchObject([
    [[{ unitPrice: 20, productCannabisModel: { complianceProfile: PROFILE } }]],
  ]);
});

test("a reply without mappings is no invitation to choose the store's category anew", async () => {
  // An empty object is a successful reply without a list. Taking it for "no mapping yet" would let
  // the cashier overwrite a category that the store may already have.
  scriptAppService({ [`GET ${MAPPINGS}`]: {} });
  await open(JAR, 'Edit cannabis details and strain tag');
  await screen.findByRole('button', { name: 'Retry loading category' });
  expect(screen.queryByRole('radio', { name: 'Flower' })).toBeNull();
});

test('an edit that the service drops is told, and one that it keeps closes the product sheet', async () => {
  vi.spyOn(edits, 'fetchProductTags').mockResolvedValue([SATIVA]);
  vi.spyOn(edits, 'updateProduct').mockResolvedValue(null);
  // The update succeeds but the record read back still says 1, which is how a dropped edit shows
  // itself.
  const read = vi.spyOn(edits, 'fetchProduct').mockResolvedValue(TAGGED);
  const { onAddToCart, onClose } = await open(TAGGED, 'Edit cannabis details and strain tag');
  type('Cannabis quantity', '2');
  await press('Save details');
  screen.getByText('Package quantity was not saved. Please try again.');
  // The quantity comes back as the text "2", so the comparison with what was typed must not depend
  // on the type.
  read.mockResolvedValue({ ...TAGGED, productCannabisModel: { ...MODEL, cannabisQuantity: '2' } });
  await press('Save details');
  // The edit was opened from the details button and not on the way to the ticket, so it closes the
  // product sheet and adds nothing.
  expect([onClose.mock.calls.length, onAddToCart.mock.calls.length]).toEqual([1, 0]);
});

test('changed details reach a service that goes by the older name of the record', async () => {
  // Moves the details from `productCannabisModel` to `productCannabis`, so the sheet must both
  // read and write them under that name.
  const { productCannabisModel: _, ...rest } = TAGGED;
  let stored: ProductDetail = { ...rest, productCannabis: MODEL };
  vi.spyOn(edits, 'fetchProductTags').mockResolvedValue([SATIVA]);
  vi.spyOn(edits, 'fetchProduct').mockImplementation(async () => stored);
  vi.spyOn(edits, 'updateProduct').mockImplementation(async (_store, _menu, _id, { productCannabis }) => {
    stored = { ...stored, productCannabis: asRecord(productCannabis) };
  });
  const { onClose } = await open(stored, 'Edit cannabis details and strain tag');
  type('Cannabis quantity', '2');
  await press('Save details');
  expect(onClose).toHaveBeenCalledOnce();
  expect(stored.productCannabis).toEqual({ ...MODEL, cannabisQuantity: 2 });
});

test('a new name takes back no details that were changed elsewhere meanwhile', async () => {
  // The sheet opens with the manufacturer "Acme" while the service already holds "Mesa Farms". The
  // save must start from the record just read and change the name alone.
  const elsewhere = { ...TAGGED, productCannabisModel: { ...MODEL, manufacturer: 'Mesa Farms' } };
  vi.spyOn(edits, 'fetchProductTags').mockResolvedValue([SATIVA]);
  vi.spyOn(edits, 'fetchProduct').mockResolvedValue(elsewhere);
  const update = vi.spyOn(edits, 'updateProduct').mockResolvedValue(null);
  await open(TAGGED, 'Edit cannabis details and strain tag');
  type('Product name', 'Big Jar');
  await press('Save details');
  expect(update.mock.calls).toMatchObject([[3, 8, 4, { ...elsewhere, name: 'Big Jar' }]]);
});

test.each(['Not now', 'Fix RLD type'])('an unmapped type is put right after "%s"', async (answer) => {
  vi.spyOn(edits, 'fetchProductTags').mockResolvedValue([SATIVA]);
  const service = scriptAppService({ [`GET ${MAPPINGS}`]: mapped('BUILT_IN'), [DETAIL]: PREPARED });
  // Fails once, so the add runs into the mapping error and the later attempt goes through. The
  // rejected call never reaches the scripted service, which is why it is absent from the sent
  // requests below.
  vi.spyOn(brivelApi.cannabisCompliance, 'prepareRldInventoryForSale').mockRejectedValueOnce(
    new Error('It cannot be mapped to a purchase-limit bucket.'),
  );
  const { onAddToCart, onClose } = await open(JAR);
  testDevice.dialogs[0]?.press(answer);
  await act(settle);
  // Declining the dialog leaves the connection panel on the product sheet, while accepting it
  // opens the setup sheet.
  await press(answer === 'Not now' ? 'Save connection & check product' : 'Save details');
  expect(service.sent().filter((call) => !call.startsWith('GET'))).toEqual(answer === 'Not now' ? [REPAIR] : []);
  // Both ways clear the error and leave the product sheet open, because the cashier still has to
  // press add again.
  expect([screen.queryByText(/RLD could not map/), onClose.mock.calls]).toEqual([null, []]);
  await press('Add to cart');
  expect(onAddToCart).toHaveBeenCalledOnce();
});

describe('the purchase cost', () => {
  const COST = 'cannabis-compliance/stores/3/products/4/purchase-cost';
  // A valid view whose `current` is null, meaning that no cost is recorded yet; with one recorded,
  // the prompt would not appear.
  const VIEW: PurchaseCostView = {
    batchKey: 'b',
    saleUnit: 'G',
    productCostUpdatedAt: null,
    current: null,
    history: [],
  };
  const SETTINGS = [{ name: 'purchaseCostPromptEnabled', value: '1' }];
  beforeEach(() => {
    vi.spyOn(brivelApi.settings, 'fetchCannabisSettingsForStore').mockResolvedValue(SETTINGS);
  });

  test("is not asked of a cashier who works under an owner's account", async () => {
    // The account's own role would allow recording costs, so the test holds only if the active
    // cashier's role is weighed too.
    setActiveCashierSession({ cashierId: 9, cashierRole: 'CASHIER' });
    expect((await open(TAGGED)).onAddToCart).toHaveBeenCalledOnce();
  });

  test.each([
    ['cannot be read', failure(400)],
    ['comes without its sale unit', { ...VIEW, saleUnit: null }],
  ])('can be skipped when it %s, and a refused line keeps the prompt', async (_, reply) => {
    scriptAppService({ [`GET ${COST}`]: reply });
    const { onAddToCart } = await open(TAGGED);
    await screen.findByRole('button', { name: 'Retry loading purchase cost' });
    // The first skip is refused by the cart and must leave the prompt open, or the second press
    // would find no button. The second is accepted and closes it, which gives two calls and no
    // "STORE COST".
    onAddToCart.mockReturnValueOnce(false);
    await press('Skip purchase cost for now');
    await press('Skip purchase cost for now');
    expect([onAddToCart.mock.calls.length, screen.queryByText('STORE COST')]).toEqual([2, null]);
  });

  test('can be skipped within seconds while the service stays silent about it', async () => {
    onTestFinished(() => void vi.useRealTimers());
    scriptAppService({ [`GET ${COST}`]: heldReply().reply });
    // Fake timers start only when the settings are asked for, so rendering and the first click run
    // in real time, while the wait for the cost that follows can be advanced by hand.
    vi.mocked(brivelApi.settings.fetchCannabisSettingsForStore).mockImplementation(async () => {
      vi.useFakeTimers();
      return SETTINGS;
    });
    await open(TAGGED);
    await act(() => vi.advanceTimersByTimeAsync(WAIT_MS.optional));
    screen.getByRole('button', { name: 'Skip purchase cost for now' });
  });

  test('keeps its request key only for the same entry, and is saved only when the answer says so', async () => {
    const saved = { ...VIEW, current: { id: 1, details: { quantity: 10, amount: 60 } } };
    // The three saves meet a failure, then an answer for another batch, then one that matches the
    // entry of 10 for 60.
    scriptAppService({
      [`GET ${COST}`]: VIEW,
      [`POST ${COST}`]: inTurn(failure(400), { ...saved, batchKey: 'other' }, saved),
    });
    const save = vi.spyOn(brivelApi.cannabisCompliance, 'savePurchaseCost');
    const { onAddToCart } = await open(TAGGED);
    type('Purchase amount (USD)', '50');
    type('Quantity purchased', '10');
    await press('Save purchase cost');
    await press('Save purchase cost');
    screen.getByText(/could not be verified/);
    // The answer for the other batch does not count as saved, so this press must add nothing; the
    // total of one add at the end belongs to the last press.
    await press('Continue and add product');
    type('Purchase amount (USD)', '60');
    await press('Save purchase cost');
    await press('Continue and add product');
    // The second save repeats the first entry after a failure and keeps its key, while changing
    // the amount from 50 to 60 calls for a new one.
    const [first, again, changed] = save.mock.calls.map(([, , request]) => request.requestKey);
    expect([again === first, changed === first, onAddToCart.mock.calls.length]).toEqual([true, false, 1]);
  });
});
