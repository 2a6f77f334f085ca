import type {
  CannabisLabelContent,
  CannabisLabelJob,
  CouponLabelContent,
  FoodPrepLabelContent,
  LabelContent,
  LabelJob,
  PlainTextLabelContent,
  RestaurantLabelContent,
} from './label.types';

export type TextLabel =
  | { readonly kind: 'plainText'; readonly content: PlainTextLabelContent }
  | { readonly kind: 'foodPrep'; readonly content: FoodPrepLabelContent }
  | { readonly kind: 'restaurant'; readonly content: RestaurantLabelContent };

export type Label =
  | TextLabel
  | { readonly kind: 'coupon'; readonly content: CouponLabelContent }
  | { readonly kind: 'cannabis'; readonly content: CannabisLabelContent };

const isCoupon = (content: LabelContent): content is CouponLabelContent => content.labelPrintType === 'coupon';
const isPlainText = (content: LabelContent): content is PlainTextLabelContent =>
  content.labelPrintType === 'plain_text';

/** Which layout a content gets. Whatever is none of the others prints as a cannabis label. */
export function labelOf(content: LabelContent): Label {
  if (isCoupon(content)) return { kind: 'coupon', content };
  if (isPlainText(content)) return { kind: 'plainText', content };
  if (content.businessType !== 'restaurant') return { kind: 'cannabis', content };
  return content.labelPrintType === 'food_prep' ? { kind: 'foodPrep', content } : { kind: 'restaurant', content };
}

/** The licence step and the tenant rules go by the field alone, even when it is empty. */
export const isCannabisLabelJob = (job: LabelJob): job is CannabisLabelJob => 'productCannabisModel' in job.content;

export const isBarcodeLabel = (content: CannabisLabelContent): boolean => content.labelPrintType === 'barcode';
