/*
 * Wraps label content and a stock size into the job that the layouts take. The builders for plain
 * text and coupons also set the fields by which a layout is later chosen. Only the coupon builder
 * validates, and it throws before any job exists.
 */
import type {
  CannabisLabelContent,
  CannabisLabelJob,
  CouponLabelContent,
  FoodPrepLabelContent,
  LabelJob,
  PlainTextLabelContent,
  RestaurantLabelContent,
} from '../label.types';

export function buildCannabisLabelJob(content: CannabisLabelContent, labelSize: string): CannabisLabelJob {
  // The size is written into a copy of the content as well, replacing any size already there.
  return { labelSize, content: { ...content, labelSize } };
}

export function buildRestaurantLabelJob(
  content: RestaurantLabelContent,
  labelSize: string,
): LabelJob<RestaurantLabelContent> {
  return { labelSize, content };
}

export function buildRestaurantFoodPrepLabelJob(
  content: FoodPrepLabelContent,
  labelSize: string,
): LabelJob<FoodPrepLabelContent> {
  return { labelSize, content };
}

export function buildPlainTextLabelJob(
  text: string,
  labelSize: string,
  labelTextSize?: string,
): LabelJob<PlainTextLabelContent> {
  return { labelSize, content: { businessType: 'custom', labelPrintType: 'plain_text', text, labelTextSize } };
}

// oxlint-disable-next-line no-control-regex
const PRINTER_CONTROL = /[\u0000-\u001f\u007f^~\\]/;

/**
 * No caller in the app. A code is refused rather than cleaned: the one on the paper must be the one that the register
 * takes.
 */
export function buildCouponLabelJob(
  coupon: Omit<CouponLabelContent, 'businessType' | 'labelPrintType'>,
  labelSize: string,
): LabelJob<CouponLabelContent> {
  // Trimming comes first, so the length limit and the printed code both apply to the text without
  // outer spaces.
  const couponCode = coupon.couponCode.trim();
  if (!couponCode || couponCode.length > 128 || PRINTER_CONTROL.test(couponCode)) {
    throw new Error('This coupon code cannot be printed safely. Use a code without printer control characters.');
  }
  // With a barcode, only ASCII letters, digits, underscore, space, dot and hyphen are allowed; "10
  // %" fails here but can still print as readable text.
  if (coupon.includeBarcode && /[^\w .-]/.test(couponCode)) {
    throw new Error('This code cannot use a scan barcode. Turn off the barcode to print the readable code.');
  }
  // The two kind fields come after the spread, so nothing in the coupon can override them.
  return { labelSize, content: { ...coupon, couponCode, businessType: 'custom', labelPrintType: 'coupon' } };
}
