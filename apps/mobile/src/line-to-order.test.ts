// A field of a line that one of these steps forgets is lost without a word: "no peanuts" would not reach the kitchen.
import { buildLegacyCartLines } from '@brivel/payments';
import {
  buildReceiptFormattingContext,
  formatKitchenTicketPlainText,
  formatReceiptString,
  normalizeAdminOrderPayload,
} from '@brivel/receipts';
import type { CartLineItem, ProductDetail } from '@brivel/records';
import { prepareNativeHistoryReorder } from '@brivel/register';
import { buildLegacyOrderPayload, calculateCheckoutDraft, normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { createProductSheetFlow, type ProductSheetFlow } from './app/catalog/product-sheet/product-sheet-flow';
import type { ProductDetailModalProps } from './app/catalog/product-sheet/sheet-props';
import { orderItemPayloadOf } from './app/orders/load-and-save/order-item-payload';
import { cartLine } from './app/orders/online-order/saved-cart-line';

/**
 * Regular is the default and costs nothing, while Large adds 2, so a lost choice shows both in the
 * name and in the total.
 */
const SIZE = {
  id: 10,
  variantName: 'Size',
  productVariants: [
    { id: 11, variantName: 'Regular', variantPrice: 0, defaultSelected: true },
    { id: 12, variantName: 'Large', variantPrice: 2 },
  ],
};
/**
 * Peanuts are in the dish unless toggled off, and cost nothing. Leaving them out therefore changes
 * no price, and only the words "No Peanuts" can carry it to the cook.
 */
const SAUCES = {
  id: 13,
  variantName: 'Sauces',
  multiSelected: true,
  minSelections: 0,
  productVariants: [{ id: 14, variantName: 'Peanuts', variantPrice: 0, defaultSelected: true }],
};
const SATAY: ProductDetail = {
  id: 1,
  name: 'Satay',
  basePrice: 8,
  cannabisClassification: 'MERCHANDISE',
  productVariantGroups: [SIZE, SAUCES],
  productAddOnList: [{ id: 20, addOnName: 'Rice', addOnPrice: 1.5 }],
};

/**
 * The lines and the draft are both made from the same cart, so the total and the order details
 * speak of the same dishes.
 */
const orderOf = (cart: CartLineItem[]) =>
  buildLegacyOrderPayload({
    cart: buildLegacyCartLines({ cart }),
    draft: calculateCheckoutDraft(cart, 0, 0),
    orderTypeId: 1,
    store: { id: 3, storeName: 'Warung' },
  });

/**
 * A formatter that logs an error fails the test at once, even if its text would match. The fixed
 * time and zone keep the output the same on every machine.
 */
const surroundings = { now: 0, timeZone: 'UTC', logError: (message: string) => expect.fail(message) };
const kitchenTicketOf = (saved: unknown) =>
  formatKitchenTicketPlainText(normalizeAdminOrderPayload(saved), 'Warung', null, {
    ...surroundings,
    modifierRules: undefined,
  });

/** What the product's sheet hands over after these choices. */
async function fromSheet(choose: (sheet: ProductSheetFlow) => void, editingLine?: CartLineItem) {
  // Filled by `onAddToCart`, so it stays empty when the sheet hands nothing over.
  const handed: CartLineItem[] = [];
  const props: ProductDetailModalProps = {
    visible: true,
    product: SATAY,
    initialCart: editingLine ? [editingLine] : [],
    editingLine,
    editingLineId: editingLine?.lineId,
    onClose: () => undefined,
    onAddToCart: (cart) => void handed.push(...cart),
  };
  const sheet = createProductSheetFlow(props);
  sheet.follow(props);
  choose(sheet);
  // Awaited before the return, since a line handed over later would be missing from the result.
  await sheet.handleAdd();
  return handed;
}

test('all that a line says reaches the order, the kitchen, the paper, an edit and the next order', async () => {
  const chosen = await fromSheet((sheet) => {
    sheet.toggleVariant(SIZE, SIZE.productVariants[1]!);
    sheet.stepAddOn(20, 1);
    sheet.stepAddOn(20, 1);
    sheet.setQuantity(3);
    sheet.setLineNote('Hot');
    // Toggled after the note is set, yet expected before it in "No Peanuts, Hot": the order of the
    // words does not follow the order of the taps.
    sheet.toggleVariant(SAUCES, SAUCES.productVariants[0]!);
  });
  // As an offer leaves it on the ticket.
  const cart = chosen.map((line) => ({ ...line, marketingOfferCode: 'KQ-1', originalUnitPrice: 9 }));
  const order = orderOf(cart);
  // Arrays must match in length here, so Large alone means that Regular is gone. The two taps on
  // Rice become one entry, "Rice x2", at 2 × 1.5 = 3.
  const sent = {
    productId: 1,
    productName: 'Satay',
    quantity: 3,
    basePrice: 8,
    productMessage: 'No Peanuts, Hot',
    cannabisClassification: 'MERCHANDISE',
    orderDetailsVariantModels: [{ groupId: 10, childVariantId: 12, childVariantName: 'Large', variantPrice: 2 }],
    orderDetailsAddOnModelList: [{ addonId: 20, addonName: 'Rice x2', addonPrice: 3 }],
  };
  // One dish is 8 + 2 + 3 = 13, and three make 39. The original price of 9 travels along without
  // changing that total.
  expect(order).toMatchObject({
    totalAmount: 39,
    orderDetails: [{ ...sent, marketingOfferCode: 'KQ-1', originalUnitPrice: 9 }],
  });

  const saved = { ...order, id: 41, customerId: 9 };
  // A dot matches no line break, so each part must stand on the line right below the one before.
  expect(kitchenTicketOf(saved)).toMatch(/3 +Satay\n.*Large\n.*Rice x2\n.*No Peanuts, Hot/);
  const context = buildReceiptFormattingContext({ restaurantName: 'Warung', businessType: 'restaurant' });
  const paper = formatReceiptString(normalizeAdminOrderPayload(saved), context, surroundings);
  // The paper splits the 39 over its lines: 3 × 8 = 24, 3 × 2 = 6 and 3 × 3 = 9.
  expect(paper).toMatch(/3 X Satay - \$24.00\n.*\$9.00 each\n.*Large \+\$6.00\n.*Rice x2 \+\$9.00\n.*No Peanuts, Hot/);

  const [item] = normalizeMobileSavedOrder(saved).items;
  expect(item).toMatchObject({ ...sent, marketingOfferCode: 'KQ-1', totalPrice: 39, modifiers: ['Large', 'Rice x2'] });
  // Nothing is touched in the sheet, so the result shows what it read back from the line. Falling
  // back on the product's defaults would bring Regular and Peanuts back.
  const edited = await fromSheet(() => undefined, cartLine(item!));
  expect(edited.map(orderItemPayloadOf)).toMatchObject([sent]);

  // The 9 is the saved order's customer. The new line must again cost 13 a piece and keep the
  // note, with the Rice still one entry of 3.
  const { directLines } = prepareNativeHistoryReorder(saved, 9, [SATAY]);
  expect(buildLegacyCartLines({ cart: directLines })).toMatchObject([
    {
      productId: 1,
      qty: 3,
      unitPrice: 13,
      lineNote: 'No Peanuts, Hot',
      cannabisClassification: 'MERCHANDISE',
      variantSelections: [{ groupId: 10, variantId: 12 }],
      addonSelections: [{ addonId: 20, name: 'Rice x2', price: 3 }],
    },
  ]);
});

test('the cook hears of half an order', async () => {
  const [line] = await fromSheet(() => undefined);
  const lineDiscount = { label: 'Half Order', mode: 'percent', value: 20 } as const;
  // The discount's label has to stand right under the name, because it tells the cook about the
  // portion and not just the till about the price.
  expect(kitchenTicketOf(orderOf([{ ...line!, lineDiscount }]))).toMatch(/Satay\n.*Half Order/);
});
