import { asRecord } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { GuestNotes } from '../business';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { Refusal } from '../refusal';

function notesOf({ business }: StaffRequest, guestId: string): GuestNotes {
  return (business.guestNotes[guestId] ??= {});
}

function context(request: StaffRequest, guestId: string) {
  const { flags = [], preferences = [] } = notesOf(request, guestId);
  const orders = request.state.orders
    .filter(({ customerId, paid, deleted }) => customerId === Number(guestId) && paid && !deleted)
    .sort((one, other) => new Date(other.orderDate).getTime() - new Date(one.orderDate).getTime());
  return {
    orderCount: orders.length,
    lifetimeSpend: orders.reduce((sum, { totalAmount }) => sum + totalAmount, 0),
    lastOrder: orders[0] ?? null,
    productPreferences: preferences,
    flags,
  };
}

function setPreference(request: StaffRequest, guestId: string, productId: string) {
  const notes = notesOf(request, guestId);
  const others = notes.preferences?.filter((each) => each.productId !== Number(productId)) ?? [];
  notes.preferences = [...others, request.body];
  return request.body;
}

function saveMembership(request: StaffRequest, guestId: string) {
  const notes = notesOf(request, guestId);
  return (notes.lounge = { currentPeriodSpendCents: 0, visitCount: 0, ...notes.lounge, ...request.body });
}

function checkIn(request: StaffRequest, guestId: string) {
  const { lounge } = notesOf(request, guestId);
  if (lounge?.status !== 'ACTIVE') throw new Refusal(409, 'This guest has no active lounge membership.');
  lounge.visitCount = Number(lounge.visitCount) + 1;
  return lounge;
}

function policy(request: StaffRequest) {
  const given = asRecord(askDemo(request));
  return { ...given, features: { ...asRecord(given.features), ...request.business.posFeatures } };
}

/** The demo knows no context of a guest, and has no lounge. */
export const guestContextRoutes: readonly StaffRoute[] = [
  route('GET', 'pos/customers/{n}/context', context),
  route('PUT', 'product-preferences/customers/{n}/products/{n}', setPreference),
  route('GET', 'pos/customers/{n}/lounge-membership', (request, guestId) => notesOf(request, guestId).lounge ?? null),
  route('PUT', 'pos/customers/{n}/lounge-membership', saveMembership),
  route('POST', 'pos/customers/{n}/lounge-membership/check-in', checkIn),
  route('GET', 'pos/policy', policy),
];
