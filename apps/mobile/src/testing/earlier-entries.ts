// What the versions before this one have left on a device in full use, in their own names and forms. It is written by
// hand, so that it stays as it was, whatever this version writes.
import { createHash } from 'node:crypto';
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { createOrder } from '@brivel/demo';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { CASHIER_PIN, testAccount, type TestService } from '../../../../tools/test-service';
import { requestToken } from '../app/auth/login/staff-sign-in';

const HOUR_MS = 3_600_000;
const PLACE = { deviceId: 'android-m3k2x9q1-4fz81kq0c7d2hx5a', storeId: 1, cashierId: 2, stationId: 3 };
const STATION = { id: 3, storeId: 1, stationName: 'Back bar', drawerId: 5 };
const DRAWER = { id: 5, storeId: 1, name: 'Back till', status: 'OPEN', initialCash: 200, currentBalance: 200 };
const EPISODE = { ...PLACE, activationId: 'offline-1', grantId: 'g1' };

const hashOf = (text: string) => createHash('sha256').update(text).digest('hex');

function store(name: string, value: unknown): void {
  testDevice.stored.set(name, typeof value === 'string' ? value : JSON.stringify(value));
}

function storeSession(tenant: string, token: string, businessType: string): void {
  testDevice.secrets.set('brivel_auth_token', token);
  store('brivel_auth_tenant', tenant);
  const profile = { id: 2, name: 'Carlos Cashier', role: 'CASHIER', storeId: 1, businessType };
  store('brivel_auth_profile', { ...profile, tenantSlug: tenant, authTokenHash: hashOf(token) });

  // The register's own sign-in of another day, with the business as somebody typed it.
  testDevice.secrets.set('token', 'an older one');
  store('tenant', tenant.toUpperCase());
  store('acting_cashier', { id: 2, firstName: 'Carlos', lastName: 'Cashier', userRole: { userRole: 'CASHIER' } });
  store('selected_cashier_id', '2');
  store('cashier_selection_completed', 'true');
  store('saved_station', STATION);
  store('active_drawer', DRAWER);
  store('brivel_ws_cashier', '2');
  store('brivel_ws_station', '3');
  store('brivel_ws_drawer', '5');

  store('brivel_device_install_id', PLACE.deviceId);
  store('brivel_printer_usb_vendor', '7');
  store('brivel_printer_usb_product', '8');
  store('brivel_auto_print_receipt_after_sale', '1');
}

function storeOpenTicket(tenant: string, product: UnknownRecord, selectedGuest: unknown): void {
  const { id: productId, name, categoryId, productCannabisModel } = product;
  const price = { unitPrice: 10, basePrice: 10, adultUseUnitPrice: 10, medicalUnitPrice: null };
  const line = { lineId: 'line_1_1798440000000_a1b2c', lineType: 'product', quantity: 1, ...price };
  store(`brivel_restaurant_pos_draft:v1:${tenant}:1`, {
    version: 1,
    tenantSlug: tenant,
    storeId: 1,
    cart: [{ ...line, productId, name, categoryId, productCannabisModel }],
    taxExempt: false,
    latestOrderId: null,
    clientOrderKey: 'pos:open',
    activeCategoryId: 1,
    searchQuery: '',
    guestSearchQuery: '',
    selectedTipPercent: 0,
    serviceMode: 'takeout',
    selectedTableId: null,
    selectedOrderTypeId: 2,
    pageIndex: 0,
    selectedGuest,
    anonymousGuest: false,
    checkoutFieldValues: {},
    selectedPaymentCapabilityId: 1,
    cannabisSaleMode: 'ADULT_USE',
    cannabisRoomType: 'retail',
  });
}

type StoreOwned = (name: string, value: unknown) => void;

