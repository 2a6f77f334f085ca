import { isRecord, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import { answersTo, type Choice, type Form } from './form';
import {
  all,
  asIsoTime,
  asNothing,
  type Change,
  each,
  inside,
  moved,
  numberAsText,
  refuse,
  turned,
  unsaid,
  without,
} from './records';

const PRICES = ['price', 'basePrice', 'cashPrice', 'cardPrice', 'medicalPrice'];

/** Of a list of them, or of a register's whole catalog. */
const categories =
  (change: Change): Form =>
  ({ data }) =>
    recordsIn(isRecord(data) ? data.categories : data).forEach(change);

const optionGroups = (change: Change): Form => each(inside(['productVariantGroups'], change));

/** The option's own record is gone, and its members stand beside the price. */
function flatten(option: UnknownRecord): void {
  const { variantModel } = option;
  delete option.variantModel;
  Object.assign(option, variantModel);
}

const EDITS = /^(PUT|PATCH|DELETE) (product|category|product-bundle|promo-code|addOns|variant-group)/;
const PRODUCTS = /^GET product\/(\d+|menu\/)/;

export const catalog: readonly Choice[] = [
  ...answersTo(
    /^GET store\/\d+\/orderTypes/,
    {
      // Such an id numbers the store's own row.
      'order-type-row-id': each(turned(['id'], (id) => Number(id) + 500)),
      'order-type-no-id': each(without('id')),
      'order-type-id-alone': each(without('orderTypeId')),
    },
    { 'order-type-name-alone': each(without('type')), 'order-type-type-alone': each(without('orderTypeName')) },
    { 'order-type-no-kind': each(without('kind')) },
  ),
  ...answersTo(/^GET table/, {
    'table-minCovers': each(moved('maxCovers', 'minCovers')),
    'table-covers-text': each(turned(['maxCovers'], textOf)),
  }),
  ...answersTo(
    /^GET payment-gateway\/client\/\d+\/cashier/,
    {
      'gateway-name': each(moved('title', 'name', (title) => ` ${textOf(title)} `)),
      'gateway-capitals': each(turned(['title'], (title) => ` ${textOf(title).toUpperCase()} `)),
    },
    { 'gateway-no-active': each(unsaid({ active: true })) },
  ),

  ...answersTo(
    /^GET (category\/getAll|product\/menu\/\d+\/pos-catalog)/,
    { 'category-displayName': categories(moved('name', 'displayName')) },
    { 'category-no-sequence': categories(without('sequence')) },
    { 'category-no-active': categories(unsaid({ active: true })) },
  ),
  ...answersTo(
    PRODUCTS,
    {
      'product-basePrice': each(without('price', 'cashPrice', 'pricing')),
      'product-price-text': each(all(turned(PRICES, numberAsText), inside(['pricing'], turned(PRICES, numberAsText)))),
    },
    {
      'product-categoryModel': each(without('categoryId')),
      // A dispensary sells only what has its category's record.
      'product-categoryId': (reply) =>
        reply.call.startsWith('GET product/menu/') && each(without('categoryModel'))(reply),
    },
    { 'product-usual-unsaid': each(unsaid({ active: true, stockRoom: 'SALES', freeItem: false, special: false })) },
    { 'product-quantity-text': each(turned(['quantity'], textOf)) },
    {
      'product-iso-date': each(turned(['createdDate'], asIsoTime)),
      'product-text-date': each(turned(['createdDate'], textOf)),
    },
    {
      'options-flat': optionGroups(inside(['productVariants'], flatten)),
      'options-in-variantList': optionGroups(
        all(moved('productVariants', 'variantList'), moved('name', 'variantName')),
      ),
    },
  ),
  ...answersTo(/^GET product\/\d+\/pos-detail/, { 'no-product-details': refuse(404, 'Not found') }),
  ...answersTo(/^GET variant-group/, {
    'option-group-variantList': each(moved('productVariants', 'variantList')),
    'option-groups-refused': refuse(403, 'Not allowed.'),
  }),
  ...answersTo(/^GET addOns/, { 'add-ons-refused': refuse(403, 'Not allowed.') }),
  ...answersTo(/^GET price-tier/, { 'price-tiers-refused': refuse(403, 'Not allowed.') }),

  ...answersTo(/^GET product-bundle\/active/, {
    'deal-older-names': each(
      all(
        moved('id', 'bundleId'),
        moved('name', 'bundleName'),
        moved('fixedPrice', 'price'),
        moved('requiredQuantity', 'requiredBundleQuantity'),
      ),
    ),
  }),
  ...answersTo(/^GET product-bundle\/\d+/, {
    'deal-older-rules': each(moved('productRules', 'productBundleProductRuleList')),
  }),
  ...answersTo(
    /^GET promo-code/,
    { 'coupon-promoCodeId': each(moved('id', 'promoCodeId')), 'coupon-couponId': each(moved('id', 'couponId')) },
    {
      'coupon-discountValue': each(moved('couponValue', 'discountValue')),
      'coupon-value-text': each(turned(['couponValue'], textOf)),
      'coupon-value-percent': each((coupon) => {
        if (coupon.discountType === 'percentage') turned(['couponValue'], (value) => `${textOf(value)}%`)(coupon);
      }),
    },
    {
      'coupon-iso-dates': each(turned(['startDate', 'expirationDate'], asIsoTime)),
      'coupon-text-dates': each(turned(['startDate', 'expirationDate'], textOf)),
    },
  ),
  ...answersTo(/^GET promo-code\/cashier/, { 'coupon-in-data': (reply) => (reply.data = { data: reply.data }) }),

  ...answersTo(EDITS, {
    'edit-204': asNothing,
    'edit-sentence': (reply) => (reply.text = 'Updated successfully'),
  }),
];
