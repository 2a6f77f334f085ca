import type { CannabisClassifiable } from '@brivel/cannabis';
import { createListeners } from '@brivel/device';
import type { CartLineItem } from '@brivel/records';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createCannabisCartProfileRefresh } from '.';
import { cartLine } from '../testing/cart-line';

const model = (grams: number, providerInventoryId = '70', metadataVersion = 'RLD:1') => ({
  rldInventoryId: 70,
  complianceProfile: {
    providerInventoryId,
    metadataVersion,
    inventoryMarket: 'DUAL',
    adultFlowerGrams: grams,
    adultConcentrateGrams: 0,
    adultEdibleThcMg: 0,
    immaturePlantCount: 0,
    medicalFlowerGrams: grams,
    medicalDerivedThcMg: 0,
  },
});
const jar = (lineId = 'a') => cartLine({ lineId, cannabisClassification: 'REGULATED', productCannabisModel: model(1) });
const NEWER = { id: 7, productCannabisModel: model(3.5) };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function openTicket(lines: CartLineItem[]) {
  const refresh = createCannabisCartProfileRefresh();
  const resumes = createListeners<void>();
  const reads: ((product: CannabisClassifiable | Promise<never>) => void)[] = [];
  const ticket = { enabled: true, scopeKey: 'acme:3', lines };
  function change(changes: Partial<typeof ticket>): void {
    refresh.update({
      ...Object.assign(ticket, changes),
      updateLines: (apply) => change({ lines: apply(ticket.lines) }),
      fetchProduct: () => new Promise((resolve) => reads.push(resolve)),
      subscribeResume: resumes.subscribe,
    });
  }
  async function answer(product: CannabisClassifiable | Promise<never>, read = reads.length - 1) {
    reads[read]?.(product);
    await vi.advanceTimersByTimeAsync(0);
  }
  change({});
  return { ticket, reads, change, answer, resume: () => resumes.emit(), stop: refresh.stop };
}

test('one read serves all lines of a package, but for one whose record was replaced meanwhile', async () => {
  const [a, b] = [jar('a'), jar('b')];
  const { ticket, reads, change, answer } = openTicket([a, b]);
  const replaced = { ...b, productCannabisModel: model(2) };
  change({ lines: [{ ...a, quantity: 4 }, replaced] });
  await answer(NEWER);
  expect(reads).toHaveLength(1);
  expect(ticket.lines).toEqual([{ ...a, quantity: 4, productCannabisModel: model(3.5) }, replaced]);
});

test.each([
  ['the same record', { id: 7, productCannabisModel: model(1) }],
  ['another product', { ...NEWER, id: 8 }],
  ['another package’s profile', { id: 7, productCannabisModel: model(3.5, '71') }],
  ['a profile that isn’t the regulator’s', { id: 7, productCannabisModel: model(3.5, '70', 'catalog:1') }],
  ['a product relabelled as merchandise', { id: 7, cannabisClassification: 'MERCHANDISE' }],
])('%s leaves a regulated line alone', async (_, product) => {
  const lines = [jar()];
  const { ticket, answer } = openTicket(lines);
  await answer(product);
  expect(ticket.lines).toBe(lines);
});

test('an unclassified line learns what it is, though another product’s read fails', async () => {
  const { ticket, answer } = openTicket([jar(), cartLine({ lineId: 'b', productId: 9 })]);
  await answer(Promise.reject(new Error('No route')), 0);
  await answer({ id: 9, cannabisClassification: 'MERCHANDISE' }, 1);
  expect(ticket.lines.map((line) => line.cannabisClassification)).toEqual(['REGULATED', 'MERCHANDISE']);
});

test.each([{ enabled: false }, { scopeKey: 'acme:4' }])('a pass overtaken by %o changes nothing', async (changes) => {
  const lines = [jar()];
  const { ticket, change, answer } = openTicket(lines);
  change(changes);
  await answer(NEWER, 0);
  expect(ticket.lines).toBe(lines);
});

test('it reads each minute and on a return, drops what arrives during a pass, and ends when stopped', async () => {
  const { reads, answer, resume, stop } = openTicket([jar()]);
  resume();
  await vi.advanceTimersByTimeAsync(60_000);
  await answer(NEWER);
  expect(reads).toHaveLength(1);
  resume();
  await answer(NEWER);
  await vi.advanceTimersByTimeAsync(60_000);
  await answer(NEWER);
  expect(reads).toHaveLength(3);
  stop();
  resume();
  expect([reads.length, vi.getTimerCount()]).toEqual([3, 0]);
});

test('keypad lines and bundle parents start nothing', () => {
  const { reads } = openTicket([
    cartLine({ productId: 0, lineType: 'custom' }),
    cartLine({ lineType: 'bundle_parent' }),
  ]);
  expect([reads.length, vi.getTimerCount()]).toEqual([0, 0]);
});
