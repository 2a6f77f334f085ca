// No caller in the app.
import { buildSettings } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  buildReceiptFormattingContext,
  exampleCannabisOrderForPreview,
  exampleRestaurantOrderForPreview,
  formatKitchenTicketPlainText,
  formatReceiptString,
  mergeReceiptLayoutV1,
  type PartialReceiptLayout,
} from '@brivel/receipts';

export interface ReceiptPreviewInput {
  readonly layout?: PartialReceiptLayout | null;
  readonly isCannabis: boolean;
  readonly restaurantName?: string | null;
  readonly storeName?: string | null;
  readonly storeAddress?: string | null;
  readonly businessType?: string | null;
}

/** A sample sale's receipt and kitchen ticket under a layout. */
export function buildReceiptPreviews(input: ReceiptPreviewInput): { customer: string; kitchen: string } {
  const { isCannabis } = input;
  const receiptLayout = mergeReceiptLayoutV1(input.layout);
  const order = isCannabis ? exampleCannabisOrderForPreview() : exampleRestaurantOrderForPreview();
  const restaurantName = trimmedText(input.restaurantName) || trimmedText(input.storeName) || 'Brivel';
  const context = buildReceiptFormattingContext(
    {
      restaurantName,
      businessType: input.businessType ?? (isCannabis ? 'cannabis' : 'restaurant'),
      storeContext: { address: input.storeAddress },
      dirazeruDivudUrl: isCannabis ? undefined : buildSettings.ONLINE_ORDERING_DEMO_URL,
    },
    { licenseNumber: isCannabis ? 'X-123-RETAIL' : undefined, taxIncluded: false, receiptLayout },
  );
  const moment = { now: device.clock.now(), timeZone: device.timeZone() };
  return {
    // Nobody paid for a sample, so there is no payment that its total could miss.
    customer: formatReceiptString(order, context, { ...moment, logError: () => {} }),
    kitchen: formatKitchenTicketPlainText(order, restaurantName, receiptLayout, {
      ...moment,
      modifierRules: undefined,
    }),
  };
}
