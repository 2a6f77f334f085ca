// A guest whose ticket is open at the register and stands under Orders too, so that staff serve them at both in turn.
import { setTimeout as pause } from 'node:timers/promises';
import { cashierApi, sessionRepository } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';
import { createOrder, type DemoOrder } from '@brivel/demo';
import { answeringEach, resetOfflineState, type ShownDialog } from '@brivel/offline/testing';
import { unlockRegister } from '@brivel/register/testing';
import { addProductToCart, plainCentsOf, sumOf } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { expect, vi } from 'vitest';
import type { Chance } from '../chance';
import type { BusinessKind } from './accounts';
import type { Business } from './business';
import { loadedRegister, PATIENCE } from './online-register';
import { createOrderDesk } from './order-desk';
import type { Register } from './random-tickets';
import type { TestService } from './test-service';

export interface Shop {
  readonly kind: BusinessKind;
  readonly service: TestService;
  readonly business: Business;
  register: Register;
}

type Units = Map<string, number>;
type Acts = Readonly<Record<string, () => unknown>>;

const WARNINGS = [
  'errorToastWithClose',
  'errorToastWith10Seconds',
  'errorToastWith15Seconds',
  'warningToastWithClose',
  'warningToastWith10Seconds',
  'warningToastWith15Seconds',
] as const;
const ORDER_SENT = /^POST order\/(kiosk\/save|cashier\/checkout)$/;
const LOST_ANSWER = { kind: 'error', status: 504, afterWork: true, only: ORDER_SENT } as const;

const GUEST_ID = 101;

/** The order and the ticket differ, so staff ask the guest before they take money for the order. */
const DIFFERENCE = /was changed|older than|paid in part|deleted or merged|outcome is unknown/;

function unitsOf(
  lines: readonly { readonly name?: unknown; readonly productName?: unknown; quantity: number }[],
): Units {
  const units: Units = new Map();
  for (const { name, productName, quantity } of lines) {
    const item = String(name ?? productName);
    units.set(item, (units.get(item) ?? 0) + quantity);
  }
  return units;
}

const paidCents = (payments: DemoOrder['orderPayments']) => sumOf(payments, ({ amount }) => plainCentsOf(amount));

const textOfUnits = (units: Units) =>
  [...units]
    .filter(([, count]) => count > 0)
    .map(([item, count]) => `${count} × ${item}`)
    .sort((one, other) => one.localeCompare(other))
    .join(', ');