/** What it sells from without a connection. */
function storeMenu(
  storeOwned: StoreOwned,
  tenantSlug: string,
  businessType: string,
  ownerKey: string,
  product: object,
) {
  const storeContext = {
    id: 1,
    name: 'Main Street',
    menuId: 1,
    businessType,
    currencyCode: 'USD',
    taxRate: 0,
    taxIncluded: false,
    tables: [],
    orderTypes: [{ id: 2, rawType: 'To Go', kind: 'TO_GO', label: 'To Go', active: true }],
    paymentCapabilities: [{ id: 1, rawLabel: 'Cash', label: 'Cash', active: true, supportsCash: true }],
  };
  const pricingPolicy = { displayMode: 'CASH_ONLY', showCardPrices: false };
  const menu = { categories: [{ id: 1, name: 'All', sequence: 1 }], initialProducts: [product] };
  const snapshot = { businessType, storeContext, ...menu, initialProductsComplete: true, pricingPolicy };
  storeOwned('offline_bootstrap', { ownerKey, snapshot, savedAt: Date.now(), tenantSlug });
  storeOwned('native_catalog_prepared:1:1', hashOf(JSON.stringify([[product], storeContext, pricingPolicy])));
  storeOwned('catalog:1:1:product:1', { ...product, menuId: 1, basePrice: 10 });
  storeOwned('checkout_fields:2', []);
}

/** A ticket that was saved without a connection. */
function storeSavedTicket(storeOwned: StoreOwned, ownerKey: string, order: object, at: number): void {
  const saved = { ownerKey, idempotencyKey: 'save-1', createdAt: at };
  const ticket = { localId: -at, serverId: null, syncStatus: 'pending', paymentType: 'save', syncedAt: null };
  storeOwned('offline_orders', [{ ...saved, ...ticket, orderPayload: order }]);
  const operation = { id: `${at}_a1b2c3d`, type: 'ORDER_SAVE', status: 'pending', payload: order };
  const attempts = { localOrderId: -at, serverOrderId: null, attemptCount: 0, lastAttemptAt: null, error: null };
  storeOwned('sync_queue', [{ ...saved, ...operation, ...attempts }]);
}

/** A sale whose cash was collected without a connection. */
async function storeCashSale(ownerKey: string, businessType: string, payload: object, at: number): Promise<void> {
  const ledger = await device.sqlite.open(`brivel_cash_${hashOf(`production:${ownerKey}`)}.sqlite`);
  await ledger.execute(`CREATE TABLE native_cash_episodes (id TEXT PRIMARY KEY, scope TEXT NOT NULL,
    payload TEXT NOT NULL, uploaded INTEGER NOT NULL DEFAULT 0, closed_at INTEGER)`);
  await ledger.execute(`CREATE TABLE native_cash_sales (local_id INTEGER PRIMARY KEY AUTOINCREMENT,
    id TEXT NOT NULL UNIQUE, scope TEXT NOT NULL, payload TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT 'AWAITING_CASH_CONFIRMATION', server_receipt TEXT, last_error TEXT,
    next_attempt INTEGER NOT NULL DEFAULT 0, attempt_count INTEGER NOT NULL DEFAULT 0)`);

  const episode = { ...EPISODE, businessType, acknowledgementVersion: 1, acknowledgedAt: at };
  await ledger.execute("INSERT INTO native_cash_episodes (id, scope, payload) VALUES ('offline-1', ?, ?)", [
    ownerKey,
    JSON.stringify(episode),
  ]);
  const sale = {
    ...EPISODE,
    businessType,
    clientSaleId: `cash-${hashOf('pos:cash')}`,
    capturedAt: at,
    amountCents: 1000,
    cashTenderedCents: 2000,
    changeDueCents: 1000,
    idempotencyKey: 'cash-operation-1',
    payload,
    evidence: { currencyCode: 'USD', captureMode: 'OFFLINE_DEFERRED', schemaVersion: 1 },
  };
  await ledger.execute("INSERT INTO native_cash_sales (id, scope, payload, state) VALUES (?, ?, ?, 'CASH_COLLECTED')", [
    sale.clientSaleId,
    ownerKey,
    JSON.stringify(sale),
  ]);
  await ledger.close();
}

/** It was approved, and isn't on its order yet. */
function storeCardPayment(storeOwned: StoreOwned, ownerKey: string, orderId: number, at: number): void {
  const metadata = { brivel_order_id: String(orderId), brivel_store_id: '1', brivel_terminal_mode: 'card_present' };
  const card = { orderId, localPaymentIntentId: 'pi_1', amountCents: 1000, currency: 'usd', metadata };
  const progress = { storedAt: at, forwardedAt: at, reconciledAt: null, status: 'forwarded' };
  storeOwned('stripe_offline_reconcile', [{ ...card, ...progress, ownerKey }]);
}

