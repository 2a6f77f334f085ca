import { WAIT_MS } from '@brivel/api';
import { connectivityStore } from '@brivel/core';
import { asRecord, isPositiveId, positiveIdOf, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import { isSameSale, sentLines } from '@brivel/offline';
import {
  buildCashierCheckoutPayload,
  findSentOrderId,
  hasOrderPromo,
  LookAgainError,
  readKeptOrder,
  saveUnlessTouched,
} from '@brivel/payments';
import type { RestaurantPosTicket } from '@brivel/records';
import { toastMessage } from '@brivel/ui/messages';
import type { KdsAutosend } from '../actions/action-context.types';
import { totalsOf } from '../sale-terms/ticket-totals';
import type { Holdings } from './holdings';
import type { Run } from './reactor';
import { isCannabisStore, storeIdOf } from './store-facts';

/** Whoever leaves may be a colleague, and staff may have changed the rest under Orders. */
const KEPT = ['cashierId', 'cashierName', 'orderTypeModel', 'orderCheckoutDataList'];

/**
 * Whoever leaves the register may charge its ticket under Orders next, so the order gets what the ticket has become. At
 * once or not at all: later on, somebody may be taking the order's money.
 */
export function updateOrderOnLeaving(register: Holdings, autosend: KdsAutosend): void {
  const { reactor, getState } = register;

  /** Without `latest` nothing is written, and who takes the order's money hears that it is older. */
  async function update(absence: Run, latest = 0): Promise<number | null> {
    const { snapshot, ticket } = getState();
    if (!snapshot || ticket.cart.length === 0) return null;
    // Its sends may all have lost their answers.
    const orderId = ticket.latestOrderId ?? (await findSentOrderId(storeIdOf(snapshot) ?? 0, ticket.clientOrderKey));
    if (!isPositiveId(orderId)) return null;
    const { appliedPromo } = ticket;
    // Without a state for the kitchen, which keeps what it has begun.
    const orderOf = (one: RestaurantPosTicket) => ({
      ...buildCashierCheckoutPayload(snapshot, one, true),
      id: orderId,
    });
    try {
      const order = orderOf(ticket);
      // A coupon that waits to be renewed is on no order yet.
      const holdsCoupon = !appliedPromo || hasOrderPromo(ticket);
      const discount = order.discount + (appliedPromo?.amount ?? 0);
      if (holdsCoupon && (await sentLines.hasAll({ ...order, discount }))) return orderId;
      // A dispensary's order would need a new check, and a save takes the coupon off its discount.
      const canFollow = !isCannabisStore(snapshot) && !appliedPromo && connectivityStore.isConnected();
      if (!canFollow) throw new Error(`Order #${orderId} can't follow its ticket.`);
      const known = await readKeptOrder(orderId);
      // The register says so once somebody is back.
      if (known.paid === true) return orderId;
      register.followTable(known);
      const { selectedTableId } = getState().ticket;
      const isWanted = async () => absence.isCurrent() && device.clock.now() < latest;
      const kept = Object.fromEntries(KEPT.map((name) => [name, known[name] ?? undefined]));
      kept.cashierId ??= positiveIdOf(asRecord(known.cashierModel).id) ?? undefined;
      // The service takes a type by this id alone, though it may name it otherwise.
      if (asRecord(kept.orderTypeModel).id == null) kept.orderTypeModel = undefined;
      const changed = withoutAbsent(Object.assign(orderOf({ ...ticket, selectedTableId }), kept));
      if (!latest && isSameSale(known, changed)) return orderId;
      // One that was made for a coupon or a payment alone isn't the kitchen's yet.
      if (known.sendToKds === false) changed.sendToKds = false;
      await saveUnlessTouched(changed, isWanted, known);
    } catch (error) {
      const older = appliedPromo
        ? `Order #${orderId} doesn't follow a ticket with a coupon. Charge it at the register.`
        : `Order #${orderId} is older than the ticket at the register. Use Update Ticket there before you charge the order.`;
      const news = error instanceof LookAgainError ? error.message : older;
      if (absence.isCurrent()) toastMessage.warningToastWith15Seconds(news);
    }
    return orderId;
  }

  reactor.react(
    () => [getState().isFocused],
    (run, [isFocused]) => {
      if (isFocused || register.isPaymentInProgress()) return;
      const latest = device.clock.now() + WAIT_MS.optional;
      // It fails only once somebody else has taken the register over.
      autosend.sendInTurn(() => update(run, latest)).catch(() => undefined);
    },
  );

  /** Null while somebody is at the register. */
  let totalLeft: number | null = null;
  reactor.react(
    () => [getState().isFocused, getState().ticket.selectedTipPercent],
    (run, [isFocused]) => {
      const before = totalLeft;
      totalLeft = isFocused ? null : totalsOf(getState().snapshot, getState().ticket).total;
      // The guest has chosen another tip at the customer display.
      if (before === null || totalLeft === null || totalLeft === before) return;
      // After the sends, but not as one of them: a payment would wait for it.
      const sent = autosend.awaitCurrentAutosendMutation();
      sent.then(() => (run.isCurrent() ? update(run) : null)).catch(() => undefined);
    },
  );
}
