import type { CannabisRecord, LabelStockProfile } from '@brivel/records';

export type { CannabisLabelPrintSettings, LabelStockProfile } from '@brivel/records';

/** Width by length, in inches. */
export type LabelSize = '2x1' | '2x3' | '2.25x4' | '2.5x4';
export type LabelTextSize = 'small' | 'normal' | 'large' | 'xlarge' | 'jumbo';
export type FoodPrepDayCode = 'M' | 'T' | 'W' | 'TH' | 'F' | 'SA' | 'SU';
export type SymbolCorner = 'top-right' | 'bottom-left' | 'bottom-right';
export type DateValue = Date | string | number;

// Jobs also come from the hosted register, so sizes and kinds are texts, and every reader has an answer for others.

interface SizedContent {
  /** Counts where the job names no size. */
  readonly labelSize?: string;
  readonly labelTextSize?: string;
}

export interface CannabisLabelContent extends SizedContent {
  readonly businessType: 'cannabis';
  /** "barcode" for the compact label; anything else is the compliance label. */
  readonly labelPrintType?: string;
  readonly name: string;
  readonly productUrl?: string;
  readonly basicInfo?: {
    /** The seller. */
    readonly restaurantName?: string | null;
    /** Set by the label print service, just before printing. */
    readonly licenseNumber?: string | null;
  } | null;
  readonly productCannabisModel: CannabisRecord | null | undefined;
}

export interface RestaurantLabelContent extends SizedContent {
  readonly businessType: 'restaurant';
  readonly labelPrintType?: undefined;
  readonly productModel?: { readonly name?: string | null } | null;
  readonly cartDetailsVariantModelList?:
    | readonly { readonly childVariantModel?: { readonly variantName?: string | null } | null }[]
    | null;
  readonly cartDetailsAddOnModelList?:
    | readonly { readonly addOnModel?: { readonly addOnName?: string | null } | null }[]
    | null;
}

export interface FoodPrepLabelContent extends SizedContent {
  readonly businessType: 'restaurant';
  readonly labelPrintType: 'food_prep';
  readonly itemName: string;
  readonly employeeName: string;
  readonly preparedAt: DateValue;
  readonly useByAt: DateValue;
  readonly shelfLifeDays: number;
  /** The use-by weekday. */
  readonly dayCode?: string;
}

export interface PlainTextLabelContent extends SizedContent {
  readonly businessType: 'custom';
  readonly labelPrintType: 'plain_text';
  readonly text: string;
}

export interface CouponLabelContent {
  readonly businessType: 'custom';
  readonly labelPrintType: 'coupon';
  readonly labelSize?: undefined;
  readonly businessName: string;
  readonly name: string;
  readonly offer: string;
  readonly couponCode: string;
  readonly terms: readonly string[];
  readonly includeBarcode: boolean;
}

export type LabelContent =
  | CannabisLabelContent
  | RestaurantLabelContent
  | FoodPrepLabelContent
  | PlainTextLabelContent
  | CouponLabelContent;

export interface LabelJob<Content extends LabelContent = LabelContent> {
  readonly labelSize?: string;
  readonly content: Content;
  readonly stockProfile?: LabelStockProfile | null;
  readonly mediaLayout?: 'legacy-landscape-2x3';
  /** Outranks the stock profile's choice. */
  readonly universalSymbolCorner?: SymbolCorner;
}

export type CannabisLabelJob = LabelJob<CannabisLabelContent>;

type Numeric = number | string | null;

/** A label printer, in the field names of the service's printer records. Other fields are stored with it untouched. */
export interface StoredPrinter {
  readonly id?: Numeric;
  readonly stationId?: Numeric;
  readonly deviceName?: string | null;
  readonly printerType?: string | null;
  readonly brand?: string | null;
  readonly model?: string | null;
  /** "ip", "usb", "bluetooth" or "zebra_sdk". */
  readonly connectionType?: string | null;
  readonly connected?: boolean | null;
  readonly status?: string | null;
  readonly ipAddress?: string | null;
  readonly ip?: string | null;
  readonly port?: Numeric;
  /** For Bluetooth. */
  readonly address?: string | null;
  /** With `tenant` and `serialNumber`, the Zebra cloud account. A record saved without it forgets the key. */
  readonly apiKey?: string | null;
  readonly tenant?: string | null;
  readonly serialNumber?: string | readonly string[] | null;
  readonly vendorId?: Numeric;
  readonly productId?: Numeric;
  readonly usbPrinter?: {
    readonly name?: string | null;
    readonly vendorId?: Numeric;
    readonly productId?: Numeric;
  } | null;
  readonly labelDpi?: Numeric;
  readonly dpi?: Numeric;
}
