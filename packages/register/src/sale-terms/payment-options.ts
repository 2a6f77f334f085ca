import { filterPaymentCapabilitiesForLegacyPos } from '@brivel/catalog';
import { filterStationPaymentCapabilities } from '@brivel/payments';
import type { BootstrapSnapshot, PaymentCapability } from '@brivel/records';

export const TEST_MODE_PAYMENT_OPTION: PaymentCapability = {
  id: -999,
  label: 'Test Mode Mock Card',
  rawLabel: 'Test Mode Mock Card',
  active: true,
  supportsCash: false,
  supportsCardPresent: true,
  supportsManualCard: true,
  supportsTapToPay: true,
};

function takesPayment(method: PaymentCapability): boolean {
  return method.supportsCash || method.supportsCardPresent || method.supportsManualCard || method.supportsTapToPay;
}

/** The store's methods that this station and this kind of business may offer. */
export function paymentOptionsOf(
  snapshot: BootstrapSnapshot | null,
  testMode: boolean,
  tenantSlug: string | null,
  stationId: number | null,
  debitReaderEnabled: boolean,
): readonly PaymentCapability[] {
  const store = snapshot?.storeContext;
  const businessType = store?.businessType ?? snapshot?.businessType;
  const atStation = filterStationPaymentCapabilities(
    store?.paymentCapabilities ?? [],
    tenantSlug,
    store?.id,
    stationId,
  );
  const allowed = filterPaymentCapabilitiesForLegacyPos(atStation, businessType, tenantSlug, debitReaderEnabled);
  const offered = allowed.filter(takesPayment);
  return testMode ? [TEST_MODE_PAYMENT_OPTION, ...offered] : offered;
}
