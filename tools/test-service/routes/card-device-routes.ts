import { randomUUID } from 'node:crypto';
import { positiveIdOf, textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { StaffRequest, StaffRoute } from '../demo-bridge';

const STRIPE = 'payment-gateway/client/stripe';
const SQUARE = 'payment-providers/square';
const CODE_LASTS_MS = 5 * 60_000;

function issueDeviceCode({ business: { cards }, body }: StaffRequest) {
  const issued = {
    deviceCodeId: randomUUID(),
    code: randomUUID().slice(0, 6).toUpperCase(),
    pairBy: new Date(Date.now() + CODE_LASTS_MS).toISOString(),
    stationId: positiveIdOf(body.stationId),
    displayName: textOf(body.displayName),
    status: 'UNPAIRED',
    deviceId: null,
  };
  cards.squareCodes.push(issued);
  return issued;
}

function deviceCode({ business: { cards } }: StaffRequest, _store: string, id: string) {
  const issued = cards.squareCodes.find(({ deviceCodeId }) => deviceCodeId === id);
  if (!issued) throw new Error('This device code is not known.');
  const hasExpired = issued.status === 'UNPAIRED' && Date.parse(issued.pairBy) <= Date.now();
  return hasExpired ? { ...issued, status: 'EXPIRED' } : issued;
}

/** What the card readers' settings pages ask. */
export const cardDeviceRoutes: readonly StaffRoute[] = [
  route('GET', `${STRIPE}/accounts`, ({ business }) => business.cards.stripeAccounts),
  route('GET', `${STRIPE}/accounts/standard`, () => []),
  route('GET', `${STRIPE}/dashboard-url/{text}`, (_, account) => ({ url: `https://dashboard.example/${account}` })),

  route('GET', `${SQUARE}/status/{n}`, ({ business }) => ({
    ready: true,
    capabilities: { mobileInPerson: false },
    environment: business.cards.squareEnvironment,
  })),
  route('GET', `${SQUARE}/terminal/devices/{n}`, ({ business }) =>
    business.cards.squareCodes.filter(({ deviceId }) => deviceId),
  ),
  route('POST', `${SQUARE}/terminal/device-codes/{n}`, issueDeviceCode),
  route('GET', `${SQUARE}/terminal/device-codes/{n}/{text}`, deviceCode),
];
