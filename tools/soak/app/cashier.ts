import { lockNativeRegister } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { cashSaleIdOf } from '@brivel/offline';
import { addProductToCart, plainCents, sumOf } from '@brivel/sale-rules';
import { CASHIER_PIN, OWNER_PIN } from '../../test-service/accounts';
import type { Customer, Errand } from '../protocol';
import { pause } from './clock';
import { createOrderDesk } from './order-desk';
import { isAuthorized, type RunningApp } from './running-app';
import { shop } from './shop-link';
import type { Surroundings } from './surroundings';
import { takeCard, takeTypedCard } from './take-card';

const CONFIRMED =
  /payment recorded|^Cash collected|^Card (accepted|payment stored)|^Order saved offline|^Pending order/;

/** A ticket gets a further id with each intent that was cancelled. */
const isCashOf = (ticketKey: string, saleId: string): boolean =>
  [ticketKey, ...Array.from({ length: 9 }, (_, cancelled) => `${ticketKey}:${cancelled + 1}`)].some(
    (key) => cashSaleIdOf(key) === saleId,
  );

const UNSETTLED = 'AWAITING_CASH_CONFIRMATION';
const ORDER_NAMED = /order #(\d+)/i;

/**
 * Does what the screens say. After a failure or a restart the ticket on the register is
 * charged again, with or without a connection, and one that is gone counts as sold.
 */
