import type { ProductDetail, SavedOrder } from '@brivel/records';
import { addProductToCart, plainCents, plainCentsOf, sumOf } from '@brivel/sale-rules';
import { openOrderPage } from '../../test-service/order-page';
import type { Customer, Errand } from '../protocol';
import { pause } from './clock';
import {
  createAddProductFlow,
  createAmountSplitFlow,
  createItemSplitFlow,
  createRefundFlow,
  type OrderFlow,
  orderFacts,
} from './running-app';
import type { Surroundings } from './surroundings';
import { takeCard } from './take-card';

interface Desk extends Surroundings {
  readonly remember: (news: Partial<Customer>) => void;
  readonly noteFailure: (failure: string | null | undefined) => void;
  readonly unlock: () => Promise<void>;
  /** Not everybody may give money back. */
  readonly callColleague: () => Promise<void>;
}

type Served = Customer & { readonly errand: Errand };

const paidCents = ({ orderPayments }: SavedOrder) => sumOf(orderPayments, ({ amount }) => plainCentsOf(amount));
const refundedCents = ({ orderPayments }: SavedOrder) =>
  sumOf(orderPayments, ({ refundAmount }) => plainCentsOf(refundAmount));
const owedCents = (order: SavedOrder) => plainCentsOf(order.totalAmount) - paidCents(order);
/** Without what a charged card has paid: one that is recorded late may be for just as much as the money in hand. */
const paidByHandCents = ({ orderPayments }: SavedOrder) =>
  sumOf(orderPayments, ({ amount, stripePaymentIntentId }) => (stripePaymentIntentId ? 0 : plainCentsOf(amount)));

const asListed = ({ id, name = '', price, basePrice, categoryModel, productCannabisModel }: ProductDetail) => ({
  id,
  name,
  price: price ?? basePrice ?? 0,
  categoryId: categoryModel?.id ?? 0,
  productCannabisModel,
});

async function loaded(screen: { getState: () => { readonly loading: boolean } }): Promise<void> {
  do await pause(100);
  while (screen.getState().loading);
}

/**
 * Does what a customer wants of an order that has left the register. Each visit opens the order anew, does the next thing
 * that it lacks by what the screen shows, and leaves: a kill between two of them changes nothing.
 */
