/*
 * Drives the whole product sheet through its rendered controls and checks the cart that
 * `onAddToCart` receives. It covers what needs the real screen: typing a weight, handing the scale
 * from one sheet to another, the tag question in the middle of an add, and the photo button.
 * `show` renders the sheet with a store and an empty cart, and `press` clicks and waits until
 * pending work has settled.
 */
import { brivelApi } from '@brivel/api';
import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { catalogEditRepository, catalogRepository } from '@brivel/catalog';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakeDocuments, testDevice } from '@brivel/device/testing';
import { toastMessage } from '@brivel/ui';
import { act, fireEvent, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { button } from '../../../testing/controls';
import { fakeScale } from '../testing/fake-scale';
import { BURRITO, FLOWER as UNTAGGED_FLOWER } from '../testing/products';
import { renderTranslated } from '../testing/render-translated';
import { ProductDetailModal } from './product-detail-modal';
import type { ProductDetailModalProps as Props } from './sheet-props';

/**
 * The controlled tag spares these tests the strain tag question. The test that wants the question
 * uses `UNTAGGED_FLOWER`.
 */
const FLOWER = { ...UNTAGGED_FLOWER, controlledTags: [{ id: 1 }] };

/**
 * Gives back a function rather than a cart, because nothing has been handed over yet. It reads the
 * newest call and returns undefined while there is none. `props` come last, so a test can replace
 * any default.
 */
async function show(props: Partial<Props>) {
  const onAddToCart = vi.fn<Props['onAddToCart']>();
  const given = { onAddToCart, onClose: vi.fn(), initialCart: [], scaleContext: { storeId: 3, stationId: 4 } };
  await renderTranslated(<ProductDetailModal visible product={BURRITO} {...given} {...props} />);
  await act(settle);
  return () => onAddToCart.mock.lastCall?.[0];
}

const total = () => screen.getByTestId('product-total').textContent;

async function press(control: HTMLElement) {
  fireEvent.click(control);
  await act(settle);
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

test('options, add-ons, quantity and note reach the line, at the total shown', async () => {
  const handed = await show({});
  await press(screen.getByRole('radio', { name: 'Large' }));
  await press(button('Increase quantity of Guacamole'));
  // The quantity starts at 1, and a decrease must not take it to 0. If it did, the increase after
  // it would end at 1 and not at the 2 expected below.
  await press(button('Decrease quantity'));
  await press(button('Increase quantity'));
  fireEvent.change(screen.getByPlaceholderText('Notes'), { target: { value: 'No onion' } });
  expect(total()).toBe('$23.00');
  await press(button('Add to cart'));
  expect(handed()).toMatchObject([
    { quantity: 2, lineNote: 'No onion', variants: [{ name: 'Large' }], addons: [{ name: 'Guacamole', quantity: 1 }] },
  ]);
});

test('a weight can be typed key by key, and Enter adds it', async () => {
  const handed = await show({ product: FLOWER });
  screen.getByText('$10.00 / g');
  await userEvent.clear(screen.getByLabelText('Quantity'));
  await userEvent.keyboard('3.5');
  // The tier asks $30.00 for 3.5 g, and 30 / 3.5 = 8.571 is shown as $8.57, where a single gram
  // costs $10.00.
  screen.getByText('$8.57 / g');
  expect([total(), button('7g price tier').textContent]).toEqual(['$30.00', '7gInsufficient stock']);
  await userEvent.keyboard('{Enter}');
  await act(settle);
  expect(handed()).toMatchObject([{ quantity: 3.5 }]);
});

test('a fixed quantity is changed by no control, and starts no scale', async () => {
  const scale = fakeScale();
  const handed = await show({ product: FLOWER, fixedQuantity: 1 });
  // Both the tier and the increase would change the quantity of an ordinary sheet. Here the line
  // must still end at 1.
  await press(button('3.5g price tier'));
  await press(button('Increase quantity'));
  await press(button('Add to cart'));
  expect([handed(), scale.isRunning()]).toMatchObject([[{ quantity: 1 }], false]);
});

test("weighing a recommended product leaves the first one's weight alone, and gives the scale back", async () => {
  const scale = fakeScale();
  const second = { ...FLOWER, id: 9, name: 'Night Owl' };
  vi.spyOn(brivelApi.catalog, 'fetchPosFrequentlyBoughtTogether').mockResolvedValue({
    recommendations: [{ product: { id: 9, name: 'Night Owl' } }],
  });
  vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue(second);
  const handed = await show({ product: FLOWER, recommendationsEnabled: true });
  act(() => scale.weigh(2));
  await press(button('Use detected weight, 2 g'));

  // From here two sheets are mounted whose buttons have the same names, so queries for the second
  // go through `top`.
  await press(button('Choose Night Owl'));
  const top = within(await screen.findByLabelText('Night Owl'));
  await top.findByText('Scale connected');
  act(() => scale.weigh(4));
  await press(top.getByRole('button', { name: 'Use detected weight, 4 g' }));
  await press(top.getByRole('button', { name: 'Add to cart' }));

  screen.getByText('Added ✓');
  // The second sheet is done by now, so a running scale means that the first one has it again.
  expect(scale.isRunning()).toBe(true);
  await press(button('Add to cart + paired items'));
  // The paired line was in the cart first, so it precedes the line of the sheet itself, which
  // keeps its 2 g.
  expect(handed()).toMatchObject([
    { productId: 9, quantity: 4 },
    { productId: 2, quantity: 2 },
  ]);
});

// Once a detected weight is used, the quantity follows the scale, so 2 becomes 3.5 before the add.
// The readings of 0.4 during the held tag request and of 1 while the question is open must not
// reach the line.
test('the weight that was added stands while the checks run and while one of them asks', async () => {
  const scale = fakeScale();
  const tags = heldReply();
  const sativa = { id: 1, displayName: 'Sativa', active: true };
  // The first request is held open so that the scale can change during it. It then finds no tags,
  // which brings up the strain question.
  vi.spyOn(catalogEditRepository, 'fetchProductTags')
    .mockImplementationOnce(() => tags.reply().then(() => []))
    .mockResolvedValue([]);
  vi.spyOn(catalogEditRepository, 'fetchProductTagDefinitions').mockResolvedValue([sativa]);
  vi.spyOn(catalogEditRepository, 'assignProductTags').mockResolvedValue([sativa]);
  const handed = await show({ product: UNTAGGED_FLOWER });
  act(() => scale.weigh(2));
  await press(button('Use detected weight, 2 g'));
  act(() => scale.weigh(3.5));

  await press(button('Add to cart'));
  act(() => scale.weigh(0.4));
  await act(() => tags.release());
  await press(await screen.findByRole('radio', { name: 'Sativa' }));
  act(() => scale.weigh(1));
  await press(button('Save tag & add'));
  expect(handed()).toMatchObject([{ quantity: 3.5 }]);
});

test("the regulator's facts leave out what says nothing, but not a No", async () => {
  const facts = { rldInventoryId: 7, rldStrainName: 'xxx', rldMedicalOnly: false, rldPackageContentQuantity: 3.5 };
  await show({ product: { ...BURRITO, productCannabisModel: { ...facts, uom: 'g' } } });
  await press(button('Full product & inventory details'));
  expect([screen.queryByText('Strain'), screen.getAllByText('No').length]).toEqual([null, 2]);
  screen.getByText('3.5 g');
});

// The first row's odd capitals show that the type is compared without regard to case. The third is
// one byte above the limit of 10,485,760. For the null file the fake camera rejects with the code
// of a cancelled document, which must raise no error toast.
test.each([
  ['a photo', { mimeType: 'image/PNG' }, []],
  ['a GIF', { mimeType: 'image/gif' }, [['Choose a JPEG, PNG, or WebP image.']]],
  ['a byte too many', { mimeType: 'image/png', size: 10_485_761 }, [['Product images must be 10 MB or smaller.']]],
  ['a cancel', null, []],
])("a manager's camera gives %s", async (what, file, errors) => {
  const toasts = vi.spyOn(toastMessage, 'errorToastWithClose');
  const upload = vi.spyOn(catalogEditRepository, 'uploadProductPhoto').mockResolvedValue('https://photos.test/1.png');
  testDevice.granted.add('camera');
  testDevice.documents = Object.assign(createFakeDocuments(), {
    takePhoto: async () => file ?? Promise.reject(Object.assign(new Error(), { code: 'E_DOCUMENT_CANCELLED' })),
  });
  await show({});
  await press(button('Add a picture'));
  testDevice.dialogs[0]?.press('Take photo');
  await act(settle);
  expect(toasts.mock.calls).toEqual(errors);
  // The three arguments kept are store 3, menu 8 and product 1. The file itself is cut off before
  // comparing.
  expect(upload.mock.calls.map((call) => call.slice(0, 3))).toEqual(what === 'a photo' ? [[3, 8, 1]] : []);
  button(what === 'a photo' ? 'Replace product photo' : 'Add a picture');
});

test('a cashier is offered no change of the photo', async () => {
  await signInForTest({ role: 'CASHIER' });
  await show({});
  // The button is there for a cashier too, but it is disabled, so the press must open no dialog.
  await press(button('Add a picture'));
  expect(testDevice.dialogs).toEqual([]);
});
