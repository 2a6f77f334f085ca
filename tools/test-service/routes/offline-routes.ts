import { randomUUID } from 'node:crypto';
import type { NativeCashReceipt, OfflineCardFeePolicy, OfflineFeePolicy, OfflineGrant } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core/rules';
import { asRecord, positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { Business } from '../business';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';
import { reportToState } from './state-ticket-routes';

const CURRENCY = 'USD';
const SELLER_FIELDS = ['deviceId', 'storeId', 'cashierId', 'stationId', 'businessType'] as const;

const CARD_FEES: OfflineCardFeePolicy = {
  policyVersion: 'test-fees-1',
  maxOfflineAmountCents: 10_000,
  applicationFeeRequired: true,
  platformFeeBps: 100,
  smallOrderThresholdCents: 1000,
  smallFixedCents: 10,
  largeFixedCents: 25,
  surchargeCents: 0,
};

const isDispensary = ({ settings }: Business): boolean => isCannabisBusinessType(settings.businessType);

function issueGrant({ business, body }: StaffRequest): OfflineGrant {
  const cashier = business.staff.find(({ id, pin }) => id === body.cashierId && pin !== null && pin === body.pin);
  if (!cashier) throw new Error('This PIN is not right.');
  const store = business.stores.find(({ id }) => id === body.storeId);
  if (!store || !body.deviceId) throw new Error('A grant needs a store and a device.');

  const grant: OfflineGrant = {
    grantId: randomUUID(),
    authorizationToken: randomUUID(),
    expiresAt: Date.now() + business.offline.grantLifetimeMs,
    currencyCode: CURRENCY,
    offlineCardFeePolicy: isDispensary(business) ? null : CARD_FEES,
  };
  business.offline.grants.push({
    ...grant,
    deviceId: textOf(body.deviceId),
    storeId: store.id,
    cashierId: cashier.id,
    stationId: positiveIdOf(body.stationId),
    businessType: textOf(body.businessType),
  });
  return grant;
}

/** The upload without its token. An expired grant still covers what was done under it. */
function authorized({ business, body }: StaffRequest): UnknownRecord {
  const { authorizationToken, ...upload } = body;
  const grant = business.offline.grants.find(({ grantId }) => grantId === upload.grantId);
  const isCovered =
    grant &&
    grant.authorizationToken === authorizationToken &&
    SELLER_FIELDS.every((field) => grant[field] === upload[field]);
  if (!isCovered) throw new Error('The offline authorization does not cover this upload.');
  return upload;
}

const knowsEpisode = ({ offline }: Business, { activationId, grantId }: UnknownRecord): boolean =>
  offline.episodes.some((episode) => episode.activationId === activationId && episode.grantId === grantId);

function recordEpisode(request: StaffRequest) {
  const episode = authorized(request);
  if (episode.acknowledgementVersion !== '1') throw new Error('This acknowledgement version is not known.');
  if (!knowsEpisode(request.business, episode)) request.business.offline.episodes.push(episode);
  return { activationId: episode.activationId };
}

function authorizedSale(request: StaffRequest): UnknownRecord {
  const sale = authorized(request);
  if (!knowsEpisode(request.business, sale)) throw new Error('The offline activation has not been uploaded.');
  return sale;
}

/** Answers the id of the new order. */
function paidOrder(request: StaffRequest, sale: UnknownRecord, method: string, payment: UnknownRecord): number {
  const post = (path: string, sent: UnknownRecord) => asRecord(askDemo({ ...request, path, sent }));
  const payload = asRecord(sale.payload);
  if (Math.round(Number(payload.totalAmount) * 100) !== sale.amountCents) {
    throw new Error('The amount is not the total of the order.');
  }
  const orderId = Number(post('order', { ...payload, orderDate: sale.capturedAt }).id);
  post(`order/payment/paid/${method}/${orderId}`, payment);
  if (isDispensary(request.business)) reportToState(request, orderOf(request, String(orderId)), null);
  return orderId;
}

function recordCashSale(request: StaffRequest): NativeCashReceipt {
  const sale = authorizedSale(request);
  const tendered = Number(sale.cashTenderedCents);
  const change = Number(sale.changeDueCents);
  if (tendered - change !== sale.amountCents) throw new Error('Tender and change do not match the amount.');

  const receipt: NativeCashReceipt = {
    clientSaleId: textOf(sale.clientSaleId),
    financialStatus: 'CASH_RECORDED',
    revision: 1,
    complianceStatus: isDispensary(request.business) ? 'PENDING' : 'ACCEPTED',
    orderId: paidOrder(request, sale, 'cash', { amount: tendered / 100, change: change / 100 }),
  };
  request.business.offline.cashSales.push({ sale, receipt });
  return receipt;
}

function currentReceipt({ business: { offline }, query }: StaffRequest, saleId: string): NativeCashReceipt {
  const held = offline.cashSales.find(
    ({ sale }) => sale.clientSaleId === decodeURIComponent(saleId) && sale.deviceId === query.get('deviceId'),
  );
  if (!held) throw new Error('This device has uploaded no such sale.');
  const { complianceStatus, revision } = held.receipt;
  if (complianceStatus !== 'ACCEPTED' && complianceStatus !== offline.regulatorVerdict) {
    held.receipt = { ...held.receipt, complianceStatus: offline.regulatorVerdict, revision: revision + 1 };
  }
  return held.receipt;
}

function recordCardSale(request: StaffRequest) {
  const sale = authorizedSale(request);
  if (isDispensary(request.business)) throw new Error('A dispensary takes no cards.');
  if (!textOf(sale.stripePaymentIntentId).startsWith('pi_')) throw new Error('The payment has not been forwarded.');
  const orderId = paidOrder(request, sale, 'card-reader', {
    amount: Number(sale.amountCents) / 100,
    stripePaymentIntentId: sale.stripePaymentIntentId,
  });
  request.business.offline.cardSales.push({ sale, orderId });
  return { financialStatus: 'CARD_RECORDED', orderId };
}

function offlineCardPolicy({ business, query }: StaffRequest): OfflineFeePolicy {
  const { grantLifetimeMs } = business.offline;
  return {
    offlineEnabled: !isDispensary(business),
    effectiveFrom: 0,
    expiresAt: Date.now() + grantLifetimeMs,
    maxOfflineAgeMs: grantLifetimeMs,
    currency: CURRENCY,
    maxOfflineAmountCents: CARD_FEES.maxOfflineAmountCents,
    storeId: positiveIdOf(query.get('storeId')),
    policySnapshotId: 'test-policy-1',
  };
}

/** Grants, and the work done under them. Only its idempotency key keeps a sale from being recorded twice. */
export const offlineRoutes: readonly StaffRoute[] = [
  route('POST', 'native-offline-grants', issueGrant),
  route('POST', 'native-offline-episodes', recordEpisode),
  route('POST', 'native-offline-sales', recordCashSale),
  route('GET', 'native-offline-sales/{text}', currentReceipt),
  route('POST', 'native-offline-card-sales', recordCardSale),
  route('GET', 'payment/fees/offline-policy', offlineCardPolicy),
];
