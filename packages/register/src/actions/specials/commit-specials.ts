/*
 * Puts a fully configured group of email specials on the ticket, together with a newly confirmed
 * order type if there is one. The commit checks the group against the live ticket and store, reads
 * the new type's form, asks the service about the offer again, and then writes cart and ticket
 * fields in one change. Because each request leaves time for changes, the checks run again after
 * it. The exported function guards against a second run, closes the sheet on success and shows
 * errors that were thrown.
 */
import { orderContextRepository } from '@brivel/catalog';
import {
  assertNativeEmailOfferFulfillmentAvailable,
  finishNativeEmailOfferGroup,
  nativeEmailOfferEligibleOrderTypes,
  nativeEmailOfferGroupMembers,
  nativeEmailOfferOrderTypeKind,
  revalidateMarketingOffer,
} from '@brivel/marketing';
import type { EmailOfferGroup, ServiceMode, TableId } from '@brivel/records';
import { hasProductBlockedForOrderType } from '@brivel/sale-rules';
import { getDisplayError } from '../../display-error';
import { checkoutFormFor, lostRewardNote, type TicketPatch } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { sellableCart, writeCart } from '../cart-writes';
import { completeOfferGuest, isCheckoutUnderWay, isGroupCurrent, offerResolver, orderTypesOf } from './offer-context';

const CONTEXT_CHANGED = 'The ticket context changed. Cancel and scan again.';

/**
 * Any kind other than dine-in and delivery becomes pickup, TO_GO for example.
 */
function serviceModeOf(kind: string): ServiceMode {
  if (kind === 'DINE_IN') return 'dine_in';
  return kind === 'DELIVERY' ? 'delivery' : 'pickup';
}

/** False when the cart was refused, which is shown already. Every other refusal is thrown. */
async function commit(
  context: RestaurantPosActionContext,
  group: EmailOfferGroup,
  orderTypeId: number,
  tableId: TableId | null,
): Promise<boolean> {
  const { snapshotRef, ticketRef } = context;
  // Compared by identity later, so a refresh that replaces the snapshot during the commit stops
  // it.
  const snapshot = snapshotRef.current;
  const isCurrent = () =>
    snapshotRef.current === snapshot && !isCheckoutUnderWay(context) && isGroupCurrent(context, group);
  // Reads the live ticket and order types at each call. Null means that the type is no longer
  // eligible.
  const eligibleKind = () => {
    const eligible = assertNativeEmailOfferFulfillmentAvailable(group, ticketRef.current, orderTypesOf(context));
    const chosen = eligible.find(({ id }) => id === orderTypeId);
    return chosen ? nativeEmailOfferOrderTypeKind(chosen) : null;
  };

  const [first] = group.members;
  if (!first || !isCurrent()) throw new Error(CONTEXT_CHANGED);
  const kind = eligibleKind();
  if (kind === null) throw new Error('Choose an eligible order type for every special.');
  const changesOrderType = orderTypeId !== group.orderTypeId;
  // Another order type is accepted only from a group that awaits confirmation. A group that keeps
  // its own type passes straight through.
  if (changesOrderType && !group.awaitingFulfillment) {
    throw new Error('Confirm the new order type before applying this special.');
  }
  const selectedTableId = kind === 'DINE_IN' ? tableId : null;

  // Has to run after every await, before anything read earlier is relied on. The table is checked
  // only with a new order type, and null stands for a skipped table.
  function assertSelection(): void {
    if (!isCurrent()) throw new Error(CONTEXT_CHANGED);
    if (eligibleKind() !== kind) throw new Error('The eligible order types changed. Cancel and scan again.');
    const tables = snapshotRef.current?.storeContext?.tables ?? [];
    if (changesOrderType && selectedTableId !== null && !tables.some(({ id }) => id === selectedTableId)) {
      throw new Error('Choose a table from this store, or skip table selection.');
    }
  }

  assertSelection();
  const products = [...context.products, ...group.members.map(({ product }) => product)];
  if (hasProductBlockedForOrderType(group.stagedCart, products, orderTypeId, kind === 'DINE_IN')) {
    throw new Error('An item is not available for this order type. Cancel and review the ticket.');
  }

  let newOrderType: TicketPatch = {};
  if (changesOrderType) {
    // Read before anything is written, so a failure here leaves the ticket as it was.
    const fields = await orderContextRepository.getCheckoutFields(orderTypeId);
    assertSelection();
    const choice = { selectedOrderTypeId: orderTypeId, serviceMode: serviceModeOf(kind), selectedTableId };
    newOrderType = { ...choice, ...checkoutFormFor(snapshot, { ...ticketRef.current, ...choice }, fields) };
  }

  // The resolver's false makes the service insist on the order type now. The first member's answer
  // covers the whole group.
  const fresh = await revalidateMarketingOffer(
    first.offer,
    group.storeId,
    offerResolver(orderTypeId, false),
    isCurrent,
  );
  assertSelection();
  const stillAllowed = nativeEmailOfferEligibleOrderTypes(nativeEmailOfferGroupMembers(fresh), orderTypesOf(context));
  if (!stillAllowed.some(({ id }) => id === orderTypeId)) {
    throw new Error('The offer fulfillment requirements changed. Cancel and scan again.');
  }

  const update = finishNativeEmailOfferGroup(group, ticketRef.current, fresh);
  const cart = sellableCart(context, update.cart);
  if (!cart) return false;
  assertSelection();
  // The new order type is spread last, so its table and form win over the same fields in the
  // update.
  return writeCart(context, cart, { ...update, ...newOrderType });
}

/** Puts all of a staged group on the ticket in one change, or nothing. A refused group stays open. */
export async function completeConfiguredEmailOffers(
  context: RestaurantPosActionContext,
  group: EmailOfferGroup,
  orderTypeId: number,
  tableId: TableId | null,
): Promise<boolean> {
  // Set on the shared group object before the first await, so a second tap returns at once. The
  // finally block releases it, and a refused group can be tried again.
  if (group.committing) return false;
  group.committing = true;
  // The commit replaces the ticket, and the note on a lost reward needs the earlier one to
  // compare.
  const before = context.ticketRef.current;
  try {
    if (!(await commit(context, group, orderTypeId, tableId))) return false;
    const count = group.members.length;
    context.emailOfferGroupRef.current = null;
    context.setProductDetail(null);
    const note = lostRewardNote(before, context.ticketRef.current);
    context.showReady(`Customer added · ${count} configured email special${count === 1 ? '' : 's'} applied.${note}`);
    // Not awaited: the specials are already on the ticket, and a profile that can't be read
    // doesn't undo them.
    void completeOfferGuest(context);
    return true;
  } catch (error) {
    // Cancelled meanwhile, it concerns nobody.
    if (context.emailOfferGroupRef.current === group) context.setTicketError(getDisplayError(error));
    return false;
  } finally {
    group.committing = false;
  }
}
