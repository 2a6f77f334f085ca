import { testDevice } from '@brivel/device/testing';
import { cashSaleIdOf } from '@brivel/offline';
import { createCardReaderFlow } from '@brivel/payments';
import type { TerminalPayment } from '@brivel/register';
import { addProductToCart, plainCents } from '@brivel/sale-rules';
import { CASHIER_PIN } from '../../test-service/accounts';
import type { Customer } from '../protocol';
import { pause } from './clock';
import { isAuthorized, type RunningApp } from './running-app';
import { shop } from './shop-link';
import type { Surroundings } from './surroundings';

const CONFIRMED =
  /payment recorded|^Cash collected|^Card (accepted|payment stored)|^Order saved offline|^Pending order/;

/** A ticket gets a further id with each intent that was cancelled. */
const isCashOf = (ticketKey: string, saleId: string): boolean =>
  [ticketKey, ...Array.from({ length: 9 }, (_, cancelled) => `${ticketKey}:${cancelled + 1}`)].some(
    (key) => cashSaleIdOf(key) === saleId,
  );

/**
 * Does what the screens say, and never looks into Orders. After a failure or a restart the ticket on the register is
 * charged again, with or without a connection, and one that is gone counts as sold.
 */
export function createCashier(app: RunningApp, { life, chance, steps }: Surroundings) {
  const { register, gate, deviceWork } = app;
  const { actions, getState: view } = register;
  let customer = life.lastCustomer;
  let hasSeenDeviceWork = false;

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
    if (CONFIRMED.test(message)) remember({ isConfirmed: true });
  });

  function answerDialogs(): void {
    const [dialog] = testDevice.dialogs;
    const { mode, busy } = register.salePinPrompt.getState();
    if (mode && !busy) void register.salePinPrompt.submit(CASHIER_PIN);
    if (!dialog) return;
    let answer = dialog.buttons.at(-1)?.text ?? '';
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
    gate.typePin(CASHIER_PIN);
    await gate.verify();
  }

  async function settleDeviceWork(): Promise<void> {
    const leave = deviceWork.start();
    await pause(500);
    hasSeenDeviceWork = true;
    for (const { state, clientSaleId } of deviceWork.getState().cashRows) {
      if (state !== 'AWAITING_CASH_CONFIRMATION') continue;
      hasSeenDeviceWork = false;
      const hasCash = customer?.gaveCash && customer.ticketKeys.some((key) => isCashOf(key, clientSaleId));
      await deviceWork.reviewCash(clientSaleId, hasCash ? 'COLLECTED' : 'NOT_COLLECTED');
    }
    leave();
  }

  function welcome(): void {
    customer = {
      number: (customer?.number ?? 0) + 1,
      wants:
        life.kind === 'dispensary' ? 'cash' : chance.pick(['cash', 'cash', 'cash', 'card', 'card', 'tab'] as const),
      ticketKeys: [],
      totalCents: null,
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

  async function takeCard(payment: TerminalPayment): Promise<void> {
    const sheet = createCardReaderFlow(() => ({
      ...payment,
      platformFeeCents: payment.applicationFeeCents,
      onSuccess: actions.onTerminalPaymentSuccess,
      onClose: () => void actions.onDismissTerminalPayment(),
    }));
    const close = sheet.start();
    await sheet.pay();
    noteFailure(sheet.getState().issue?.message);
    if (sheet.getState().phase !== 'success') sheet.cancel();
    while (sheet.getState().phase === 'success' && view().terminalPayment) {
      await pause(1500);
      await (isAuthorized() ? sheet.finish(false) : unlock());
    }
    close();
  }

  async function tender(served: Customer): Promise<void> {
    if (served.wants !== 'tab' && !(await actions.onPreflightCharge())) return pause(3000);
    // The sheet of payment methods, or the one for the cash.
    await pause(chance.between(600, 2000));
    const { cart, checkout, paymentOptions, status } = view();
    if (!isAuthorized() || cart.length === 0 || status === 'loading') return;

    remember({ isTendered: true, totalCents: plainCents(checkout.total) });
    steps.reach('tender');
    if (served.wants === 'tab') await actions.onSaveTicket();
    else if (served.wants === 'cash') await actions.onPrepareCashCheckout({ cashTendered: 500 });
    else {
      actions.onPaymentOptionSelect(paymentOptions.find((option) => option.supportsCardPresent)?.id ?? 0);
      await actions.onPrepareCardPresentCheckout();
    }
    if (view().error) await pause(4000);
  }

  async function serve(served: Customer): Promise<void> {
    const { cart, cashConfirmation, terminalPayment } = view();
    if (terminalPayment) return takeCard(terminalPayment);
    if (cashConfirmation) {
      remember({ isReceiptReported: /^(Offline r|R)eceipt printed/.test(cashConfirmation.receiptStatusMessage ?? '') });
      return actions.onDismissCashConfirmation();
    }
    if (served.isTendered && cart.length === 0) return remember({ hasLeft: true });
    if (await completeTicket()) await tender(served);
  }

  /** One glance at the register, and what follows from it. */
  async function act(welcomesMore: boolean): Promise<void> {
    await pause(chance.between(300, 1200));
    if (!isAuthorized()) return unlock();
    const { status, operatingStoreId } = view();
    if (status === 'loading') return;
    if (operatingStoreId === null) return pause(3000).then(register.resume);
    if (!hasSeenDeviceWork) return settleDeviceWork();
    if (customer && !customer.hasLeft) return serve(customer);
    if (welcomesMore) welcome();
  }

  setInterval(answerDialogs, 700);

  return { act, isIdle: () => isAuthorized() && hasSeenDeviceWork && (!customer || customer.hasLeft) };
}
