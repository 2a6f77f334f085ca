// Every fixed word of a receipt, so that a store can reword or translate it.
import { asRecord, textOf, trimmedText } from '@brivel/core/values';

/**
 * The keys are what a store's overrides are matched by, so renaming one cuts off the wording
 * already stored under it. {points} and {name} are filled in by the template functions at the end;
 * a reworded text must keep them for the value to appear.
 */
const customerWording = {
  loyaltySectionTitle: 'Loyalty & Online Ordering',
  loyaltyPointsEarned: "You've earned {points} loyalty points!",
  loyaltyOrderOnlineAt: 'Order online at:',
  loyaltyThanks: 'Thanks for choosing us!',
  loyaltyJoinProgram: 'Enjoy online ordering and join our loyalty program at:',
  loyaltySaveNextVisit: 'Save on your next visit!',
  totalBeforeDiscount: 'Total Before Discount',
  discount: 'Discount',
  totalAmount: 'Total Amount',
  orderDate: 'Order Date',
  orderType: 'Order Type',
  payment: 'Payment',
  paid: 'Paid',
  unpaid: 'Un-Paid',
  amountTendered: 'Amount Tendered',
  changes: 'Changes',
  retailStoreLicense: 'Retail Store License',
  employeeName: 'Employee Name',
  employeeNo: 'Employee No',
  servedBy: 'Served By',
  tableNumber: 'Table',
  orderNotePrefix: 'Order note:',
  itemNotePrefix: 'Item note:',
  addOnFallback: 'Add-on',
  itemFallback: 'Item',
  subtotal: 'Subtotal',
  salesTax: 'Sales Tax',
  exciseTax: 'Excise Tax',
  cardFee: 'Card Processing Fee',
  tips: 'Tips',
  total: 'Total',
  paymentOptionsHeading: 'Payment Options',
  paymentMethodCash: 'Cash Payment',
  paymentMethodManualCard: 'Manual Card Entry',
  paymentMethodReader: 'Card Reader',
  thankYouVisit: 'Thank you for visiting {name}!',
  weAreLocatedAt: 'We are located at:',
  hopeSeeYouAgain: 'We hope to see you again soon!',
};

const kitchenWording = {
  orderNumberPrefix: 'Order #',
  dateLinePrefix: 'Date:',
  metaType: 'Type',
  metaTable: 'Table',
  metaCustomer: 'Customer',
  metaPhone: 'Phone',
  metaEmail: 'Email',
  orderNote: 'Order note',
  itemNotePrefix: 'Note:',
};

/**
 * Both types are derived from the objects above, so a new word there is at once part of the type.
 * Its values are typed as plain strings, which leaves room for other wording.
 */
export type CustomerReceiptTextCopy = typeof customerWording;
export type KitchenTicketTextCopy = typeof kitchenWording;

export interface ReceiptTextCopy {
  customer: CustomerReceiptTextCopy;
  /** Stored with the layout for its editors; the kitchen ticket has fixed words. */
  kitchen: KitchenTicketTextCopy;
}

/**
 * Freezing returns the same object, so customerWording itself can't be changed from here on
 * either. Merged copies are new objects and stay editable.
 */
export const DEFAULT_CUSTOMER_RECEIPT_TEXT_COPY_V1 = Object.freeze(customerWording);
export const DEFAULT_KITCHEN_TICKET_TEXT_COPY_V1 = Object.freeze(kitchenWording);

function overlay<Wording extends object>(defaults: Wording, overrides: unknown): Wording {
  // An entry holding undefined must go, or the spread below would put it over the default.
  const given = Object.entries(asRecord(overrides)).filter(([, text]) => text !== undefined);
  // The overrides are spread last and win. { servedBy: '', extra: 'x' } empties one text, adds one
  // and leaves the others at their defaults.
  return { ...defaults, ...Object.fromEntries(given.map(([key, text]) => [key, textOf(text)])) };
}

/** An empty override stays empty, and keys unknown here are kept for whoever wrote them. */
export function mergeReceiptTextCopy(overrides?: unknown): ReceiptTextCopy {
  // Input that isn't a record, or lacks one of the two parts, leaves the default wording in place.
  const { customer, kitchen } = asRecord(overrides);
  return { customer: overlay(customerWording, customer), kitchen: overlay(kitchenWording, kitchen) };
}

export function applyLoyaltyPointsTemplate(template: string, points: number): string {
  // With 12 points the default text reads "You've earned 12 loyalty points!". A template without
  // the placeholder comes back unchanged.
  return template.replaceAll('{points}', () => String(points));
}

export function applyThankYouTemplate(template: string, storeName?: string | null): string {
  // A function, because a replacement text would give "$&" in a shop's name a meaning.
  return template.replaceAll('{name}', () => trimmedText(storeName) || 'us');
}
