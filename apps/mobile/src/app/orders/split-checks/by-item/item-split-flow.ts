import { ApiHttpError, splitRepository } from '@brivel/api';
import { choose, createExclusive, createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { dollarText, LookAgainError } from '@brivel/payments';
import { printCustomerReceipt } from '@brivel/printing';
import { bootstrapRepository } from '@brivel/register';
import {
  addCheck,
  buildOrderReceiptForSubOrder,
  buildSplitCheckPayloadFromSubOrder,
  buildSplitItemSubOrdersFromSummary,
  computeGrandTotal,
  computeOrderChecks,
  type LinePlace,
  moveLine,
  moveQuantity,
  orderedQuantities,
  PAYMENT_REMAINING_EPSILON,
  removeCheck,
  removeLine,
  roundPlainCurrency,
  type SplitCheck,
  type SplitOrder,
  type SplitPaymentSummary,
  type SplitTender,
  validateSplitItemQuantities,
} from '@brivel/sale-rules';
import { settleRequests } from '../../order-requests';
import { canSplit } from '../../split-guards';
import { loadFailure, readUndeleted } from '../read-undeleted';
import { balanceOf, excessRefusal } from '../split-balance';
import { CARD_HINT, createSplitCharger } from '../split-charger';
import { createDraftSaves } from './draft-saves';

type Checks = readonly SplitCheck[];

export interface CheckWork {
  readonly kind: 'charge' | 'print';
  readonly position: number;
}

export interface ItemSplitState {
  /** None until a load has succeeded. */
  readonly order: SplitOrder | null;
  readonly loading: boolean;
  readonly checks: Checks;
  readonly complete: boolean;
  readonly busy: CheckWork | null;
  /** A leave, or another load, is held until the draft is saved. */
  readonly leaving: boolean;
  readonly message: { readonly kind: 'success' | 'error'; readonly text: string } | null;
  readonly quantityPrompt: (LinePlace & { readonly quantity: number }) | null;
}

/** A line that moved during a charge would have the payment booked on other items. */
export const isEditable = ({ busy, leaving }: ItemSplitState): boolean => !leaving && busy?.kind !== 'charge';

function askForTender({ label, totalAmount }: SplitCheck, recordsCards: boolean): Promise<SplitTender | 'cancel'> {
  const question = `Charge ${label} for ${dollarText(totalAmount)}?`;
  return choose({
    title: 'Charge Check',
    message: recordsCards ? `${question}\n\n${CARD_HINT}` : question,
    buttons: [
      { text: 'Cancel', answer: 'cancel', style: 'cancel' },
      { text: 'Cash', answer: 'cash' },
      { text: 'Card', answer: 'card' },
    ],
    dismissAnswer: 'cancel',
  });
}

/** A tip, a discount or an item may have changed since the open checks were saved. Without ids, they are saved anew first. */
function upToDate(saved: Checks, order: SplitOrder): Checks {
  const checks = computeOrderChecks(saved, order);
  if (computeGrandTotal(checks) === computeGrandTotal(saved)) return saved;
  return checks.map((check) => (check.paid ? check : { ...check, id: null, splitCheckId: null }));
}

export type ItemSplitFlow = ReturnType<typeof createItemSplitFlow>;

export function createItemSplitFlow(orderId: number) {
  const store = createStore<ItemSplitState>({
    order: null,
    loading: true,
    checks: [],
    complete: false,
    busy: null,
    leaving: false,
    message: null,
    quantityPrompt: null,
  });
  const { getState } = store;
  const report = (text: string) => store.setState({ message: { kind: 'success', text } });
  const warn = (text: string) => store.setState({ message: { kind: 'error', text } });
  const charger = createSplitCharger(orderId);
  const loads = createLatest();
  const chargeOrPrint = createExclusive();
  /** What the order still owes. The checks may come to more: they know nothing of payments by amount. */
  let owed = 0;
  const saves = createDraftSaves({
    orderId,
    latestChecks: () => getState().checks,
    onIds(ids) {
      const left = [...ids];
      const withId = (check: SplitCheck, id: number | null) => ({ ...check, id, splitCheckId: id });
      store.setState({
        checks: getState().checks.map((check) => (check.paid ? check : withId(check, left.shift() ?? null))),
      });
    },
    onSaved() {
      if (getState().message?.kind === 'error') store.setState({ message: null });
    },
    onFailure: warn,
  });

  const readSplit = () => Promise.all([readUndeleted(orderId), splitRepository.readSummary(orderId)]);

  function adopt(order: SplitOrder, summary: SplitPaymentSummary): void {
    const checks = upToDate(buildSplitItemSubOrdersFromSummary(order, summary), order);
    saves.adopt(checks);
    owed = summary.remainingAmount ?? balanceOf(order).remainingAmount;
    store.setState({ order, checks });
    void settleRequests(order);
  }

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    const { order: shown } = getState();
    store.setState({ loading: true, order: null, message: null });
    try {
      const [order, summary] = await readSplit();
      if (!isCurrent()) return;
      adopt(order, summary);
      store.setState({ complete: Boolean(order.paid) });
      void charger.readTenders(order);
    } catch (error) {
      if (!isCurrent()) return;
      // A lost connection takes no arrangement away. A refusal does, or an order that is gone could never be left.
      const isGone = error instanceof ApiHttpError || error instanceof LookAgainError;
      if (!isGone) store.setState({ order: shown });
      warn(loadFailure(error, 'Failed to load the order and its split checks.'));
    }
    store.setState({ loading: false });
  }

  function edit(change: (checks: Checks) => Checks): void {
    const { order, checks } = getState();
    if (!order || !isEditable(getState())) return;
    const changed = change(checks);
    if (changed === checks) return;
    const labelled = changed.map((check, index) => ({ ...check, label: `Check ${index + 1}` }));
    store.setState({ checks: computeOrderChecks(labelled, order) });
    saves.saveInBackground();
  }

  /** The check's id, or null when the cashier has been told why it has none. */
  async function saveForId(position: number): Promise<number | null> {
    const { order, checks } = getState();
    if (!order || checks[position]?.paid !== false || !canSplit()) return null;
    const { valid, excess } = validateSplitItemQuantities(checks, orderedQuantities(order));
    if (!valid) {
      const products = [...excess].map(([id, over]) => `Product #${id}: ${roundPlainCurrency(over)} over`);
      void tell('Quantity Error', `Quantity exceeds original order: ${products.join('; ')}`);
      return null;
    }
    await saves.flush({ needsIds: true });
    const id = saves.idAt(position);
    if (id) report(`Check ${position + 1} saved.`);
    return id;
  }

  async function closeIfCovered(): Promise<void> {
    const [order, summary] = await readSplit();
    adopt(order, summary);
    if (summary.remainingAmount === null || summary.remainingAmount > PAYMENT_REMAINING_EPSILON) return;
    await splitRepository.markOrderPaid(orderId);
    store.setState({ complete: true });
    report('All checks charged successfully.');
  }

  async function pay(order: SplitOrder, check: SplitCheck, position: number, tender: SplitTender): Promise<void> {
    const splitCheckId = await saveForId(position);
    if (!splitCheckId) throw new Error('Unable to save the split check before charging it.');
    const outcome = await charger.collect({
      order,
      tender,
      payload: buildSplitCheckPayloadFromSubOrder(check),
      splitCheckId,
    });
    if (outcome === 'canceled') return;

    const charged = `Check ${position + 1} charged successfully.`;
    report(charged);
    try {
      await closeIfCovered();
    } catch {
      // The money is taken, so this is no failed payment. But what is left isn't known, and can't be charged.
      store.setState({ order: null });
      warn(`${charged} The rest of the order could not be loaded.`);
    }
  }

  async function charge(order: SplitOrder, check: SplitCheck, position: number): Promise<void> {
    if (check.paid) return;
    const excess = excessRefusal(check.totalAmount, owed);
    if (excess) return void tell(excess.title, `${excess.message} Use Split by Amount for the rest.`);
    const tender = await askForTender(check, charger.getState().recordsCards);
    if (tender === 'cancel' || getState().checks[position]?.itemList !== check.itemList || !canSplit()) return;
    store.setState({ busy: { kind: 'charge', position } });
    try {
      await pay(order, check, position, tender);
    } catch (error) {
      // "Check 1 saved." would stand in green beside the failure.
      store.setState({ message: null });
      charger.showFailure(error);
    }
  }

  async function print(order: SplitOrder, check: SplitCheck, position: number): Promise<void> {
    store.setState({ busy: { kind: 'print', position } });
    try {
      await saves.flush({ needsIds: false });
      const { snapshot } = await bootstrapRepository.loadRestaurantBootstrap();
      const receiptOrder = buildOrderReceiptForSubOrder(order, check);
      const result = await printCustomerReceipt({
        orderId,
        snapshot,
        receiptOrder,
        forceReprint: true,
        openDrawer: false,
      });
      if (!result.success) throw new Error(result.message);
      report(`${check.label} receipt sent to printer.`);
    } catch (error) {
      void tell('Receipt print failed', errorMessage(error, 'Unable to print check.'));
    }
  }

  async function workOn(position: number, work: typeof charge): Promise<void> {
    const { order, checks, leaving } = getState();
    const check = checks[position];
    if (!order || !check?.itemList.length || leaving) return;
    const release = chargeOrPrint.take();
    if (!release) return;
    try {
      await work(order, check, position);
    } finally {
      store.setState({ busy: null });
      release();
    }
  }

  return {
    getState,
    subscribe: store.subscribe,
    charger,
    load,

    start() {
      void load();
      return loads.cancel;
    },

    async reload(): Promise<void> {
      if (getState().busy || getState().leaving) return;
      store.setState({ leaving: true });
      // A draft that the service refuses is given up for what it holds. It would also bar the way out.
      await saves.flush({ needsIds: false }).catch(() => undefined);
      store.setState({ leaving: false });
      charger.dismissFailure();
      await load();
    },

    addCheck: () => edit((checks) => addCheck(checks)),
    removeCheck: (position: number) => edit((checks) => removeCheck(checks, position)),
    removeLine: (place: LinePlace) => edit((checks) => removeLine(checks, place)),
    moveLine: (place: LinePlace) => edit((checks) => moveLine(checks, place)),

    openQuantityPrompt(place: LinePlace): void {
      const line = getState().checks[place.check]?.itemList[place.line];
      if (line && isEditable(getState())) store.setState({ quantityPrompt: { ...place, quantity: line.quantity } });
    },
    closeQuantityPrompt: () => store.setState({ quantityPrompt: null }),
    moveQuantity(quantity: number): void {
      const { quantityPrompt } = getState();
      store.setState({ quantityPrompt: null });
      if (quantityPrompt) edit((checks) => moveQuantity(checks, quantityPrompt, quantity));
    },

    async saveCheck(position: number): Promise<void> {
      try {
        await saveForId(position);
      } catch (error) {
        void tell('Unable to save check', errorMessage(error, 'Split check could not be saved.'));
      }
    },
    chargeCheck: (position: number) => workOn(position, charge),
    printCheck: (position: number) => workOn(position, print),

    /** Goes on with a leave once the service holds the draft. Not during a charge: the order would show its old balance. */
    async leave(goOn: () => void): Promise<void> {
      if (!isEditable(getState())) return;
      store.setState({ leaving: true });
      try {
        if (getState().order) await saves.flush({ needsIds: false });
        goOn();
      } catch (error) {
        void tell('Unable to leave Split by Item', errorMessage(error, 'Split checks could not be saved.'));
      } finally {
        store.setState({ leaving: false });
      }
    },
  };
}