export function createCashier(app: RunningApp, surroundings: Surroundings) {
  const { life, chance, steps } = surroundings;
  const { register, gate, deviceWork } = app;
  const { actions, getState: view } = register;
  let customer = life.lastCustomer;
  let hasSeenDeviceWork = false;
  /** Of the one who stands at the register. */
  let pin = CASHIER_PIN;

  function remember(news: Partial<Customer>): void {
    if (customer) shop('customer', Object.assign(customer, news));
  }

  function noteFailure(failure: string | null | undefined): void {
    if (!failure) return;
    shop('trace', `the register says: ${failure}`);
    if (customer && !customer.hasLeft) remember({ failures: [...new Set([...customer.failures, failure])] });
  }

  register.subscribe(({ message, error }, before) => {
    const key = app.ticketKey();
    if (key && customer && !customer.ticketKeys.includes(key)) remember({ ticketKeys: [...customer.ticketKeys, key] });
    if (error !== before.error) noteFailure(error);
    if (!message || message === before.message) return;
    shop('trace', `the register says: ${message}`);
    if (!CONFIRMED.test(message)) return;
    remember({ isConfirmed: true, orderId: Number(ORDER_NAMED.exec(message)?.[1]) || null });
  });

  const payments = app.openPayments(({ orderId, declineMessage }) => {
    shop('trace', `the register opens order ${orderId}: ${declineMessage}`);
    const pays = chance.pick(['reader', 'by amount'] as const);
    const errand = { wantsMore: false, wantsRefund: false, part: null, ...customer?.errand, pays };
    remember({ orderId, errand });
  });
  payments.start();

  function answerDialogs(): void {
    const [dialog] = testDevice.dialogs;
    const { mode, busy } = register.salePinPrompt.getState();
    if (mode && !busy) void register.salePinPrompt.submit(pin);
    if (!dialog) return;
    let answer = dialog.buttons.at(-1)?.text ?? '';
    if (dialog.title === 'Charge Check') answer = life.kind === 'dispensary' ? 'Cash' : chance.pick(['Cash', 'Card']);
    if (dialog.title === 'Confirm cash received') {
      // Some customers want something else first.
      if (!customer?.gaveCash && chance.oneIn(8)) answer = 'Cancel';
      else remember({ gaveCash: true });
      steps.take('with the cash in hand');
      hasSeenDeviceWork = answer !== 'Cancel';
    }
    shop('trace', `the cashier answers "${dialog.title}" with "${answer}"`);
    dialog.press(answer);
  }

  async function unlock(): Promise<void> {
    const { busy, employee, feature, error } = gate.getState();
    if (error) shop('trace', `the lock card says: ${error}`);
    if (busy) return;
    if (!feature) {
      if (error) gate.tryAgain();
      return pause(3000);
    }
    if (employee) return gate.action('open');
    if (error) await pause(5000);
    if (life.task === 'sell') pin = chance.pick([CASHIER_PIN, CASHIER_PIN, OWNER_PIN]);
    gate.typePin(pin);
    await gate.verify();
  }

  async function takeOver(nextPin: string): Promise<void> {
    pin = nextPin;
    lockNativeRegister();
    do await unlock().then(() => pause(1000));
    while (!isAuthorized());
  }

  const callColleague = () => takeOver(pin === OWNER_PIN ? CASHIER_PIN : OWNER_PIN);

  async function settleDeviceWork(): Promise<void> {
    const leave = deviceWork.start();
    await pause(500);
    const findUnsettled = () => deviceWork.getState().cashRows?.find(({ state }) => state === UNSETTLED)?.clientSaleId;
    const saleId = findUnsettled();
    hasSeenDeviceWork = deviceWork.getState().cashRows !== null && !saleId;
    if (saleId) {
      const paidTickets = customer?.gaveCash ? customer.ticketKeys : [];
      const hasCash = paidTickets.some((key) => isCashOf(key, saleId));
      await deviceWork.reviewCash(saleId, hasCash ? 'COLLECTED' : 'NOT_COLLECTED');
    }
    const isRefused = saleId !== undefined && findUnsettled() === saleId;
    leave();
    if (!isRefused) return;
    noteFailure(deviceWork.getState().error);
    // Only who took the cash may say what became of it.
    await callColleague();
  }

  const desk = createOrderDesk({ ...surroundings, remember, noteFailure, unlock, callColleague });

  function drawErrand(wants: Customer['wants']): Errand | null {
    const wantsRefund = chance.oneIn(4);
    if (wants !== 'tab') return wantsRefund ? { pays: null, wantsMore: false, wantsRefund, part: null } : null;
    if (chance.oneIn(4)) return null;
    const ways = ['by amount', 'by item', life.kind === 'dispensary' ? 'cash' : 'reader'] as const;
    return { pays: chance.pick(ways), wantsMore: chance.oneIn(2), wantsRefund, part: null };
  }

  function welcome(): void {
    const wants =
      life.kind === 'dispensary'
        ? chance.pick(['cash', 'cash', 'tab'] as const)
        : chance.pick(['cash', 'cash', 'card', 'card', 'typed card', 'tab', 'tab'] as const);
    customer = {
      number: (customer?.number ?? 0) + 1,
      wants,
      errand: drawErrand(wants),
      ticketKeys: [],
      orderId: null,
      totalCents: null,
      units: 0,
      handedCents: 0,
      refundedCents: 0,
      isTendered: false,
      gaveCash: false,
      isConfirmed: false,
      isReceiptReported: false,
      hasLeft: false,
      failures: [],
    };
    remember({});
  }

  async function addProduct(): Promise<void> {
    if (app.products().length === 0) return;
    const product = chance.pick(app.products());
    await actions.onSelectProduct(product.id);
    if (view().productDetailModal.visible)
      await actions.onProductDetailConfirmCart(addProductToCart(view().ticketCart, product));
    actions.onCloseProductDetail();
  }

  /** False while the ticket lacks something. */
  async function completeTicket(): Promise<boolean> {
    const { selectedGuest, tables, selectedTableId, cart } = view();
    if (life.kind === 'dispensary' && !selectedGuest) {
      actions.onGuestSearchChange('555');
      await actions.onGuestSearch();
      const [guest] = view().guestResults;
      if (guest) await actions.onGuestSelect(guest.id);
    } else if (tables.length > 0 && selectedTableId === null) await actions.onTableSelect(chance.pick(tables).id);
    else if (cart.length === 0 || (!customer?.isTendered && cart.length < 3 && chance.oneIn(3))) await addProduct();
    else return true;
    return false;
  }

  async function tender(served: Customer): Promise<void> {
    if (served.wants !== 'tab' && !(await actions.onPreflightCharge())) return pause(chance.pick([3000, 3000, 30_000]));
    // The sheet of payment methods, or the one for the cash.
    await pause(chance.between(600, 2000));
    const { cart, checkout, paymentOptions, status } = view();
    if (!isAuthorized() || cart.length === 0 || status === 'loading') return;

    const totalCents = plainCents(checkout.total);
    const handedCents = served.wants === 'cash' ? totalCents : 0;
    remember({ isTendered: true, totalCents, handedCents, units: sumOf(cart, ({ quantity }) => quantity) });
    steps.reach('tender');
    if (served.wants === 'tab') await actions.onSaveTicket();
    else if (served.wants === 'cash') await actions.onPrepareCashCheckout({ cashTendered: 500 });
    else {
      const isTyped = served.wants === 'typed card';
      const ability = isTyped ? 'supportsManualCard' : 'supportsCardPresent';
      actions.onPaymentOptionSelect(paymentOptions.find((option) => option[ability])?.id ?? 0);
      await (isTyped ? payments.payByManualCard() : payments.payByReader());
    }
    // A ticket that is still being checked with the state opens only once it is left alone for a while.
    if (view().error) await pause(chance.pick([4000, 4000, 30_000]));
  }

  async function serve(served: Customer): Promise<void> {
    const { cart, cashConfirmation, terminalPayment, manualCardPayment } = view();
    if (terminalPayment) {
      const inputs = {
        ...terminalPayment,
        platformFeeCents: terminalPayment.applicationFeeCents,
        onSuccess: payments.readerApproved,
        onDecline: payments.stripeReaderDeclined,
        onClose: () => void actions.onDismissTerminalPayment(),
      };
      return takeCard(inputs, () => view().terminalPayment !== null, { noteFailure, unlock });
    }
    if (manualCardPayment) {
      const inputs = {
        ...manualCardPayment,
        onSuccess: payments.manualCardApproved,
        onDecline: payments.manualCardDeclined,
        onClose: actions.onDismissManualCardPayment,
      };
      return takeTypedCard(inputs, () => view().manualCardPayment !== null, { noteFailure, unlock });
    }
    if (cashConfirmation) {
      remember({ isReceiptReported: /^(Offline r|R)eceipt printed/.test(cashConfirmation.receiptStatusMessage ?? '') });
      return actions.onDismissCashConfirmation();
    }
    if (served.isTendered && cart.length === 0) {
      const { errand, orderId } = served;
      return errand && orderId ? desk.visit({ ...served, errand }, orderId) : remember({ hasLeft: true });
    }
    if (await completeTicket()) await tender(served);
  }

  /** One glance at the register, and what follows from it. */
  async function act(welcomesMore: boolean): Promise<void> {
    await pause(chance.between(300, 1200));
    if (!isAuthorized()) return unlock();
    const { status, operatingStoreId } = view();
    if (status === 'loading') return;
    if (operatingStoreId === null) return pause(3000).then(register.resume);
    surroundings.mayStorageFail = true;
    if (!hasSeenDeviceWork) return settleDeviceWork();
    if (customer && !customer.hasLeft) return serve(customer);
    if (welcomesMore) welcome();
  }

  setInterval(answerDialogs, 700);

  return {
    act,
    /** Only whoever sold something offline can send it. */
    takeOver,
    isIdle: () => isAuthorized() && hasSeenDeviceWork && (!customer || customer.hasLeft),
  };
}
