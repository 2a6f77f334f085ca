import { actingCashierId, authStore, captureOfflineOwner } from '@brivel/core';
import {
  asRecord,
  isRecord,
  numberOr,
  positiveIdOf,
  statedNumber,
  textOf,
  type UnknownRecord,
} from '@brivel/core/values';
import { device } from '@brivel/device';
import { offlineBootstrap } from '@brivel/offline';
import type { CartDiscount, PosGuest, RestaurantCheckpoint, TableId } from '@brivel/records';
import {
  readRestaurantPosDraft,
  type RestaurantPosDraftFields,
  saveRestaurantPosActiveCart,
  saveRestaurantPosDraft,
} from '../draft/stored-draft';
import { IMPORTED_DRAFT_EVENT } from '../store-load/store-load';
import { hostedCartToNative } from './hosted-cart';

/** Both registers keep a discount in the same form, and it is authorised again before it is charged. */
const isCartDiscount = (value: unknown): value is CartDiscount => isRecord(value);

function assertMayImport({ tenant, storeId, orderId, paymentPending }: RestaurantCheckpoint, draft: UnknownRecord) {
  const account = authStore.getState();
  if (tenant !== account.tenantSlug || storeId !== account.storeId) {
    throw new Error('This draft belongs to another store or account.');
  }
  if (orderId != null || paymentPending) {
    throw new Error('Payment or server order status must be reviewed online. This draft cannot be charged again.');
  }
  if (draft.cashierId != null && Number(draft.cashierId) !== actingCashierId()) {
    throw new Error('Open the originating cashier before importing this draft.');
  }
}

async function tableIdOf(label: string): Promise<TableId | null> {
  if (!label) return null;
  const tables = (await offlineBootstrap.load())?.snapshot.storeContext?.tables;
  const table = tables?.find((each) => each.label === label);
  if (table) return table.id;
  throw new Error('This table cannot be mapped to the cached register. Review the table assignment before importing.');
}

function guestOf(guest: unknown): PosGuest | null {
  if (guest == null) return null;
  const { id: given, displayName, firstName, name, rawGuest } = asRecord(guest);
  const id = positiveIdOf(given);
  if (id === null) throw new Error('Draft customer identity cannot be restored safely.');
  return {
    id,
    displayName: textOf(displayName ?? firstName ?? name ?? 'Guest'),
    loyaltyPoints: null,
    rawGuest: { ...asRecord(rawGuest ?? guest), id },
  };
}

function ticketSetup(draft: UnknownRecord, selectedTableId: TableId | null) {
  if (draft.tipMode === 'custom' && Number(draft.customTipDollars) > 0) {
    throw new Error('Fixed tip needs connected review before draft transfer.');
  }
  const fieldValues = Object.entries(asRecord(draft.checkoutFieldValues));
  return {
    latestOrderId: null,
    activeCategoryId: null,
    searchQuery: '',
    guestSearchQuery: '',
    pageIndex: 0,
    selectedPaymentCapabilityId: null,
    selectedTipPercent: numberOr(draft.selectedTipPercent ?? draft.tipPercent, 0),
    serviceMode: selectedTableId === null ? 'pickup' : 'dine_in',
    selectedTableId,
    selectedOrderTypeId: statedNumber(draft.selectedOrderTypeId),
    selectedGuest: guestOf(draft.selectedGuest),
    anonymousGuest: draft.anonymousGuest === true,
    checkoutFieldValues: Object.fromEntries(fieldValues.map(([field, value]) => [field, textOf(value)])),
    cannabisSaleMode: draft.cannabisSaleMode === 'MEDICAL' ? 'MEDICAL' : 'ADULT_USE',
    cannabisRoomType: draft.cannabisRoomType === 'consumption' ? 'consumption' : 'retail',
    cartDiscount: isCartDiscount(draft.cartDiscount) ? draft.cartDiscount : null,
    taxExempt: draft.taxExempt === true,
  } satisfies Partial<RestaurantPosDraftFields>;
}

/** Makes an unpaid ticket of the web register this register's draft. Nothing that touches payment comes along. */
export async function importHostedDraft(checkpoint: RestaurantCheckpoint): Promise<void> {
  const owner = captureOfflineOwner();
  owner.assertCurrent();
  const { tenant, storeId } = checkpoint;
  const draft = asRecord(checkpoint.draft);
  assertMayImport(checkpoint, draft);
  const cart = hostedCartToNative(draft.cart);

  const clientOrderKey = `hosted-${checkpoint.id}`;
  const onDevice = await readRestaurantPosDraft(tenant, storeId);
  if (onDevice && onDevice.cart.length > 0 && onDevice.clientOrderKey !== clientOrderKey) {
    throw new Error('Save or finish the on-device cart before importing another draft.');
  }
  const setup = ticketSetup(draft, await tableIdOf(textOf(draft.selectedTableNumber)));

  owner.assertCurrent();
  await saveRestaurantPosDraft(tenant, storeId, { ...setup, cart, clientOrderKey });
  await saveRestaurantPosActiveCart(tenant, storeId, cart.length, null);
  device.events.emit(IMPORTED_DRAFT_EVENT);
}
