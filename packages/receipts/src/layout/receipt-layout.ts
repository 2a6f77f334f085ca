import type { ReceiptTextCopy } from './text-copy';

export const MIN_RECEIPT_COLUMNS = 24;
export const MAX_RECEIPT_COLUMNS = 56;

export const FONT_SCALES = ['small', 'normal', 'large', 'xlarge', 'xxlarge', 'xxxlarge', 'jumbo'] as const;
export type ReceiptFontScale = (typeof FONT_SCALES)[number];

/** One section of a receipt or ticket. Label, alignment and margins are kept as their editor stored them. */
export interface ReceiptBlock {
  show: boolean;
  label?: string | null;
  /** "left", "center" or "right"; any other text centres. */
  align: string | null;
  fontScale: ReceiptFontScale;
  marginTop: number | null;
  marginBottom: number | null;
}

export interface OrderMetaBlock extends ReceiptBlock {
  showDate: boolean;
  showOrderType: boolean;
  showPaymentStatus: boolean;
  showChange: boolean;
  showServedBy: boolean;
  showName: boolean;
  showPhoneNumber: boolean;
  showTableNumber: boolean;
}

export interface LineItemsBlock extends ReceiptBlock {
  showUnitPrices: boolean;
  showLineTotal: boolean;
  showAddonPrices: boolean;
  showCannabisBarcode: boolean;
  /** "none", "normal" or "wide". */
  modifierIndent: string;
}

export interface CustomerReceiptBlocks {
  loyaltyBlock: ReceiptBlock;
  receiptTitle: ReceiptBlock;
  topSummary: ReceiptBlock;
  orderMeta: OrderMetaBlock;
  cannabisLicense: ReceiptBlock;
  cannabisEmployee: ReceiptBlock;
  orderNote: ReceiptBlock;
  orderDetailsHeading: ReceiptBlock;
  lineItems: LineItemsBlock;
  totals: ReceiptBlock;
  paymentOptions: ReceiptBlock;
  footer: ReceiptBlock & { customText?: string | null };
}

/** Stored with the layout for its editors; the kitchen ticket has a fixed form. */
export interface KitchenTicketBlocks {
  title: ReceiptBlock;
  storeName: ReceiptBlock;
  orderIdLine: ReceiptBlock;
  dateLine: ReceiptBlock;
  metaBlock: ReceiptBlock;
  orderDetailsHeading: ReceiptBlock;
  lineItems: ReceiptBlock & { modifierIndent: string };
  closingSeparator: ReceiptBlock;
}

/** The store's layout document, kept by the service as the configuration parameter "ReceiptLayoutV1". */
export interface ReceiptLayoutV1 {
  version: 1;
  paperWidthChars: number;
  customerReceiptFontScale: ReceiptFontScale;
  kitchenTicketFontScale: ReceiptFontScale;
  kitchenTicketTextMultiplier: number;
  textCopy: ReceiptTextCopy;
  customerReceipt: CustomerReceiptBlocks;
  kitchenTicket: KitchenTicketBlocks;
}

type DeepPartial<Value> = Value extends object ? { [Key in keyof Value]?: DeepPartial<Value[Key]> } : Value;

/** Any part of a layout; readers complete it with the defaults. */
export type PartialReceiptLayout = DeepPartial<ReceiptLayoutV1>;

/** Characters in a line of the customer receipt. */
export function customerReceiptWidth(paperWidthChars: number, fontScale: ReceiptFontScale): number {
  return Math.max(12, Math.floor(paperWidthChars / (fontScale === 'xlarge' ? 2 : 1)));
}
