import { cashierApi } from '@brivel/api';
import { asRecord, isFiniteNumber, recordsIn } from '@brivel/core/values';
import {
  cannabisRetailLicenseFromSettings,
  cannabisRetailLicenseSettingValue,
  type ReceiptContextOptions,
} from '@brivel/receipts';
import { parseTaxRateFromSetting } from '@brivel/sale-rules';
import type { ReceiptStoreSnapshot } from './request.types';
import { readCannabisSettings } from '../server-config/cannabis-settings';
import { readFlag } from '../server-config/flags';
import { readKeptSetting } from '../server-config/kept-settings';

export interface CannabisReceiptOptions extends ReceiptContextOptions {
  readonly dedicatedRetailLicenseNumber?: string;
  /** The store may have a licence all the same: typed in anew, a wrong one would replace it. */
  readonly isUnread?: boolean;
}

/** The receipt reads a value up to 1 as a fraction, so 1 % and less must reach it as one: 0.01, not 1. */
function receiptRate(rate: number | null | undefined): number | undefined {
  if (!isFiniteNumber(rate) || rate <= 0) return undefined;
  const percent = rate > 1 ? rate : rate * 100;
  return percent > 1 ? percent : percent / 100;
}

async function loadRate(name: string, ask: () => Promise<unknown>): Promise<number | undefined> {
  const setting = await readKeptSetting(name, ask);
  try {
    return receiptRate(parseTaxRateFromSetting(setting));
  } catch {
    // The sale is over, and its order has the tax in dollars: the receipt comes without the rate.
    return undefined;
  }
}

export async function loadTaxOptions({ storeContext }: ReceiptStoreSnapshot): Promise<ReceiptContextOptions> {
  return { taxRatePercent: receiptRate(storeContext?.taxRate) ?? (await loadRate('tax', cashierApi.settings.getTax)) };
}

/** Empty for any other business. */
export async function loadCannabisReceiptSession(snapshot: ReceiptStoreSnapshot): Promise<CannabisReceiptOptions> {
  const store = snapshot.storeContext;
  if (snapshot.businessType !== 'cannabis' || store?.id == null) return {};
  const rows = await readCannabisSettings(store.id);
  const storeExcise = receiptRate(store.exciseTaxRate);
  // Without its settings the store itself still knows whether its prices hold the tax. Not knowing would add it twice.
  if (!rows) {
    return { isUnread: true, taxIncluded: store.taxIncluded === true, exciseTaxRatePercent: storeExcise };
  }

  const includedRow = recordsIn(rows).find(({ name }) => name === 'taxIncluded');
  const taxIncluded = readFlag(asRecord(includedRow).value, store.taxIncluded === true);
  return {
    licenseNumber: cannabisRetailLicenseFromSettings(rows),
    dedicatedRetailLicenseNumber: cannabisRetailLicenseSettingValue(rows),
    taxIncluded,
    exciseTaxRatePercent:
      storeExcise ?? (taxIncluded ? await loadRate('excise-tax', cashierApi.settings.getExciseTax) : undefined),
  };
}
