// What a kitchen ticket says about an order and its lines.
import { wallTimeIn, type WallTime } from '@brivel/core/rules';
import type { KitchenModifierRules } from '@brivel/core/tenant-settings';
import { trimmedText } from '@brivel/core/values';
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { checkoutFieldValue, orderTypeName } from '../order/order-facts';
import { hourAndMinute, isValidTime, localWallTime, meridiem, monthName, type PrintMoment } from '../text/dates';
import { compactText } from '../text/plain-text';
import { kitchenModifiersForSideSubstitution, selectedFriesSubstitution } from './side-substitution';
import { summarizeTacoPackageModifiers } from './taco-package';

/** A text typed all in capitals gets a capital for each word instead. */
export function readableKitchenText(value: unknown): string {
  const text = compactText(value);
  // Mixed case is taken as intended and stays: "BBQ Ribs" is returned as it is, while "GREEN
  // CHILE" goes on and becomes "Green Chile".
  if (!/[A-Z]/.test(text) || /[a-z]/.test(text)) return text;
  return text.toLowerCase().replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
}

const dateText = (wall: WallTime) => `${monthName(wall)} ${wall.day}, ${wall.year}`;

/** "Apr 2, 2026 3:05pm" */
export function kitchenDateTime(time: number, moment: PrintMoment): string {
  const wall = localWallTime(time, moment);
  return `${dateText(wall)} ${hourAndMinute(wall)}${meridiem(wall).toLowerCase()}`;
}

export function orderHeaderLine(order: AdminOrderPayload): string {
  return `Order: ${order.id ?? order.orderNumber ?? '?'}`;
}

export function cashierDisplay({ cashierModel: cashier, orderCheckoutDataList: rows }: AdminOrderPayload): string {
  // The first row with one of these field names is taken, whatever its value; the names are
  // compared trimmed and in lower case.
  const row = rows?.find(({ fieldName }) =>
    ['server', 'cashier', 'employee'].includes(trimmedText(fieldName).toLowerCase()),
  );
  // The sources are joined with || and not ??, so that a name that comes out empty passes the turn
  // to the next one. The checkout row comes last.
  return (
    readableKitchenText(cashier?.employeeName) ||
    readableKitchenText(`${cashier?.firstName ?? ''} ${cashier?.lastName ?? ''}`) ||
    readableKitchenText(row?.fieldValue)
  );
}

export function resolveOrderTypeLabel(order: AdminOrderPayload): string {
  return readableKitchenText(orderTypeName(order) ?? 'Order');
}

export function kitchenTicketTitle(order: AdminOrderPayload): string {
  return compactText(order.kitchenTicketTitle).toUpperCase();
}

export function isDineInOrder(order: AdminOrderPayload): boolean {
  // The kind must match exactly apart from case and outer spaces, but the name only has to contain
  // "dine", so "Dine-In" is enough when the kind is missing.
  return (
    trimmedText(order.orderTypeModel?.kind).toUpperCase() === 'DINE_IN' || /dine/i.test(orderTypeName(order) ?? '')
  );
}

export function isPreorder(order: AdminOrderPayload): boolean {
  // Only the name loses its spaces and punctuation, so "Pre-Order" is compared as PREORDER. The
  // match is on the whole word: "Catering Lunch" becomes CATERINGLUNCH and doesn't count.
  const names = [order.orderTypeModel?.kind, orderTypeName(order)?.replace(/[^a-z0-9]/gi, '')];
  return names.some((name) => ['PREORDER', 'CATERING'].includes(name?.toUpperCase() ?? ''));
}

/** In the store's time zone where the order names it: the guest was promised the time in that one. */
export function preorderPickupLine(order: AdminOrderPayload, moment: PrintMoment): string {
  const { kind, type } = order.orderTypeModel ?? {};
  const isCatering = kind?.toUpperCase() === 'CATERING' || trimmedText(type).toLowerCase() === 'catering';
  const word = isCatering ? 'CATERING' : 'PREORDER';
  const time = order.scheduledPickupAt;
  // Without a usable time the line is the bare word, with no "PICKUP:" after it.
  if (!isValidTime(time)) return word;

  const storeZone = checkoutFieldValue(order, 'Store Timezone');
  // Stays undefined when the order names no zone. The pickup time is then written by
  // kitchenDateTime for the given moment, in a form that doesn't name a zone.
  const wall = storeZone ? wallTimeIn(time, storeZone) : undefined;
  const pickup = wall
    ? `${dateText(wall)}, ${hourAndMinute(wall)} ${meridiem(wall)} ${wall.zoneName}`
    : kitchenDateTime(time, moment);
  return `${word} PICKUP: ${pickup}`;
}

export function kitchenLineTitle(line: AdminOrderLine): string {
  return readableKitchenText(line.productName ?? line.productModel?.name) || 'Item';
}

/** What is to be made now, which may be less than what is on the order. */
export function kitchenQuantity(line: AdminOrderLine): number {
  // A send quantity of 0 is kept, because ?? passes over null and undefined only; 1 is used when
  // neither quantity is given.
  return line.kitchenSendQuantity ?? line.quantity ?? 1;
}

function hasHalfOrderDiscount(line: AdminOrderLine): boolean {
  return trimmedText(line.discountName).toLowerCase() === 'half order';
}

/** The cook knows a dish's defaults; only what differs is printed. */
export function kitchenModifierLines(line: AdminOrderLine, rules: KitchenModifierRules | undefined): string[] {
  const { productId } = line;
  // The side substitution sees the variants first, defaults included, and its result feeds the
  // taco package summary. Defaults are dropped only after that, so both helpers can still work
  // with them.
  const served = kitchenModifiersForSideSubstitution(productId, line.orderDetailsVariantModels ?? [], rules);
  // A default variant still prints if it counts, taken by itself, as a fries substitution. The
  // summary gets the quantity to be made now, not the one ordered.
  const variants = summarizeTacoPackageModifiers(served, kitchenQuantity(line), rules).filter(
    (row) => row.defaultSelected !== true || selectedFriesSubstitution(productId, [row], rules) !== undefined,
  );
  const addons = (line.orderDetailsAddOnModelList ?? []).filter((addon) => addon.defaultSelected !== true);
  // This is the order on the ticket: the half order first, then variants, then add-ons. The empty
  // string for a full order is removed by the filter below, as are names that come out empty.
  const names = [
    hasHalfOrderDiscount(line) ? 'Half Order' : '',
    ...variants.map((variant) => variant.childVariantName),
    ...addons.map((addon) => addon.addonName),
  ];
  return names.map(readableKitchenText).filter(Boolean);
}

export function seatsLine({ restaurantService: service }: AdminOrderLine): string {
  if (!service) return '';
  const { seatNumbers, seatNumber } = service;
  // Seats [2, 4] give "Seats 2, 4". A list of one gives "Seat 2", and an empty list falls back to
  // the single seatNumber.
  if (seatNumbers.length > 1) return `Seats ${seatNumbers.join(', ')}`;
  const seat = seatNumbers[0] ?? seatNumber;
  // Compared with undefined rather than tested for truth, so a seat numbered 0 still prints.
  return seat === undefined ? '' : `Seat ${seat}`;
}