/** It may have come out before the app was closed. */
function storeUnsurePaper(storeOwned: StoreOwned, tenantSlug: string, at: number): void {
  const owner = { tenantSlug, storeId: 1, stationId: 3, profileId: 2, cashierId: 2 };
  const job = { id: `print_${at}_a1b2c3d4`, idempotencyKey: 'paper-1', printerId: 'usb:7:8', payloadKind: 'escpos' };
  const payload = { kind: 'escpos', base64: btoa('an old paper'), plainText: 'an old paper', retryTargets: [] };
  const progress = { status: 'printing', attemptCount: 1, createdAt: at, updatedAt: at, lastAttemptAt: at };
  storeOwned(`mobile_print_jobs_v1:scope:${encodeURIComponent(JSON.stringify(owner))}`, [
    { ...job, payload, owner: { ...owner, sessionId: 'earlier' }, ...progress, lastError: null },
  ]);
}

/**
 * Carlos (2) has been signed in for days, at a station (3) and a drawer (5) of his own. A ticket is open ("pos:open"), and
 * a saved one, a cash sale and, in a restaurant, a card payment wait for the connection.
 */
export async function leaveEarlierEntries(service: TestService, kind: 'restaurant' | 'dispensary'): Promise<void> {
  const { tenant, stations, drawers, offline, demo } = service.business(testAccount('ready', kind).tenant);
  stations.push(STATION);
  drawers.push(DRAWER);
  const businessType = kind === 'dispensary' ? 'cannabis' : 'restaurant';
  const token = await requestToken({ mode: 'pin', workspace: tenant, identifier: '', secret: CASHIER_PIN });
  storeSession(tenant, token, businessType);

  const ownerKey = JSON.stringify([service.url, tenant, 2, 1]);
  const registerKey = `${ownerKey}:register:[2,3,5]`;
  const owner = hashOf(ownerKey);
  const storeOwned: StoreOwned = (name, value) => store(`brivel_owner_${owner}_${name}`, JSON.stringify(value));
  const { id, name, productCannabisModel = null } = asRecord(demo().products[0]);
  const product = { id, name, categoryId: 1, price: 10, stockRoom: 'SALES', active: true, productCannabisModel };
  const [rawGuest] = demo().guests;
  const guest = { id: rawGuest?.id, displayName: 'Elena Montoya', loyaltyPoints: null, rawGuest };
  storeOpenTicket(tenant, product, kind === 'dispensary' ? guest : null);
  storeMenu(storeOwned, tenant, businessType, ownerKey, product);

  const expiresAt = Date.now() + HOUR_MS;
  const grant = { grantId: 'g1', authorizationToken: 'for g1', expiresAt, currencyCode: 'USD' };
  const operator = { ...PLACE, businessType, grant, owner, employeeName: 'Carlos Cashier', role: 'CASHIER' };
  const till = { drawerId: 5, policy: {}, openingTillVerified: true };
  testDevice.secrets.set(`operator:${owner}`, JSON.stringify({ ...operator, ...till }));
  testDevice.secrets.set('grant:g1', JSON.stringify(grant));
  await device.secrets?.saveOfflinePin(`${owner}:2:g1`, CASHIER_PIN);
  offline.grants.push({ ...grant, ...PLACE, businessType });

  const at = Date.now() - HOUR_MS;
  const orderOf = (clientOrderKey: string) => ({
    clientOrderKey,
    storeId: 1,
    cashierId: 2,
    drawerId: 5,
    totalAmount: 10,
    tax: 0,
    orderTypeModel: { id: 2 },
    orderDetailsModelList: [{ productId: id, productName: name, basePrice: 10, quantity: 1 }],
  });
  storeSavedTicket(storeOwned, registerKey, orderOf('pos:saved'), at);
  await storeCashSale(ownerKey, businessType, orderOf('pos:cash'), at);
  if (kind === 'restaurant') {
    storeCardPayment(storeOwned, registerKey, createOrder(demo(), orderOf('pos:card')).id, at);
  }
  storeUnsurePaper(storeOwned, tenant, at);
}
