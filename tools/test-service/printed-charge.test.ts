// Random tickets go through the register, the service and the receipt printer. The paper must say what was charged.
import { brivelApi, splitRepository } from '@brivel/api';
import { authStore } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { createOrder, settingsOf } from '@brivel/demo';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { resetOfflineState } from '@brivel/offline/testing';
import { calculateMobileTicketDraft, checkoutRepository, type MobileTicketDraft } from '@brivel/payments';
import { printCustomerReceipt, savePrinterUsbConfig } from '@brivel/printing';
import {
  buildOrderReceiptForSubOrder,
  buildPartialPayment,
  buildSplitCheckPayloadFromSubOrder,
  buildSplitItemSubOrdersFromSummary,
  computeGrandTotal,
  computeOrderChecks,
  moveQuantity,
  plainCents,
  roundPlainCurrency,
  type SplitOrder,
  type SplitPaymentSummary,
  sumOf,
} from '@brivel/sale-rules';
import fc from 'fast-check';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startTestService } from '.';
import { loadedRegister, PATIENCE, signIn } from './online-register';
import { DEALS, type Register, ringUp, ticketPlans } from './random-tickets';

interface Shop {
  readonly type: 'restaurant' | 'retail' | 'cannabis';
  readonly taxPercent: string;
  readonly taxIncluded?: boolean;
}

const TICKETS = 15;
const STOCK = 10_000;
const LEAST_CARD_CHARGE = 0.5;

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
});

async function openShop({ type, taxPercent, taxIncluded = false }: Shop) {
  const service = await startTestService();
  onTestFinished(() => service.close());
  const business = await signIn(service, type === 'cannabis' ? 'dispensary' : 'restaurant');
  business.settings.businessType = type.toUpperCase();
  authStore.setBusinessType(type);
  business.deals.push(...DEALS);
  await brivelApi.settings.updateConfiguration({ parameter: 'Tax', value: taxPercent });
  for (const row of settingsOf(business.demo()).cannabis) if (row.name === 'taxIncluded') row.value = `${taxIncluded}`;
  for (const product of business.demo().products) {
    Object.assign(product, { quantity: STOCK });
    const stock = { rldAvailableQuantity: STOCK, storeAvailableQuantity: STOCK, remainingQuantity: STOCK };
    Object.assign(product.productCannabisModel ?? {}, stock);
  }
  const printer = (testDevice.printers = createFakePrinters());
  await savePrinterUsbConfig({ vendorId: 1, productId: 2 });
  const register = await loadedRegister();
  register.core.changeTicket({ activeCategoryId: null });
  await register.actions.onSearchChange('');
  const taxIsRate = service.forms.includes('order-tax-rate');
  return {
    business,
    register,
    taxIsRate,
    lastPaper: () => Buffer.from(printer.jobs.at(-1)?.bytes ?? []).toString('latin1'),
  };
}

async function pay({ actions, context, state }: Register, byCard: boolean): Promise<void> {
  // A dispensary's quote may have run out since, and is asked for anew.
  const isAllowed = () => expect(context.cannabisCompliance?.checkoutAllowed).not.toBe(false);
  const option = context.paymentOptions.find((each) => (byCard ? each.supportsCardPresent : each.supportsCash));
  actions.onPaymentOptionSelect(option?.id ?? 0);
  await vi.waitFor(isAllowed, PATIENCE);
  await actions.onPreflightCharge();
  await vi.waitFor(isAllowed, PATIENCE);
  await (byCard ? actions.onPrepareCardPresentCheckout() : actions.onPrepareCashCheckout({ cashTendered: 5000 }));
  if (state().terminalPayment) await actions.onTerminalPaymentSuccess(`pi_${state().ticket.latestOrderId}`);
  expect(state()).toMatchObject({ error: null, ticket: { checkoutStatus: 'completed' } });
  actions.onDismissCashConfirmation();
}

