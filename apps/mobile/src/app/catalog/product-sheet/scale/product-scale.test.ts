/*
 * Tests the scale binding from a simulated reading to the row's words and the quantities it hands
 * out. Each test opens its own binding on a fake scale, feeds it readings or connection changes,
 * and compares scaleRowOf with the list of quantities pushed so far. That list shows both what was
 * set and how often, so a repeated push fails a test too.
 */
import { settle, shown } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeScale } from '../../testing/fake-scale';
import type { ScaleProduct } from './eligibility';
import { createProductScale, type ScaleContext } from './product-scale';
import { scaleRowOf } from './scale-row';

const WEIGHED: ScaleProduct = { id: 2, name: 'Blue Haze', soldByWeight: true, saleUnit: 'g' };

/**
 * Opens a binding for a weighable product at a station; the given fields come last and so replace
 * the defaults. Settling lets the scale's configuration load before the first reading. The row is
 * a function, so each call reads the state of that moment.
 */
async function open(given: Partial<ScaleContext> = {}) {
  const scale = fakeScale();
  const quantities: number[] = [];
  const binding = await shown(createProductScale());
  const onQuantity = (quantity: number) => quantities.push(quantity);
  binding.follow({ visible: true, product: WEIGHED, storeId: 3, stationId: 4, onQuantity, ...given });
  await settle();
  return { ...scale, binding, quantities, row: () => scaleRowOf(binding.getState()) };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  vi.spyOn(toastMessage, 'successToast').mockReturnValue();
});

// Unsteady readings show a trailing "…" and are not offered, and even a steady one pushes nothing
// until it is accepted.
test('the quantity follows stable readings only between "Use" and a change by hand', async () => {
  const { weigh, binding, quantities, row } = await open();
  weigh(12.3, false);
  expect(row()).toMatchObject({ text: '12.3 g …' });
  weigh(12.3);
  expect([row(), quantities]).toMatchObject([{ kind: 'offer', quantity: '12.3 g' }, []]);

  // Accepting pushes 12.3 itself, so the equal reading that follows must not push it a second
  // time.
  binding.acceptDetectedWeight();
  weigh(12.3);
  weigh(9, false);
  expect([row(), quantities]).toMatchObject([{ text: 'Wait for a steady weight · 9 g …' }, [12.3]]);
  weigh(7);
  expect(row()).toMatchObject({ text: 'Using live scale · 7 g' });
  // An emptied scale pushes no zero: the 7 stays the last quantity.
  weigh(0);
  expect([row(), quantities]).toMatchObject([{ text: 'Place item on scale' }, [12.3, 7]]);

  binding.markManualOverride();
  weigh(20);
  expect(row()).toMatchObject({ text: 'Manual quantity selected · Scale has 20 g', canReview: true });
  expect(quantities).toEqual([12.3, 7]);
});

test.each([
  ['sold by the piece', { soldByWeight: false }, 'Automatic weighing is off for this product.'],
  ['weighed in no unit of weight', { saleUnit: 'EA' }, 'This product has no supported weight unit.'],
])('a product %s takes one reading, after a warning', async (_, fields, explanation) => {
  const { weigh, binding, quantities, row } = await open({ product: { ...WEIGHED, ...fields } });
  expect(row()).toBeNull();
  weigh(12.3, false);
  expect(row()).toMatchObject({ text: 'Scale detected 12.3 g', explanation });
  weigh(12.3);
  expect(row()).toMatchObject({ kind: 'offer', isWarning: true });
  // A product not meant for weighing moves to "applied" instead of "scale", so the later 20 is
  // ignored and the row disappears.
  binding.acceptDetectedWeight();
  weigh(20);
  expect([row(), quantities]).toEqual([null, [12.3]]);
});

test('what lies on the scale is never offered as a number of packages', async () => {
  // Whole packages together with no sale by weight make the scale's quantity null, so accepting
  // returns early and the row stays a plain status.
  const product = { ...WEIGHED, saleUnit: 'pkg', productCannabisModel: { rldQuantityMustBeWholeNumber: true } };
  const { weigh, binding, quantities, row } = await open({ product: { ...product, soldByWeight: false } });
  weigh(3.52);
  binding.acceptDetectedWeight();
  expect([row(), quantities]).toMatchObject([{ kind: 'status', text: 'Scale detected 3.52 g' }, []]);
});

test('a lost scale is told of once for each loss, and its last reading is not applied', async () => {
  const toasts = vi.spyOn(toastMessage, 'warningToastWithClose').mockReturnValue();
  const { weigh, publish, binding, quantities } = await open();
  weigh(5);
  // Of the three losses, the second follows "connecting" with no "connected" between, so it
  // belongs to the first; only the last is new, which makes two warnings.
  for (const connection of ['disconnected', 'connecting', 'disconnected', 'connected', 'disconnected'] as const) {
    publish({ connection });
  }
  binding.acceptDetectedWeight();
  expect([toasts.mock.calls.length, quantities]).toEqual([2, []]);
});

test('the scale runs only for a station, in the foreground and while the sheet is open', async () => {
  // A station id of 0 is falsy and counts as no station.
  expect((await open({ stationId: 0 })).isRunning()).toBe(false);
  const { isRunning, binding } = await open();
  const steps = [
    () => testDevice.changeAppState('background'),
    () => testDevice.changeAppState('active'),
    binding.leave,
  ];
  // The comma runs the step first and then reads whether the scale is running, giving one answer
  // after each step.
  expect(steps.map((step) => (step(), isRunning()))).toEqual([false, true, false]);
});