export function createGuest(shop: Shop, chance: Chance) {
  const { kind, service, business } = shop;
  const state = () => shop.register.state();
  const demo = business.demo();
  const firstId = demo.nextId;
  // Each place adds items of its own: the same one at both may well be the same wish.
  const menu = demo.products.slice(0, 5);
  const [registerMenu, ordersMenu] = [menu.slice(0, 3), menu.slice(3)];
  const steps: string[] = [];
  const note = (step: string) => void steps.push(`    ${step}`);
  const said: string[] = [];
  /** The register's message line, which stays. */
  let shown = [state().error, state().message].filter((text) => text !== null);

  const wishes: Units = new Map();
  const paidLines = new Set<number>();
  let tip: { readonly from: 'register' | 'Orders'; readonly dollars?: number } = { from: 'register' };
  let table: number | null = null;
  let isLeaving = false;
  let timesAway = 0;

  let clientOrderKey = '';
  let mergedInto: number | null = null;
  let wasChangedUnderOrders = false;
  /** The ticket when its order last held the same. */
  let inStep = '';
  let difference: string | null = null;

  const ticket = () => shop.register.ticket();
  const actions = () => shop.register.actions;
  const total = () => shop.register.register.getState().checkout.total;
  const hasTicket = () => ticket().clientOrderKey === clientOrderKey && ticket().cart.length > 0;

  /** The answer that names it may be lost. Until the next save, nothing then leads from the ticket to its order's table. */
  const knowsOrder = () => !hasTicket() || ticket().latestOrderId !== null;

  function order(): DemoOrder | undefined {
    const isTheirs = (one: DemoOrder) =>
      mergedInto === null ? one.clientOrderKey === clientOrderKey : one.id === mergedInto;
    return demo.orders.find((one) => isTheirs(one) && !one.deleted);
  }
  const orderLines = () => order()?.orderDetails ?? [];
  const saleOf = (lines: Parameters<typeof unitsOf>[0], dollars: number) =>
    `${textOfUnits(unitsOf(lines))} for $${dollars}`;
  const ticketSale = () => saleOf(ticket().cart, total());
  const orderSale = () => saleOf(orderLines(), order()?.totalAmount ?? 0);
  /** Once somebody looks at such an order, it is marked as paid. */
  function isCovered(): boolean {
    const { paid = false, orderPayments = [], totalAmount = 0 } = order() ?? {};
    return paid || (orderPayments.length > 0 && paidCents(orderPayments) >= plainCentsOf(totalAmount));
  }
  const unpaidLines = () => orderLines().filter(({ id }) => !paidLines.has(id));

  const wished = (item: string) => wishes.get(item) ?? 0;
  const wish = (item: string, units: number) => wishes.set(item, Math.max(0, wished(item) + units));

  function hear(text: string): void {
    said.push(text);
    note(`“${text.replaceAll('\n', ' ')}”`);
    if (DIFFERENCE.test(text)) difference = text;
  }
  for (const warning of WARNINGS) vi.spyOn(toastMessage, warning).mockImplementation(hear);

  function answerTo({ title, buttons }: ShownDialog): string {
    const answers = buttons.map(({ text }) => text);
    const offered = (...wanted: string[]) => wanted.find((text) => answers.includes(text));
    if (/^Order #\d+ was /.test(title)) {
      if (!wasChangedUnderOrders) throw new Error('The cashier is asked about a change that nobody has made.');
      const isTicketRight = tip.from === 'register' && textOfUnits(unitsOf(ticket().cart)) === textOfUnits(wishes);
      const answer = isLeaving ? offered('Delete') : offered('Keep the order', isTicketRight ? 'Replace' : 'Cancel');
      return answer ?? 'Cancel';
    }
    const answer = offered('Clear cart', 'Remove', 'Cash', 'Delete', 'Set tip', 'OK');
    if (!answer) throw new Error(`Nobody expected “${title}” with ${answers.join(', ')}.`);
    return answer;
  }

  const answering = <Result>(work: Promise<Result>): Promise<Result> =>
    answeringEach(work, (dialog) => {
      hear(`${dialog.title}: ${dialog.message}`);
      const answer = answerTo(dialog);
      note(`→ ${answer}`);
      if (answer === 'Replace') difference = null;
      return answer;
    });

  /** Until nothing is under way any more between the register and the service. */
  async function settled(): Promise<void> {
    for (let quietTurns = 0; quietTurns < 2; quietTurns++) {
      const count = service.requests.length;
      await answering(pause(5));
      await answering(shop.register.core.services.awaitCurrentAutosendMutation());
      const isBusy = service.requests.slice(-20).some(({ status }) => !status);
      if (isBusy || count !== service.requests.length) quietTurns = -1;
    }
    const news = [state().error, state().message].filter((text) => text !== null);
    for (const text of news) if (!shown.includes(text)) hear(text);
    shown = news;
  }

  async function callColleague(): Promise<void> {
    const id = getActiveCashierSession().cashierId === 1 ? 2 : 1;
    steps.push(`cashier ${id} enters their PIN`);
    await sessionRepository.setActingCashier({ id, employeeName: `Cashier ${id}`, role: 'OWNER' });
    unlockRegister();
    await settled();
  }

  /** Whoever leaves the register finds its ticket under Orders as it stands, or has been told. */
  async function look(isFocused: boolean): Promise<void> {
    if (state().isFocused === isFocused) return;
    // Not by chance, which would make every day another one.
    if (!isFocused && timesAway++ % 2 === 0) await callColleague();
    steps.push(isFocused ? 'back to the register' : 'away from the register');
    const left = ticketSale();
    const isOpen = hasTicket() && !isCovered();
    const seller = order()?.cashierId;
    shop.register.register.setOptions({ isFocused });
    await settled();
    if (!isFocused && seller) expect(order()?.cashierId, 'Whose sale it is').toBe(seller);
    if (isFocused || !isOpen || !order() || left === inStep || difference) return;
    expect(orderSale(), 'The order that the register leaves').toBe(left);
    inStep = left;
  }

  async function ringUp(item: string): Promise<void> {
    note(item);
    const product = menu.find(({ name }) => name === item);
    if (!product) throw new Error(`${item} is not for sale.`);
    const cart = addProductToCart(ticket().cart, { ...product, price: product.basePrice });
    expect(await actions().onProductDetailConfirmCart(cart)).toBe(true);
  }

  async function beginTicket(): Promise<void> {
    if (kind === 'dispensary') await actions().onGuestSelect(GUEST_ID);
    actions().onTipChange(0);
  }

  const isChecked = () =>
    vi.waitFor(() => expect(shop.register.context.cannabisCompliance?.checkoutAllowed).toBe(true), PATIENCE);

  /** A dispensary has its order checked before the guest chooses how to pay. They choose otherwise after all. */
  async function beginPayment(): Promise<void> {
    const { context } = shop.register;
    if (kind === 'dispensary') {
      await isChecked();
      await answering(actions().onPreflightCharge());
      return actions().onChargeStep(null);
    }
    const optionFor = (ability: 'supportsCash' | 'supportsCardPresent') =>
      context.paymentOptions.find((option) => option[ability])?.id ?? 0;
    actions().onPaymentOptionSelect(optionFor('supportsCardPresent'));
    await answering(actions().onPrepareCardPresentCheckout());
    if (state().terminalPayment) await actions().onDismissTerminalPayment();
    actions().onPaymentOptionSelect(optionFor('supportsCash'));
  }

  async function saveTicket(): Promise<void> {
    if (kind === 'dispensary') await isChecked();
    await answering(actions().onSaveTicket());
  }

  const atRegister: Acts = {
    async 'rings up'() {
      const { name } = chance.pick(registerMenu);
      await ringUp(name);
      wish(name, 1);
    },
    'takes off'() {
      const units = unitsOf(unpaidLines());
      const line = ticket().cart.find(({ name, quantity }) => quantity <= Math.min(wished(name), units.get(name) ?? 0));
      if (!line || ticket().cart.length < 2 || sumOf([...wishes.values()], (count) => count) <= line.quantity) return;
      note(line.name);
      actions().onRemoveLine(line.lineId);
      wish(line.name, -line.quantity);
    },
    'changes the tip'() {
      const percent = chance.pick([0, 15, 20]);
      note(`${percent} %`);
      tip = { from: 'register' };
      actions().onTipChange(percent);
    },
    'changes the discount'() {
      const value = chance.between(0, 3);
      note(`$${value}`);
      actions().onUpdateCartDiscount(value ? { label: 'Custom Amount', mode: 'fixed', value } : null);
    },
    async 'moves the guest'() {
      if (kind !== 'restaurant' || mergedInto) return;
      const number = chance.between(1, 3);
      note(`table ${number}`);
      await actions().onTableSelect(number);
      table = knowsOrder() ? number : null;
    },
    'begins a payment': beginPayment,
    'saves the ticket': saveTicket,
    async 'is started anew'() {
      await shop.register.core.services.persistCartDraftNow();
      shop.register.close();
      await resetOfflineState();
      shop.register = await loadedRegister();
    },
  };

  const desk = createOrderDesk({ orderId: () => order()?.id ?? 0, answering, note });
  const addToOrder = (item: string) => {
    const product = menu.find(({ name }) => name === item);
    if (!product) throw new Error(`${item} is not for sale.`);
    return desk.add(product);
  };

  const underOrders: Acts = {
    async adds() {
      const { name } = chance.pick(ordersMenu);
      await addToOrder(name);
      wish(name, 1);
    },
    async removes() {
      const lines = unpaidLines();
      if (lines.length < 2) return;
      const line = chance.pick(lines);
      await desk.remove(line);
      wish(String(line.productName), -line.quantity);
    },
    async 'takes a part'() {
      // A dispensary's first part dispenses the whole order, which then stays as it is.
      if (kind !== 'dispensary') for (const id of await desk.charge({ isPart: true })) paidLines.add(id);
    },
    async 'sets the tip'() {
      const dollars = chance.between(0, 3);
      await desk.setTip(dollars);
      tip = { from: 'Orders', dollars };
    },
    async 'moves the guest'() {
      if (kind !== 'restaurant') return;
      const number = chance.between(1, 3);
      await desk.move(number);
      table = knowsOrder() ? number : null;
    },
    /** The guest joins another table, whose order takes the items along. */
    async merges() {
      const own = order();
      const { id: productId, name, basePrice } = chance.pick(ordersMenu);
      if (!own || own.orderPayments.length > 0 || kind !== 'restaurant') return;
      if (!knowsOrder()) return;
      const line = { productId, productName: name, basePrice, quantity: 1 };
      const other = createOrder(demo, { storeId: 1, totalAmount: basePrice, orderDetails: [line] });
      await cashierApi.orderManagement.merge([other.id, own.id]);
      demo.orders.push({ ...own, deleted: true });
      wish(name, 1);
      mergedInto = other.id;
      table = null;
    },
  };

  async function act(place: string, acts: Acts): Promise<void> {
    // Mostly the first ones, which are about the goods.
    const [name, work] = chance.pick(Object.entries(acts).slice(0, chance.oneIn(3) ? undefined : 3));
    steps.push(`${place} ${name}`);
    await work();
  }

  async function actAtRegister(work: () => unknown): Promise<void> {
    const losesAnswers = chance.oneIn(6);
    if (losesAnswers) service.disturb({ ...LOST_ANSWER, times: chance.pick([1, 9]) });
    await work();
    if (losesAnswers) note('(its answers were lost)');
    await settled();
    service.recover();
    if (ticketSale() === orderSale()) inStep = ticketSale();
  }

  async function clearRegister(): Promise<void> {
    await look(true);
    if (!hasTicket()) return;
    steps.push('the register clears the cart');
    await answering(actions().onClearCart());
    await settled();
    expect(ticket().cart, 'The register takes the next guest').toEqual([]);
  }

  /** The order gets what the guest wants. */
  async function askGuest(): Promise<void> {
    steps.push('staff ask the guest');
    const held = (item: string) => unitsOf(orderLines()).get(item) ?? 0;
    for (const { name } of menu) while (held(name) < wished(name)) await addToOrder(name);
    for (const { name } of menu) {
      while (held(name) > wished(name)) {
        const line = unpaidLines().find(({ productName }) => productName === name);
        if (!line) throw new Error(`${name} is paid, and not wanted.`);
        // Without anything left to pay, the order would be closed.
        while (held(name) - line.quantity < wished(name)) await addToOrder(name);
        await desk.remove(line);
      }
    }
    difference = null;
    inStep = ticketSale();
  }

  async function goToOrders(): Promise<void> {
    // Or a colleague is there already, and finds the ticket as it is.
    if (hasTicket() && (ticketSale() !== orderSale() || chance.oneIn(2))) await look(false);
    if (/older than/.test(difference ?? '')) {
      difference = null;
      await look(true);
      steps.push('the register updates the order');
      await actAtRegister(saveTicket);
    }
    // The next guest waits, and this one's order is not done yet.
    if (/deleted or merged|was changed|paid in part/.test(difference ?? '')) await clearRegister();
    if (difference) await askGuest();
  }

  async function serve(): Promise<void> {
    await look(true);
    await beginTicket();
    ({ clientOrderKey } = ticket());
    for (let left = chance.between(1, 3); left > 0; left--) {
      steps.push('the register rings up');
      await actAtRegister(() => atRegister['rings up']?.());
    }
    if (!order()) await actAtRegister(beginPayment);
    for (let left = chance.between(2, 8); left > 0 && !isCovered(); left--) {
      if (hasTicket() && (chance.oneIn(2) || !order())) {
        await look(true);
        if (hasTicket()) await actAtRegister(() => act('the register', atRegister));
      } else {
        await goToOrders();
        if (isCovered()) break;
        const before = JSON.stringify(order());
        await act('Orders', underOrders);
        wasChangedUnderOrders ||= JSON.stringify(order()) !== before;
      }
    }
  }

  async function payAtRegister(): Promise<void> {
    await look(true);
    if (ticket().cart.length === 0) return;
    steps.push('the register charges');
    if (kind === 'dispensary') await isChecked();
    const [shown, key] = [total(), ticket().clientOrderKey];
    if (await answering(actions().onPreflightCharge())) {
      actions().onChargeStep('tender');
      await settled();
    }
    if (state().chargeStep) await answering(actions().onPrepareCashCheckout({ cashTendered: 50_000 }));
    await settled();
    actions().onDismissCashConfirmation();
    const paid = demo.orders.find((one) => one.paid && one.clientOrderKey === key);
    if (paid) expect(paid.totalAmount, 'What the register charges').toBe(shown);
  }

  async function pay(): Promise<void> {
    if (hasTicket() && chance.oneIn(2)) await payAtRegister();
    if (!isCovered()) await goToOrders();
    steps.push('Orders charges');
    wasChangedUnderOrders = true;
    if (!isCovered() && chance.oneIn(2)) await desk.charge({ isPart: false });
    // A tip may be all that is left, and is no item.
    await (isCovered() ? desk.look() : desk.chargeRest());
  }

  /** Without paying. The other place hears of it only when it tries to charge them. */
  async function leave(): Promise<void> {
    isLeaving = true;
    wishes.clear();
    steps.push('the guest leaves');
    if (chance.oneIn(2)) await clearRegister();
    if (order()) await desk.delete();
    if (hasTicket()) await payAtRegister();
  }

  async function ringUpWhatTheOrderLacks(): Promise<void> {
    const units = charged();
    const lacking = menu.filter(({ name }) => wished(name) > (units.get(name) ?? 0));
    // Of a merged order, staff compare the other one themselves.
    const isNamed = (name: string) => (text: string) =>
      text.includes('deleted or merged') || (text.includes('lacks') && text.includes(name));
    const named = lacking.filter(({ name }) => said.some(isNamed(name)));
    if (named.length === 0) return;
    steps.push('the register rings up what was lacking');
    await beginTicket();
    for (const { name } of named) {
      for (let left = wished(name) - (units.get(name) ?? 0); left > 0; left--) await ringUp(name);
    }
    await payAtRegister();
  }

  const newOrders = () => demo.orders.filter(({ id, deleted }) => id >= firstId && !deleted);
  const charged = () => unitsOf(newOrders().flatMap(({ paid, orderDetails }) => (paid ? orderDetails : [])));

  return {
    steps,
    /** Fails when the guest pays for anything else than they want, or blocks the register. */
    async visit(): Promise<void> {
      await serve();
      const mayLeave = mergedInto === null && order()?.orderPayments.length === 0;
      await (mayLeave && chance.oneIn(6) ? leave() : pay());
      // The register hears of a payment under Orders as soon as somebody looks at it.
      await look(false);
      await clearRegister();
      await ringUpWhatTheOrderLacks();

      expect(textOfUnits(charged()), 'What is charged').toBe(textOfUnits(wishes));
      for (const { paid, orderPayments, totalAmount } of newOrders()) {
        expect([paid, paidCents(orderPayments)], 'Every order is paid').toEqual([true, plainCentsOf(totalAmount)]);
      }
      if (tip.dollars !== undefined && !isLeaving) expect(order()?.tips, 'The tip').toBe(tip.dollars);
      if (table !== null && !isLeaving) expect(Number(order()?.tableNumber), 'The table').toBe(table);
    },
  };
}
