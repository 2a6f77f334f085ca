import { textOf, trimmedText } from '@brivel/core/values';
import type { PosOrderType } from '@brivel/records';
import { compactName } from '../compact-name';
import { restrictsToSingleRetailNamedOrderType } from './business-types';

/**
 * An order type as the service sends it. Older ones have no kind and are known by their names alone, which stand in
 * `type` or `orderTypeName`: pass a `PosOrderType` through `orderTypeReference` first.
 */
export interface OrderTypeReference {
  kind?: unknown;
  type?: unknown;
  orderTypeName?: unknown;
  active?: unknown;
  orderTypeKind?: unknown;
  rawType?: unknown;
  label?: unknown;
}

type OrderType = OrderTypeReference | null | undefined;

/** The register's order type in the form that these rules read. */
export function orderTypeReference(orderType: PosOrderType | null | undefined): OrderTypeReference | null {
  return orderType ? { ...orderType, type: orderType.rawType || orderType.label } : null;
}

function nameOf(orderType: OrderType): string {
  return textOf(orderType?.type || orderType?.orderTypeName);
}

function nameContains(orderType: OrderType, word: string): boolean {
  return compactName(nameOf(orderType)).includes(word);
}

export function orderTypeKind(orderType: OrderType): string | null {
  return trimmedText(orderType?.kind).toUpperCase() || null;
}

export function isDineInOrderType(orderType: OrderType): boolean {
  const kind = orderTypeKind(orderType);
  return kind ? kind === 'DINE_IN' : nameOf(orderType).toLowerCase().includes('dine');
}

export function isDriveThruOrderType(orderType: OrderType): boolean {
  return nameContains(orderType, 'drive') && (nameContains(orderType, 'thru') || nameContains(orderType, 'through'));
}

export function isKioskNoCustomerDetailsOrderType(orderType: OrderType): boolean {
  const kind = orderTypeKind(orderType);
  if (kind) return kind === 'KIOSK_DRIVE_THRU';
  if (compactName(nameOf(orderType)) === 'kiosk') return true;
  return nameContains(orderType, 'kiosk') && isDriveThruOrderType(orderType);
}

export function isToGoOrderType(orderType: OrderType): boolean {
  return nameContains(orderType, 'togo');
}

export function isPhonePickupOrderType(orderType: OrderType): boolean {
  if (orderTypeKind(orderType) === 'PHONE_PICKUP') return true;
  return nameContains(orderType, 'phone') && nameContains(orderType, 'pickup');
}

export function isPreorderOrderType(orderType: OrderType): boolean {
  const kind = orderTypeKind(orderType);
  const name = compactName(nameOf(orderType));
  return kind === 'PREORDER' || kind === 'CATERING' || name === 'preorder' || name === 'catering';
}

/** An order that a delivery marketplace's driver collects. */
export function isThirdPartyPickupOrderType(orderType: OrderType): boolean {
  return nameContains(orderType, 'doordash') || nameContains(orderType, 'ubereats');
}

const CALLED_OUT_BY_NAME = [
  isDineInOrderType,
  isDriveThruOrderType,
  isToGoOrderType,
  isPhonePickupOrderType,
  isPreorderOrderType,
  isThirdPartyPickupOrderType,
];

export function requiresCustomerNameForOrderType(orderType: OrderType): boolean {
  return !isKioskNoCustomerDetailsOrderType(orderType) && CALLED_OUT_BY_NAME.some((test) => test(orderType));
}

export function requiresCustomerPhoneForOrderType(orderType: OrderType): boolean {
  if (isKioskNoCustomerDetailsOrderType(orderType)) return false;
  return isPhonePickupOrderType(orderType) || isPreorderOrderType(orderType);
}

const PHONE_ORDER_KINDS = ['PHONE_PICKUP', 'PHONE_ORDER', 'PHONE_DELIVERY'];

/** An order that the cashier takes over the phone, however it leaves the store. */
export function isPosPhoneOrderType(orderType: OrderType): boolean {
  if (!orderType) return false;
  const kind = trimmedText(orderType.kind ?? orderType.orderTypeKind).toUpperCase();
  if (kind) return PHONE_ORDER_KINDS.includes(kind);
  return /\bphone\b/i.test(textOf(orderType.type ?? orderType.rawType ?? orderType.orderTypeName ?? orderType.label));
}

function isRetailOrderType(orderType: OrderTypeReference): boolean {
  const name = trimmedText(orderType.orderTypeName ?? orderType.type).toLowerCase();
  return orderTypeKind(orderType) === 'RETAIL' || name === 'retail';
}

/** The retail order types; without any, the store's only active one. Among several, none is guessed at. */
export function filterOrderTypesForRetailPos<Type extends OrderTypeReference>(
  orderTypes: readonly Type[] | null | undefined,
): Type[] {
  if (!orderTypes) return [];
  const retail = orderTypes.filter(isRetailOrderType);
  if (retail.length > 0) return retail;
  const active = orderTypes.filter((orderType) => orderType.active !== false);
  return active.length === 1 ? active : [];
}

/** The order types that a register of this business offers. No caller in the app. */
export function modifyOrderTypesForPos<Type extends OrderTypeReference>(
  businessType: string | null | undefined,
  orderTypes: Type[] | null | undefined,
): Type[] {
  if (restrictsToSingleRetailNamedOrderType(businessType)) return filterOrderTypesForRetailPos(orderTypes);
  return orderTypes ?? [];
}
