import { recordsIn, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { PaymentCapability } from '@brivel/records';
import { DEBIT_READER_CAPABILITY_ID, debitReaderEnabled } from '@brivel/sale-rules';

const RETAIL_METHODS = ['cash on delivery', 'card payment', 'card reader', 'tap to pay'];

const DEBIT_READER: PaymentCapability = {
  id: DEBIT_READER_CAPABILITY_ID,
  label: 'Debit Reader',
  rawLabel: 'Debit Reader',
  active: true,
  supportsCash: true,
  supportsCardPresent: false,
  supportsManualCard: false,
  supportsTapToPay: false,
};

/** The service says nothing of what a gateway can do; its title is all there is to go by. */
function mapPaymentCapability(gateway: UnknownRecord): PaymentCapability {
  const id = Number(gateway.id);
  const rawLabel = trimmedText(gateway.title || gateway.name);
  const title = rawLabel.toLowerCase();
  return {
    id,
    rawLabel,
    label: rawLabel || `Payment ${id}`,
    active: gateway.active !== false,
    supportsCash: title === 'cash on delivery' || title === 'cash',
    supportsCardPresent: title.includes('card reader') || title === 'square terminal',
    supportsManualCard: title.includes('card payment') || title.includes('manual card'),
    supportsTapToPay: title.includes('tap to pay'),
  };
}

/** Inactive gateways too. */
export function mapPaymentCapabilities(gateways?: unknown): PaymentCapability[] {
  return recordsIn(gateways).map(mapPaymentCapability);
}

/** The methods that the register offers in this kind of business. */
export function filterPaymentCapabilitiesForLegacyPos(
  capabilities: readonly PaymentCapability[] | null | undefined,
  businessType?: string | null,
  tenantSlug?: string | null,
  debitReaderSetting: unknown = false,
): PaymentCapability[] {
  const all = [...(capabilities ?? [])];
  switch (trimmedText(businessType).toLowerCase()) {
    case 'cannabis': {
      const cash = all.filter(({ supportsCash }) => supportsCash);
      return debitReaderEnabled(businessType, tenantSlug, debitReaderSetting) ? [...cash, { ...DEBIT_READER }] : cash;
    }
    case 'retail':
      return all.filter(({ rawLabel, label }) => RETAIL_METHODS.includes(trimmedText(rawLabel || label).toLowerCase()));
    default:
      return all;
  }
}
