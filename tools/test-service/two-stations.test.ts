// Random tickets are rung up and paid while somebody else may change their orders. The cashier is asked about each change
// that the ticket would undo, and about nothing else.
import { brivelApi, MOBILE_API_RETRY_POLICY } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { createOrder, type DemoOrder } from '@brivel/demo';
import { answeringDialogs, resetOfflineState } from '@brivel/offline/testing';
import { toastMessage } from '@brivel/ui/messages';
import fc from 'fast-check';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createChance } from '../chance';
import { type BusinessKind, startTestService } from '.';
import { loadedRegister, PATIENCE, signIn } from './online-register';
import { DEALS, ringUp, ticketPlans } from './random-tickets';
import { orderForms } from './words/orders';

/** `DAYS=500 npx vitest run two-stations` plays more of them. */
const DAYS = Number(process.env.DAYS ?? 16);
/** In one business, which then closes. */
const DAYS_IN_A_ROW = 8;
const STOCK = 10_000;
const ORDER_SENT = /^POST order\/(kiosk\/save|cashier\/checkout)$/;
const LOOK_UP = /^GET kds/;

type Change = (order: DemoOrder) => object;

const costing = ({ totalAmount }: DemoOrder, dollars: number) => ({ totalAmount: totalAmount + dollars });
const withLine = ({ orderDetails: [first, ...rest] }: DemoOrder, fields: object) => [{ ...first, ...fields }, ...rest];

/** What the service itself does to an order. */
const HARMLESS: Readonly<Record<string, Change>> = {
  nothing: () => ({}),
  'a total of its own rounding': (order) => costing(order, 0.04),
  'ready prices': (order) => ({
    orderDetails: withLine(order, { unitPrice: 1.5, totalPrice: 3, discountedPrice: 1.5 }),
  }),
  'a table': () => ({ tableNumber: 9 }),
};
const REAL: Readonly<Record<string, Change>> = {
  'a line': (order) => ({
    ...costing(order, 2),
    orderDetails: [...order.orderDetails, { productName: 'Churros', basePrice: 2, quantity: 1 }],
  }),
  'a note': (order) => ({ orderDetails: withLine(order, { productMessage: 'Without nuts' }) }),
  'another number': (order) => ({ orderDetails: withLine(order, { quantity: 99 }) }),
  'a tip': (order) => ({ ...costing(order, 3), tips: order.tips + 3 }),
  'a coupon': (order) => ({ ...costing(order, -0.06), discount: order.discount + 0.06 }),
};

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
  // The client's own waits between the sends of one request would add up to minutes.
  vi.spyOn(MOBILE_API_RETRY_POLICY, 'baseBackoffMs', 'get').mockReturnValue(1);
});

/** In its usual words on the first day, later in others. */
async function openBusiness(kind: BusinessKind, day: number) {
  const words = orderForms.flatMap((choice) => {
    const names = Object.keys(choice);
    const chance = createChance(day, kind, ...names);
    return day > 0 && chance.oneIn(3) ? [chance.pick(names)] : [];
  });
  const service = await startTestService({ words });
  onTestFinished(() => service.close());
  const business = await signIn(service, kind);
  business.deals.push(...DEALS);
  for (const product of business.demo().products) {
    const stock = { rldAvailableQuantity: STOCK, storeAvailableQuantity: STOCK, remainingQuantity: STOCK };
    Object.assign(product, { quantity: STOCK });
    Object.assign(product.productCannabisModel ?? {}, stock);
  }
  await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: '1' });
  const register = await loadedRegister();
  register.core.changeTicket({ activeCategoryId: null });
  await register.actions.onSearchChange('');
  // Some name an order only to whoever looks it up.
  const tellsOrders = !words.some((name) => /^(new-order-unnamed|repeated-order-refused)$/.test(name));
  return { kind, tellsOrders, service, business, register };
}

type Shop = Awaited<ReturnType<typeof openBusiness>>;

async function playDay({ kind, tellsOrders, service, business, register }: Shop, day: number): Promise<void> {
  const { actions, core, ticket, state } = register;
  const chance = createChance(day, kind);
  const [plan] = fc.sample(ticketPlans, { seed: day, numRuns: 1 });
  if (!plan) throw new Error('No ticket was drawn.');
  business.demo().keepsUnitPrices = plan.keepsUnitPrices;
  const loseAnswer = () => service.disturb({ kind: 'lost-reply', only: ORDER_SENT, times: 1 });
  if (chance.oneIn(4)) loseAnswer();
  if (tellsOrders && chance.oneIn(8)) service.disturb({ kind: 'error', status: 400, only: LOOK_UP });
  await ringUp(register, plan, kind === 'dispensary');

  // The ticket has an order before it is paid: the kitchen's, or a dispensary's checked one.
  expect(await actions.onPreflightCharge(), `${state().error}`).toBe(true);
  const { clientOrderKey } = ticket();
  function order(): DemoOrder {
    const [made, second] = business.demo().orders.filter((one) => one.clientOrderKey === clientOrderKey);
    if (!made || second) throw new Error('The ticket has no order, or two.');
    return made;
  }
  const lines = () => JSON.stringify(order().orderDetails);
  await vi.waitFor(order, PATIENCE);
  await core.services.awaitCurrentAutosendMutation();

  const isReal = chance.oneIn(2);
  const [what, change] = chance.pick(Object.entries(isReal ? REAL : HARMLESS));
  createOrder(business.demo(), { ...order(), ...change(order()) });
  const changed = lines();
  // A typed total, a reward or a coupon would have to be given anew.
  if (!plan.typedShare && !plan.reward && !plan.coupon && chance.oneIn(3)) {
    actions.onTipChange(20);
    if (kind === 'restaurant') {
      await actions.onIncreaseLine(ticket().cart[0]?.lineId ?? '');
      await core.services.awaitCurrentAutosendMutation();
      // The kitchen gets the new items, unless somebody else's would go.
      if (isReal) expect(lines(), what).toBe(changed);
      else await vi.waitFor(() => expect(lines(), what).not.toBe(changed), PATIENCE);
    }
  }

  const pay = (...answers: string[]) =>
    answeringDialogs(actions.onPrepareCashCheckout({ cashTendered: 50_000 }), ...answers);
  if (isReal) {
    await pay('Cancel');
    expect([order().paid, lines()], what).toEqual([false, changed]);
  }
  if (chance.oneIn(4)) loseAnswer();
  await pay(...(isReal ? ['Replace'] : []));
  service.recover();
  expect([state().error, order().paid], what).toEqual([null, true]);
  actions.onDismissCashConfirmation();
}

test.each<BusinessKind>(['restaurant', 'dispensary'])(
  'a %s asks exactly when somebody else’s change would be lost',
  async (kind) => {
    vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockReturnValue();
    for (let first = 0; first < DAYS; first += DAYS_IN_A_ROW) {
      const shop = await openBusiness(kind, first);
      for (let day = first; day < Math.min(DAYS, first + DAYS_IN_A_ROW); day++) {
        await playDay(shop, day).catch((cause: unknown) => {
          throw new Error(`Day ${day} went wrong.`, { cause });
        });
      }
      shop.register.close();
    }
  },
  3_600_000,
);