export function createOrderDesk({ life, chance, steps, remember, noteFailure, unlock, callColleague }: Desk) {
  const tenderOf = () => (life.kind === 'dispensary' ? 'cash' : chance.pick(['cash', 'card'] as const));

  /** The money is in the cashier's hand from here on, and is asked for only once. */
  function take({ errand, handedCents }: Served, order: SavedOrder, cents: number): number {
    if (errand.part) return errand.part.cents;
    const part = { cents, paidBefore: paidByHandCents(order) };
    remember({ errand: { ...errand, part }, handedCents: handedCents + cents });
    return cents;
  }

  async function addProduct(page: OrderFlow, order: SavedOrder): Promise<void> {
    const { menuId, busy } = page.getState();
    if (!menuId) return;
    const sheet = createAddProductFlow(() => ({
      visible: true,
      order,
      menuId,
      busy,
      onClose: () => undefined,
      setMessage: page.setMessage,
      onConfigured: page.handleAddItem,
    }));
    const close = sheet.open(menuId);
    await pause(2000);
    const { products } = sheet.getState();
    if (products.length > 0) {
      await sheet.openProductDetail(chance.pick(products));
      const { selected } = sheet.getState();
      if (selected) await sheet.addConfiguredLine(addProductToCart([], asListed(selected)));
      noteFailure(sheet.getState().failure);
    }
    close();
  }

  async function payByReader(page: OrderFlow): Promise<void> {
    await page.handleRetryCardReader();
    const { readerCharge } = page.getState();
    if (!readerCharge) return;
    const inputs = {
      ...readerCharge,
      mode: 'card_present',
      onSuccess: page.handleOrderDetailsReaderSuccess,
      onDecline: page.handleOrderDetailsReaderDecline,
      onClose: page.closeCardReader,
    } as const;
    await takeCard(inputs, () => page.getState().readerCharge !== null, { noteFailure, unlock });
  }

  async function payInCash(page: OrderFlow, order: SavedOrder, served: Served): Promise<void> {
    await page.handleCharge();
    if (!page.getState().sheets.cash) return;
    const cashTendered = take(served, order, owedCents(order)) / 100;
    await page.handleSavedCashPayment({ cashTendered, changeDue: 0 });
  }

  /** The first pays a half, and the next one the rest. */
  async function payByAmount(order: SavedOrder, served: Served): Promise<void> {
    const split = createAmountSplitFlow(order.id, () => undefined);
    const close = split.start();
    await loaded(split);
    const owed = owedCents(order);
    const cents = take(served, order, paidCents(order) > 0 ? owed : Math.ceil(owed / 2));
    split.setAmountText((cents / 100).toFixed(2));
    await split.handleCharge(tenderOf());
    noteFailure(split.charger.getState().paymentError);
    close();
  }

  async function payByItem(order: SavedOrder, served: Served): Promise<void> {
    const split = createItemSplitFlow(order.id);
    const close = split.start();
    await loaded(split);
    const first = split.getState().checks[0];
    if (first && !first.paid && split.getState().checks.length === 1 && first.itemList.length > 1) {
      split.moveLine({ check: 0, line: 0 });
    }
    const { checks } = split.getState();
    const { part } = served.errand;
    const isNext = ({ paid, totalAmount }: (typeof checks)[number]) =>
      !paid && (!part || plainCents(totalAmount) === part.cents);
    const position = checks.findIndex(isNext);
    const check = checks[position];
    if (check) {
      take(served, order, plainCents(check.totalAmount));
      await split.chargeCheck(position);
      noteFailure(split.charger.getState().paymentError);
    }
    close();
  }

  async function pay(page: OrderFlow, order: SavedOrder, served: Served): Promise<void> {
    steps.reach('tender');
    const { pays, part } = served.errand;
    // A card may pay what others have left.
    const leavesRestToReader = life.kind !== 'dispensary' && !part && paidCents(order) > 0 && chance.oneIn(2);
    if (pays === 'by amount') return leavesRestToReader ? payByReader(page) : payByAmount(order, served);
    if (pays === 'by item') return payByItem(order, served);
    return pays === 'cash' ? payInCash(page, order, served) : payByReader(page);
  }

  async function refund(page: OrderFlow, order: SavedOrder, served: Served): Promise<void> {
    const [begun] = page.getState().unansweredRefunds;
    if (begun) return page.repeatRefund(begun.refund);
    const sheet = createRefundFlow(() => ({
      visible: true,
      payments: order.orderPayments,
      onSubmit: page.handleRefund,
      onClose: () => undefined,
    }));
    sheet.choosePayment(order.orderPayments[0]?.id ?? 0);
    sheet.typeAmount((served.refundedCents / 100).toFixed(2));
    sheet.leaveAmount();
    sheet.review();
    steps.reach('tender');
    await sheet.handleConfirm();
  }

  async function doNext(page: OrderFlow, order: SavedOrder, served: Served): Promise<void> {
    const { errand } = served;
    if (errand.part && paidByHandCents(order) >= errand.part.paidBefore + errand.part.cents) {
      return remember({ errand: { ...errand, part: null } });
    }
    if (errand.part && order.paid) {
      // Something else has paid it, such as a card whose recording took its time.
      return remember({ errand: { ...errand, part: null }, handedCents: served.handedCents - errand.part.cents });
    }
    if (errand.wantsMore) return remember({ errand: { ...errand, wantsMore: false }, units: served.units + 1 });
    const units = sumOf(order.items, ({ quantity }) => quantity);
    if (!order.paid && units < served.units) return addProduct(page, order);
    // An addition without an answer was made again, and has arrived after all.
    const [extra] = order.items.filter(({ quantity }) => quantity <= units - served.units).slice(-1);
    if (!order.paid && extra) return page.handleRemoveItem(extra);
    if (!order.paid) return pay(page, order, served);

    if (errand.wantsRefund) {
      const mayRefund = orderFacts(order, page.getState()).canRefund;
      const cents = mayRefund ? Math.floor(plainCentsOf(order.orderPayments[0]?.amount) / 2) : 0;
      return remember({ errand: { ...errand, wantsRefund: false }, refundedCents: cents });
    }
    if (refundedCents(order) < served.refundedCents) {
      return orderFacts(order, page.getState()).canRefund ? refund(page, order, served) : callColleague();
    }
    remember({ hasLeft: true });
  }

  return {
    async visit(served: Served, orderId: number): Promise<void> {
      const { page, leave } = openOrderPage(orderId);
      await loaded(page);
      const { order, loadError } = page.getState();
      if (order && !loadError) await doNext(page, order, served);
      const { message } = page.getState();
      if (message?.isFailure) noteFailure(message.text);
      leave();
      await pause(loadError || message?.isFailure ? 4000 : 500);
    },
  };
}
