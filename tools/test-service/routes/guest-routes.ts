import { asList, asRecord, trimmedText } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { GuestRecord } from '@brivel/records';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';

const isNamed = ({ firstName, lastName }: Partial<GuestRecord>) =>
  Boolean(trimmedText(firstName) && trimmedText(lastName));

/** The demo searches; which profiles are finished is the service's own matter. */
function guestPage(request: StaffRequest): unknown[] {
  const status = request.query.get('profileStatus') ?? 'all';
  const guests = request.state.guests.filter((guest) => status === 'all' || isNamed(guest) === (status === 'ready'));
  return asList(askDemo({ ...request, state: { ...request.state, guests } }));
}

function ordersOfGuest({ state }: StaffRequest, guestId: string) {
  return state.orders
    .filter((order) => order.customerId === Number(guestId) && !order.deleted)
    .map(({ id, totalAmount, orderDate, orderStatusModel }) => ({
      orderId: id,
      totalAmount,
      orderDate,
      orderStatus: asRecord(orderStatusModel).name,
    }))
    .toSorted((one, other) => Number(other.orderDate) - Number(one.orderDate));
}

function setBan({ state, body }: StaffRequest): GuestRecord {
  const guest = state.guests.find(({ id }) => id === body.customerUserId);
  if (!guest) throw new Error('There is no such guest.');
  return Object.assign(guest, {
    onlineOrderingBanned: body.ban === true,
    onlineOrderingBannedReason: trimmedText(body.reason) || null,
  });
}

/** The demo verifies only the card of a guest on record, so without this no patient could be entered or edited. */
function validateMedicalCard(request: StaffRequest) {
  if (/^(X|$)/i.test(trimmedText(request.body.medicalCannabisCardId))) throw new Error('The state knows no such card.');
  const path = `cannabis-compliance/stores/${request.storeId}/medical-verifications`;
  const { cardType, limit, usedLast90Days } = asRecord(askDemo({ ...request, path }));
  const remaining = Math.max(0, Number(limit) - Number(usedLast90Days));
  return { cardType, limit, usedLast90Days, remaining, patientExpirationDate: `${new Date().getFullYear() + 1}1231` };
}

export const guestRoutes: readonly StaffRoute[] = [
  route('GET', 'user/customer/{n}/{n}', guestPage),
  route('GET', 'order/customer/{n}', ordersOfGuest),
  route('POST', 'user/customer/online-ordering-ban', setBan),
  route('POST', 'cannabis-compliance/medical-card-validations', validateMedicalCard),
];
