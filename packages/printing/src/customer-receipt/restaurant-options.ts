import { cashierApi } from '@brivel/api';
import { authStore, tenantSettings } from '@brivel/core';
import { isRecord, trimmedText } from '@brivel/core/values';
import type { AdminOrderPayload, ReceiptContextOptions } from '@brivel/receipts';
import type { ReceiptStoreSnapshot } from './request.types';
import { getConfigurationByParameter } from '../server-config/configuration-rows';
import { readFlag } from '../server-config/flags';
import { readKeptSetting, withinPatience } from '../server-config/kept-settings';

const loadSwitch = async (parameter: string) => readFlag((await getConfigurationByParameter(parameter))?.value, false);

async function loadFeeOptions(): Promise<ReceiptContextOptions> {
  const tenant = tenantSettings(authStore.getState().tenantSlug);
  const { platformFeeBpsForQualifiedTenant, connectedAccountReceiptDefault: byDefault = true } = tenant;
  const [fees, connectedAccount] = await Promise.all([
    readKeptSetting('processing-fee', cashierApi.payments.getStripeProcessingFee),
    getConfigurationByParameter('connectedAccount'),
  ]);
  if (fees === undefined) return { useConnectedAccounts: byDefault, platformFeeBpsForQualifiedTenant };
  const word = trimmedText(connectedAccount?.value);
  return {
    stripeProcessingFees: isRecord(fees) ? fees : null,
    useConnectedAccounts: word ? word !== '0' : byDefault,
    platformFeeBpsForQualifiedTenant,
  };
}

/** Empty for any other business. */
export async function loadRestaurantOptions({ businessType }: ReceiptStoreSnapshot): Promise<ReceiptContextOptions> {
  if (trimmedText(businessType).toLowerCase() !== 'restaurant') return {};
  const [isCardPriceEnabled, unpaidTipLine, payFromQr, foldModifiers, fees] = await Promise.all([
    loadSwitch('cardPrice'),
    loadSwitch('unpaidReceiptTipLineFormat'),
    loadSwitch('payFromQrOnUnpaidReceipt'),
    loadSwitch('receiptFoldModifiersIntoProductPrice'),
    loadFeeOptions(),
  ]);
  return {
    cardPriceConfig: { isCardPriceEnabled },
    unpaidReceiptTipLineFormatEnabled: unpaidTipLine,
    payFromQrOnUnpaidReceiptEnabled: payFromQr,
    receiptFoldModifiersIntoProductPrice: foldModifiers,
    ...fees,
  };
}

/** Only an order that still owes something has one. */
export async function loadReceiptPayUrl({ id, paid, totalAmount = 0 }: AdminOrderPayload): Promise<string | undefined> {
  if (paid || id === undefined || totalAmount <= 0) return undefined;
  const link = await withinPatience(cashierApi.orders.fetchReceiptPayUrl(id), false).catch(() => undefined);
  return trimmedText(link?.payUrl) || undefined;
}