/** In cents. */
function amountsOn(paper: string) {
  const centsOf = (pattern: RegExp) =>
    sumOf([...paper.matchAll(pattern)], ([, sign, dollars]) => plainCents(Number(`${sign}${dollars}`)));
  const row = (label: string) => centsOf(new RegExp(`^ *${label}(?: \\(.*\\))?: ()\\$([\\d.]+)$`, 'gm'));
  return {
    // Long names run over several lines.
    items: centsOf(/^[\d.]+ X [^$]*\s- ()\$([\d.]+)$/gm) + centsOf(/^ {2}\S [^$]* ([+-])\$([\d.]+)$/gm),
    subtotal: row('Subtotal'),
    tax: row('Sales Tax'),
    exciseTax: row('Excise Tax'),
    tip: row('Tips'),
    total: row('Total'),
  };
}

interface Printed {
  /** False where the total doesn't show how much of it the goods are, as beside a coupon of unknown worth. */
  readonly tellsGoods: boolean;
  /** False where the total doesn't show that the order holds its tax as a rate. */
  readonly tellsTax: boolean;
  /** By how many cents goods and taxes may miss: of an order that holds a rate, only the total is known exactly. */
  readonly misses: number;
}

function expectPaperToSay(
  paper: string,
  draft: MobileTicketDraft,
  { type, taxIncluded }: Shop,
  { tellsGoods, tellsTax, misses }: Printed,
): void {
  const printed = amountsOn(paper);
  expect(printed.items, paper).toBe(printed.subtotal);
  expect(printed.tip, paper).toBe(plainCents(draft.tip));
  const includedTaxes = taxIncluded ? printed.tax + printed.exciseTax : 0;
  const goodsMissed = Math.abs(printed.subtotal + includedTaxes - plainCents(draft.subtotal));
  if (tellsGoods) expect(goodsMissed, paper).toBeLessThanOrEqual(misses);
  expect(printed.total, paper).toBe(plainCents(draft.total));
  if (taxIncluded || type === 'retail' || !tellsTax) return;
  const taxesMissed = [printed.tax - plainCents(draft.tax), printed.exciseTax - plainCents(draft.exciseTax)].map(
    Math.abs,
  );
  expect(Math.max(...taxesMissed), paper).toBeLessThanOrEqual(misses);
}

/** The next open check, after a unit was taken off it, and what all checks together come to. */
function nextCheck(order: SplitOrder, summary: SplitPaymentSummary | null) {
  const saved = buildSplitItemSubOrdersFromSummary(order, summary);
  const position = saved.findIndex(({ paid, itemList }) => !paid && itemList.length > 0);
  const checks = computeOrderChecks(moveQuantity(saved, { check: position, line: 0 }, 1), order);
  const check = checks.findIndex(({ paid, totalAmount }) => !paid && totalAmount > 0);
  return { open: checks.filter(({ paid }) => !paid), check: checks[check], total: computeGrandTotal(checks) };
}

