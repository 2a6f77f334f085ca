import { failure, type Script } from '@brivel/api/testing';
import { catalogSyncService } from '@brivel/catalog';
import { actingCashierId, setActiveCashierSession } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { adultGuest, cartLine } from '@brivel/payments/testing';
import { sumOf } from '@brivel/sale-rules';
import fc from 'fast-check';
import { expect, test, vi } from 'vitest';
import { PRODUCTS, unlockRegister } from './testing';
import { openSale } from './testing/selling';

type Opened = Awaited<ReturnType<typeof openSale>>;
type Fate = 'answered' | 'held' | 'refused' | 'held, then refused';

const firstLine = ({ ticket }: Opened) => ticket().cart[0]?.lineId ?? '';

const TAPS = {
  keypad: ({ actions }) => actions.onAddCustomProduct(4.35),
  product: ({ actions }) => actions.onSelectProduct(1),
  confirm: ({ actions, ticket }) =>
    actions.onProductDetailConfirmCart([...ticket().cart, cartLine({ lineId: crypto.randomUUID() })]),
  closeSheet: ({ actions }) => actions.onCloseProductDetail(),
  more: (opened) => opened.actions.onIncreaseLine(firstLine(opened)),
  fewer: (opened) => opened.actions.onDecreaseLine(firstLine(opened)),
  remove: (opened) => opened.actions.onRemoveLine(firstLine(opened)),
  category: ({ actions }) => actions.onCategorySelect(2),
  pickup: ({ actions }) => actions.onServiceModeChange('pickup'),
  table: ({ actions }) => actions.onTableSelect(5),
  guest: ({ actions }) => actions.onGuestSelect(9),
  tip: ({ actions }) => actions.onTipChange(15),
  coupon: ({ actions }) => actions.onApplyCouponCode('SPRING'),
  save: ({ actions }) => actions.onSaveTicket(),
  clear: ({ actions }) => actions.onClearCart(),
  cash: ({ actions }) => actions.onPrepareCashCheckout(),
  async card({ actions, state }) {
    actions.onPaymentOptionSelect(2);
    await actions.onPrepareCardPresentCheckout();
    // A recording that is refused leaves the sheet open, for a decline or the end of the run.
    if (state().terminalPayment) await actions.onTerminalPaymentSuccess('pi_1').catch(() => undefined);
  },
  decline: ({ actions, state }) => state().terminalPayment && actions.onTerminalPaymentDecline(),
  search: ({ actions }) => actions.onSearchChange('t'),
  nextPage: ({ actions }) => actions.onLoadMoreProducts(),
  lastOrder: ({ actions }) => actions.onAddCustomerLastOrder([{ productId: 1, quantity: 2 }]),
  quickPrice: ({ actions }) => actions.onAddProductWithQuickPrice(1, 7, true),
  cashier: () => {
    setActiveCashierSession({ cashierId: actingCashierId() === 20 ? 12 : 20, cashierRole: 'MANAGER' });
    unlockRegister();
  },
  done: ({ actions }) => actions.onDismissCashConfirmation(),
  refresh: ({ actions }) => actions.onRefresh(),
} satisfies Record<string, (opened: Opened) => unknown>;

const SALES: Script = {
  'GET configuration/getByParameter/sendToKDS': { value: '1' },
  'GET product/1/pos-detail': PRODUCTS[0],
  'GET user/9': adultGuest().rawGuest,
  'GET product/1': PRODUCTS[0],
  'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'pi_1_secret_a' },
};

/** From now on each request meets the next of these fates, round and round. */
function disturb(fates: readonly Fate[]) {
  const send = testDevice.fetch;
  let sent = 0;
  testDevice.fetch = async (...request) => {
    const fate = fates[sent++ % fates.length] ?? 'answered';
    if (fate.startsWith('held')) await new Promise((resolve) => setTimeout(resolve, 700));
    return fate.endsWith('refused') ? failure(400, 'Refused.') : send(...request);
  };
}

test('whatever is tapped and however the service answers, the register ends free and its sums add up', async () => {
  const steps = fc.array(fc.tuple(fc.constantFrom(...Object.entries(TAPS)), fc.constantFrom(0, 20, 500)), {
    minLength: 4,
    maxLength: 16,
  });
  const fate = fc.constantFrom<Fate>('answered', 'answered', 'held', 'held', 'refused', 'held, then refused');

  const endsFree = fc.asyncProperty(steps, fc.array(fate, { minLength: 1 }), async (taps, fates) => {
    const opened = await openSale({
      script: SALES,
      ticket: { selectedTipPercent: 18, selectedOrderTypeId: 1, selectedTableId: 5, selectedPaymentCapabilityId: 1 },
    });
    vi.useFakeTimers();
    try {
      disturb(fates);
      const running = new Set<string>();
      for (const [index, [[name, tap], pauseMs]] of taps.entries()) {
        running.add(`${index} ${name}`);
        void Promise.resolve(tap(opened)).then(() => running.delete(`${index} ${name}`));
        await vi.advanceTimersByTimeAsync(pauseMs);
        // "Clear cart", or the "OK" of a refusal.
        const [dialog] = testDevice.dialogs;
        dialog?.press(dialog.buttons.at(-1)?.text ?? '');
      }
      await vi.advanceTimersByTimeAsync(30_000);
      expect([...running]).toEqual([]);
      await opened.actions.onDismissTerminalPayment();

      const { status, checkout, cart, productDetailModal } = opened.register.getState();
      expect([status === 'loading', productDetailModal.loading, opened.core.isPaymentInProgress()]).not.toContain(true);
      expect(checkout.subtotal).toBeCloseTo(sumOf(cart, (line) => line.lineTotal));
      expect(checkout.total).toBeCloseTo(checkout.subtotal + checkout.tax + checkout.tip);
    } finally {
      opened.close();
      catalogSyncService.stopAutoSync();
      vi.useRealTimers();
    }
  });
  // A busy machine gets through fewer of them.
  await fc.assert(endsFree, { numRuns: 40, endOnFailure: true, interruptAfterTimeLimit: 20_000 });
}, 60_000);
