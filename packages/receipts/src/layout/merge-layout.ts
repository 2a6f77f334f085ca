/*
 * Turns a layout of unknown shape into a complete one, and reduces it again to what differs from
 * the defaults. The merge reads known fields one by one through small readers that each supply a
 * fallback, so unknown fields drop out, except in the wording. Both storing and parsing go through
 * that merge. This is why a stored layout may hold differences only: whatever it leaves out is
 * filled in again on reading.
 */
import { asRecord, isRecord, parseJson, textOf, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import { asNum } from '../order/readers';
import {
  FONT_SCALES,
  MAX_RECEIPT_COLUMNS,
  MIN_RECEIPT_COLUMNS,
  type CustomerReceiptBlocks,
  type KitchenTicketBlocks,
  type ReceiptBlock,
  type ReceiptFontScale,
  type ReceiptLayoutV1,
} from './receipt-layout';
import { mergeReceiptTextCopy } from './text-copy';

const DEFAULT_COLUMNS = 40;

// Only an absent value takes the default; a stored null is the editor's "off" or "none".
const flagOr = (value: unknown, fallback: boolean) => (value === undefined ? fallback : Boolean(value));
/**
 * An absent margin is 0, but one that is given and can't be read as a number becomes null.
 */
const marginOf = (value: unknown) => (value === undefined ? 0 : (asNum(value) ?? null));

/**
 * Keeps three cases apart: absent takes the fallback, null stays null, and everything else becomes
 * text. An empty label therefore stays empty and doesn't turn into the default.
 */
function textOr<Fallback>(value: unknown, fallback: Fallback): string | null | Fallback {
  if (value === undefined) return fallback;
  return value === null ? null : textOf(value);
}

function fontScaleOf(value: unknown): ReceiptFontScale {
  // The match is exact, case included: "jumbo" is kept, "JUMBO" gives "normal".
  return FONT_SCALES.find((scale) => scale === value) ?? 'normal';
}

function mergeBlock(section: unknown, defaults: { label?: string; align?: string } = {}): ReceiptBlock {
  // A section that is missing is read as an empty record, which makes a visible, left-aligned
  // block unless the caller passes another alignment.
  const given = asRecord(section);
  // A block with neither a given nor a default label would carry a label key holding undefined;
  // withoutAbsent takes such keys out.
  return withoutAbsent({
    show: flagOr(given.show, true),
    label: textOr(given.label, defaults.label),
    align: textOr(given.align, defaults.align ?? 'left'),
    fontScale: fontScaleOf(given.fontScale),
    marginTop: marginOf(given.marginTop),
    marginBottom: marginOf(given.marginBottom),
  });
}

function mergeCustomerBlocks(given: UnknownRecord): CustomerReceiptBlocks {
  // These three sections have fields beyond those of a plain block. Their record is read twice: by
  // mergeBlock for the common fields and here for their own.
  const meta = asRecord(given.orderMeta);
  const items = asRecord(given.lineItems);
  const footer = asRecord(given.footer);
  return {
    loyaltyBlock: mergeBlock(given.loyaltyBlock),
    receiptTitle: mergeBlock(given.receiptTitle, { label: 'Receipt' }),
    topSummary: mergeBlock(given.topSummary),
    orderMeta: {
      ...mergeBlock(meta),
      showDate: flagOr(meta.showDate, true),
      showOrderType: flagOr(meta.showOrderType, true),
      showPaymentStatus: flagOr(meta.showPaymentStatus, false),
      showChange: flagOr(meta.showChange, true),
      showServedBy: flagOr(meta.showServedBy, true),
      showName: flagOr(meta.showName, true),
      showPhoneNumber: flagOr(meta.showPhoneNumber, true),
      showTableNumber: flagOr(meta.showTableNumber, true),
    },
    cannabisLicense: mergeBlock(given.cannabisLicense),
    cannabisEmployee: mergeBlock(given.cannabisEmployee),
    orderNote: mergeBlock(given.orderNote),
    orderDetailsHeading: mergeBlock(given.orderDetailsHeading, { label: 'Order Details' }),
    lineItems: {
      ...mergeBlock(items),
      showUnitPrices: flagOr(items.showUnitPrices, true),
      showLineTotal: flagOr(items.showLineTotal, true),
      showAddonPrices: flagOr(items.showAddonPrices, true),
      showCannabisBarcode: flagOr(items.showCannabisBarcode, true),
      modifierIndent: textOf(items.modifierIndent ?? 'normal'),
    },
    totals: mergeBlock(given.totals),
    paymentOptions: mergeBlock(given.paymentOptions),
    footer: withoutAbsent({ ...mergeBlock(footer), customText: textOr(footer.customText, undefined) }),
  };
}

function mergeKitchenBlocks(given: UnknownRecord): KitchenTicketBlocks {
  // The indent uses ??, so a null takes "normal", unlike a null label or alignment, which is kept.
  const items = asRecord(given.lineItems);
  return {
    title: mergeBlock(given.title, { label: 'KITCHEN ORDER', align: 'center' }),
    storeName: mergeBlock(given.storeName),
    orderIdLine: mergeBlock(given.orderIdLine),
    dateLine: mergeBlock(given.dateLine),
    metaBlock: mergeBlock(given.metaBlock),
    orderDetailsHeading: mergeBlock(given.orderDetailsHeading, { label: 'Order Details' }),
    lineItems: { ...mergeBlock(items), modifierIndent: textOf(items.modifierIndent ?? 'normal') },
    closingSeparator: mergeBlock(given.closingSeparator),
  };
}

/** A complete layout that shares nothing with its input or the defaults. An unusable value falls back by itself. */
export function mergeReceiptLayoutV1(layout?: unknown): ReceiptLayoutV1 {
  const given = asRecord(layout);
  const width = given.paperWidthChars;
  // The range is tested before rounding: 24.9 fits and becomes 24, but 56.5 is too wide and gives
  // 40. Text such as "48" fails the type test.
  const widthFits = typeof width === 'number' && width >= MIN_RECEIPT_COLUMNS && width <= MAX_RECEIPT_COLUMNS;
  // Read with asNum, so the text "3" works here. The value must then be a whole number from 1 to
  // 5; 3.5 gives 2.
  const multiplier = asNum(given.kitchenTicketTextMultiplier);
  return {
    version: 1,
    paperWidthChars: widthFits ? Math.floor(width) : DEFAULT_COLUMNS,
    customerReceiptFontScale: fontScaleOf(given.customerReceiptFontScale),
    kitchenTicketFontScale: fontScaleOf(given.kitchenTicketFontScale),
    kitchenTicketTextMultiplier: [1, 2, 3, 4, 5].find((allowed) => allowed === multiplier) ?? 2,
    textCopy: mergeReceiptTextCopy(given.textCopy),
    customerReceipt: mergeCustomerBlocks(asRecord(given.customerReceipt)),
    kitchenTicket: mergeKitchenBlocks(asRecord(given.kitchenTicket)),
  };
}

/**
 * Merging nothing yields the defaults, so they are written down only in the merge functions.
 * Importers share this one object; take a fresh one from mergeReceiptLayoutV1 to edit.
 */
export const DEFAULT_RECEIPT_LAYOUT_V1: Readonly<ReceiptLayoutV1> = mergeReceiptLayoutV1();

/** What differs from the reference; undefined when nothing does. A merged layout holds no lists. */
function compactAgainstDefault(value: unknown, reference: unknown): unknown {
  // Where either side isn't a record the two are compared as plain values. A key unknown to the
  // reference meets undefined and is therefore kept.
  if (!isRecord(value) || !isRecord(reference)) return value === reference ? undefined : value;
  // Only the keys of the value are visited, so one found in the reference alone would go
  // unnoticed; merging beforehand fills those in. Undefined means "same" and is filtered out,
  // while null survives as a difference. If only totals.show is false, the result is {
  // customerReceipt: { totals: { show: false } } }.
  const differences = Object.entries(value)
    .map(([key, member]) => [key, compactAgainstDefault(member, reference[key])] as const)
    .filter(([, member]) => member !== undefined);
  return differences.length > 0 ? Object.fromEntries(differences) : undefined;
}

/** The form to store: the version and what differs from the defaults. */
export function compactReceiptLayoutV1(layout?: unknown): UnknownRecord & { version: 1 } {
  // The version always equals the default and so drops out of the comparison, which is why it is
  // written here. A layout without changes is stored as { version: 1 }.
  return { version: 1, ...asRecord(compactAgainstDefault(mergeReceiptLayoutV1(layout), mergeReceiptLayoutV1())) };
}

/** Stored text that can't be read gives the defaults: a broken layout must not stop a receipt. */
export function parseReceiptLayoutV1Json(text?: string | null): ReceiptLayoutV1 {
  // The parsed value needs no check of its own, since the merge accepts a value of any shape.
  return mergeReceiptLayoutV1(parseJson(text));
}