test.each<Shop>([
  { type: 'restaurant', taxPercent: '8.25' },
  { type: 'retail', taxPercent: '7.5' },
  { type: 'cannabis', taxPercent: '7.8125' },
  { type: 'cannabis', taxPercent: '8.25', taxIncluded: true },
])(
  'the paper says what was charged, unpaid, in parts, paid and refunded: %j',
  async (shop) => {
    const { business, register, taxIsRate, lastPaper } = await openShop(shop);
    const isDispensary = shop.type === 'cannabis';

    const saysTheCharge = fc.asyncProperty(ticketPlans, async (plan) => {
      business.demo().keepsUnitPrices = plan.keepsUnitPrices;
      await ringUp(register, plan, isDispensary);
      const { snapshot, ticket } = register.state();
      if (!snapshot) throw new Error('The store is not loaded.');
      const draft = calculateMobileTicketDraft(snapshot, ticket);
      // Taxed on about $100, a rate and the dollars are the same number, and rounded goods leave cents to either.
      const leastTaxed = draft.subtotal - draft.cartDiscount - draft.promoDiscount - draft.loyaltyDiscount;
      if (leastTaxed < 105 && draft.subtotal + draft.tip > 95) business.demo().keepsUnitPrices = true;
      const orderId = (await checkoutRepository.saveRunningTicket(snapshot, ticket)).orderId ?? 0;
      const request = { orderId, snapshot, forceReprint: true };
      const savedOrder = () => business.demo().orders.find(({ id }) => id === orderId);
      // A typed total takes up what its tax was rounded by. Beside a rate, that may be a cent that the goods lost.
      const tellsGoods = !taxIsRate || !plan.typedShare;
      // On goods for 100.00, a rate and the dollars are the same number.
      const tellsTax = !taxIsRate || (tellsGoods && draft.total > 0 && Math.abs(draft.subtotal - 100) > 1);
      const misses = taxIsRate ? 2 : 0;
      async function checkPaper(printed: Printed): Promise<void> {
        expect(await printCustomerReceipt(request)).toMatchObject({ success: true });
        expectPaperToSay(lastPaper(), draft, shop, printed);
      }
      // The ticket's discount is sent without its coupon. Some services add it, and some don't.
      async function checkPapers(): Promise<void> {
        const order = savedOrder();
        if (order && draft.promoDiscount > 0) {
          order.couponModel = { couponCode: 'SPRING' };
          await checkPaper({ tellsGoods: plan.keepsUnitPrices, tellsTax, misses });
          order.discount = roundPlainCurrency(order.discount + draft.promoDiscount);
        }
        await checkPaper({ tellsGoods, tellsTax, misses });
      }
      /** Pays a copy of the order check by check, each as soon as it stands. */
      async function payInParts(): Promise<void> {
        const copy = createOrder(business.demo(), { ...structuredClone(savedOrder()), id: null, clientOrderKey: null });
        let remaining: number | null = draft.total;
        while (remaining) {
          const order = await splitRepository.readOrder(copy.id);
          const { open, check, total } = nextCheck(order, await splitRepository.readSummary(copy.id));
          expect(plainCents(total)).toBe(plainCents(draft.total));
          if (!check) throw new Error(`No check is left to pay the last ${remaining}.`);

          const receiptOrder = buildOrderReceiptForSubOrder(order, check);
          expect(await printCustomerReceipt({ ...request, receiptOrder })).toMatchObject({ success: true });
          const printed = amountsOn(lastPaper());
          expect([printed.items, printed.total], lastPaper()).toEqual([
            printed.subtotal,
            plainCents(check.totalAmount),
          ]);

          const payloads = open.map(buildSplitCheckPayloadFromSubOrder);
          const place = open.indexOf(check);
          const splitCheckId = (await splitRepository.saveItemChecks(copy.id, payloads))[place] ?? 0;
          const idempotencyKey = `mobile-split-${splitCheckId}`;
          const payload = buildSplitCheckPayloadFromSubOrder(check);
          const payment = buildPartialPayment(payload, 'cash', { splitCheckId, idempotencyKey });
          await splitRepository.recordPayment(copy.id, payment, idempotencyKey);
          remaining = (await splitRepository.readSummary(copy.id)).remainingAmount;
        }
        expect(plainCents(sumOf(copy.orderPayments, ({ amount }) => amount))).toBe(plainCents(draft.total));
      }

      await checkPapers();
      if (draft.total > 0) await payInParts();
      await pay(register, plan.byCard && !isDispensary && draft.total >= LEAST_CARD_CHARGE);
      const [payment] = savedOrder()?.orderPayments ?? [];
      expect(payment).toMatchObject({ amount: draft.total });
      await checkPapers();
      if (payment) payment.refundAmount = roundPlainCurrency(draft.total / 2);
      await checkPaper({ tellsGoods, tellsTax, misses });
    });
    // The tickets share a register, so a failing one is not run again to make it smaller.
    await fc.assert(saysTheCharge, { numRuns: TICKETS, unbiased: true, endOnFailure: true });
  },
  240_000,
);
