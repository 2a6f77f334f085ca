import { trimmedText, withoutAbsent } from '@brivel/core/values';
import type { PartialReceiptLayout } from '../layout/receipt-layout';

/** The store's card rates as the service sends them: dollars and percents, as numbers or as text. */
export interface ProcessorFeeRecord {
  readonly fixedFee?: unknown;
  readonly percentageFee?: unknown;
  readonly inPersonFixedFee?: unknown;
  readonly inPersonFeePercentageFee?: unknown;
}

export interface PaymentOptionQuote {
  readonly total?: number | null;
  readonly processingFee?: number | null;
  readonly platformFee?: number | null;
}

interface ReceiptSettings {
  /** The store's customer panel: online ordering and loyalty. */
  readonly dirazeruDivudUrl?: string | null;
  readonly customerAccountSetupUrl?: string | null;
  /** The cannabis retail licence. */
  readonly licenseNumber?: string | null;
  /** Prices include sales tax and excise. */
  readonly taxIncluded?: boolean;
  /** A percent when above 1, else a fraction. */
  readonly taxRatePercent?: number | null;
  readonly preserveStoredTaxOnUnpaidReceipt?: boolean;
  /** A percent when above 1, else a fraction. */
  readonly exciseTaxRatePercent?: number | null;
  /** Menu prices are cash prices, and card payers pay more. */
  readonly cardPriceConfig?: { readonly isCardPriceEnabled?: boolean } | null;
  readonly cardPriceSurchargeConfig?: {
    readonly defaultPercent?: number;
    readonly categories?: Readonly<Record<string, number | null>>;
  } | null;
  readonly stripeProcessingFees?: ProcessorFeeRecord | null;
  /** True unless given. */
  readonly useConnectedAccounts?: boolean;
  readonly platformFeeBpsForQualifiedTenant?: number;
  /** By a payment option's title or its shown title. */
  readonly paymentOptionQuotes?: Readonly<Record<string, PaymentOptionQuote | undefined>> | null;
  readonly unpaidReceiptTipLineFormatEnabled?: boolean;
  readonly receiptFoldModifiersIntoProductPrice?: boolean;
  readonly payFromQrOnUnpaidReceiptEnabled?: boolean;
  readonly receiptPayUrl?: string | null;
  /** True unless given. */
  readonly loyaltyProgramEnabled?: boolean;
  /** True unless given. */
  readonly loyaltyReceiptPromotionEnabled?: boolean;
  readonly loyaltyReceiptShortMessage?: string | null;
  readonly loyaltyReceiptIncentive?: string | null;
  readonly receiptLayout?: PartialReceiptLayout | null;
}

/** Everything that a receipt says beyond its order. */
export interface ReceiptFormattingContext extends ReceiptSettings {
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
  readonly storeAddress: string;
}

export interface ReceiptContextOptions extends ReceiptSettings {
  readonly storeAddressOverride?: string | null;
}

export interface ReceiptStore {
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
  readonly dirazeruDivudUrl?: string | null;
  readonly storeContext?: { readonly address?: string | null } | null;
}

export function buildReceiptFormattingContext(
  store: ReceiptStore,
  options: ReceiptContextOptions = {},
): ReceiptFormattingContext {
  return withoutAbsent({
    restaurantName: store.restaurantName,
    businessType: store.businessType,
    dirazeruDivudUrl: options.dirazeruDivudUrl ?? store.dirazeruDivudUrl,
    customerAccountSetupUrl: options.customerAccountSetupUrl,
    storeAddress: trimmedText(options.storeAddressOverride) || store.storeContext?.address || '',
    licenseNumber: options.licenseNumber,
    taxIncluded: options.taxIncluded,
    taxRatePercent: options.taxRatePercent,
    preserveStoredTaxOnUnpaidReceipt: options.preserveStoredTaxOnUnpaidReceipt,
    exciseTaxRatePercent: options.exciseTaxRatePercent,
    cardPriceConfig: options.cardPriceConfig ?? null,
    cardPriceSurchargeConfig: options.cardPriceSurchargeConfig ?? null,
    stripeProcessingFees: options.stripeProcessingFees ?? null,
    useConnectedAccounts: options.useConnectedAccounts,
    platformFeeBpsForQualifiedTenant: options.platformFeeBpsForQualifiedTenant,
    paymentOptionQuotes: options.paymentOptionQuotes ?? null,
    unpaidReceiptTipLineFormatEnabled: options.unpaidReceiptTipLineFormatEnabled,
    receiptFoldModifiersIntoProductPrice: options.receiptFoldModifiersIntoProductPrice,
    payFromQrOnUnpaidReceiptEnabled: options.payFromQrOnUnpaidReceiptEnabled,
    receiptPayUrl: options.receiptPayUrl,
    loyaltyProgramEnabled: options.loyaltyProgramEnabled,
    loyaltyReceiptPromotionEnabled: options.loyaltyReceiptPromotionEnabled,
    loyaltyReceiptShortMessage: options.loyaltyReceiptShortMessage,
    loyaltyReceiptIncentive: options.loyaltyReceiptIncentive,
    receiptLayout: options.receiptLayout,
  });
}

/** Trimmed and in lower case. The tax rules don't use this: they compare the business type as it is stored. */
export function looseBusinessType({ businessType }: Pick<ReceiptFormattingContext, 'businessType'>): string {
  return trimmedText(businessType).toLowerCase();
}

/** A store that names no business type counts as a restaurant here. */
export function isCardPriceRestaurant(context: ReceiptFormattingContext): boolean {
  return (
    context.cardPriceConfig?.isCardPriceEnabled === true && ['restaurant', ''].includes(looseBusinessType(context))
  );
}
