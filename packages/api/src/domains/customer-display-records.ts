/*
 * Turns untyped replies about a station's customer display into typed records, and declares the
 * shapes that go out when the register publishes or approves. A session reply passes through its
 * exported reader into the snapshot reader, which hands the lines, totals and tip to small readers
 * of their own. Paired displays take a separate, flat route. The readers keep no state and fill
 * gaps in place, with a zero, a null or a fallback, so one bad field doesn't reject the whole
 * reply.
 */
import {
  asList,
  asRecord,
  isRecord,
  numberOr,
  recordsIn,
  statedNumber,
  stringOrNull,
  textOf,
  type UnknownRecord,
} from '@brivel/core/values';
import type { Id } from '../paths';

// Amounts are dollars, times are epoch milliseconds.

export interface CustomerDisplayLine {
  readonly lineKey: string;
  readonly quantity: number;
  readonly name: string;
  readonly unitPrice: number;
  readonly lineTotal: number;
  readonly modifiers: readonly { readonly name: string; readonly price: number }[];
}

export interface CustomerDisplayTotals {
  readonly subtotal: number;
  readonly tax: number;
  readonly exciseTax: number;
  readonly tip: number;
  readonly total: number;
  readonly orderDiscount: number;
  readonly serviceFees: number;
  readonly cardAdjustment: number;
  readonly currency: string;
}

export interface CustomerTipSelection {
  /** "none", "percent" or "custom", in any letter case. */
  readonly mode: string;
  readonly percent: number | null;
  readonly amount: number | null;
  /** "CASHIER" or "CUSTOMER_DISPLAY". */
  readonly source: string;
}

/** The open ticket as the customer sees it. What may be null here is so only in a reply. */
export interface CustomerDisplaySnapshot {
  readonly version: number | null;
  readonly merchant: { readonly name: string; readonly logoUrl: string | null };
  readonly orderTypeLabel: string;
  readonly paymentStatus: string | null;
  readonly lines: readonly CustomerDisplayLine[];
  readonly totals: CustomerDisplayTotals;
  readonly selectedTip: CustomerTipSelection | null;
  readonly tipOptions: readonly number[];
  readonly updatedAt: number | null;
}

/** The service's record of one station's display. */
export interface CustomerDisplaySession {
  readonly sessionId: Id | null;
  readonly version: number | null;
  readonly status: string | null;
  readonly snapshot: CustomerDisplaySnapshot | null;
  /** Null until a display has seen the session. */
  readonly lastDisplaySeenAt: number | null;
  readonly lastPosUpdateAt: number | null;
}

export type CustomerDisplayPublish = {
  /** Null asks the service for the station's session. */
  readonly sessionId: Id | null;
  /**
   * With the station id, this also builds the path of the active-session read that a publish names
   * as changed.
   */
  readonly storeId: number;
  readonly stationId: number;
  readonly cashierId: number | null;
  readonly orderId: number | null;
  readonly status: string;
  readonly snapshot: CustomerDisplaySnapshot;
};

export type DisplayPairingApproval = {
  readonly storeId: number;
  readonly stationId: number;
  readonly deviceName: string;
  /**
   * A literal type, so an approval naming another platform doesn't compile.
   */
  readonly platform: 'mobile-admin';
};

export interface PairedDisplay {
  readonly id: Id;
  readonly deviceName: string;
  readonly stationId: number | null;
  readonly active: boolean;
  readonly lastSeenAt: number | null;
}

/**
 * A number stays a number, so an id of 7 isn't turned into "7", and 0 is kept too. Everything else
 * is left to `stringOrNull`.
 */
const statedId = (value: unknown) => (typeof value === 'number' ? value : stringOrNull(value));

/**
 * Builds a new object from the named fields alone. A field added to `CustomerDisplayLine` has to
 * be read here as well before it reaches a snapshot; the same goes for a modifier beyond its name
 * and price.
 */
function readLine(line: UnknownRecord): CustomerDisplayLine {
  return {
    lineKey: textOf(line.lineKey),
    quantity: numberOr(line.quantity, 0),
    name: textOf(line.name),
    unitPrice: numberOr(line.unitPrice, 0),
    lineTotal: numberOr(line.lineTotal, 0),
    modifiers: recordsIn(line.modifiers).map(({ name, price }) => ({ name: textOf(name), price: numberOr(price, 0) })),
  };
}

function readTotals(totals: UnknownRecord): CustomerDisplayTotals {
  // The key type ties each name to a field of the totals, so a misspelt one fails to compile. The
  // fallback of 0 means that a reader of the result can't tell a missing amount from a true zero.
  const amount = (name: keyof CustomerDisplayTotals) => numberOr(totals[name], 0);
  return {
    subtotal: amount('subtotal'),
    tax: amount('tax'),
    exciseTax: amount('exciseTax'),
    tip: amount('tip'),
    total: amount('total'),
    orderDiscount: amount('orderDiscount'),
    serviceFees: amount('serviceFees'),
    cardAdjustment: amount('cardAdjustment'),
    currency: textOf(totals.currency),
  };
}

/**
 * Percent and amount stay nullable here, unlike the totals, so a tip that states no amount remains
 * distinct from a tip of 0.
 */
function readTip({ mode, percent, amount, source }: UnknownRecord): CustomerTipSelection {
  return { mode: textOf(mode), percent: statedNumber(percent), amount: statedNumber(amount), source: textOf(source) };
}

function readSnapshot(snapshot: UnknownRecord): CustomerDisplaySnapshot {
  // Read through `asRecord` because the snapshot type has no null merchant; the fields below then
  // fall back one by one.
  const merchant = asRecord(snapshot.merchant);
  // The tip is checked with `isRecord` instead, since null is a valid value meaning that none is
  // selected. Tip options are converted by `Number` and not filtered: "15" becomes 15, null
  // becomes 0, and a text such as "abc" becomes NaN.
  return {
    version: statedNumber(snapshot.version),
    merchant: { name: textOf(merchant.name), logoUrl: stringOrNull(merchant.logoUrl) },
    orderTypeLabel: textOf(snapshot.orderTypeLabel),
    paymentStatus: stringOrNull(snapshot.paymentStatus),
    lines: recordsIn(snapshot.lines).map(readLine),
    totals: readTotals(asRecord(snapshot.totals)),
    selectedTip: isRecord(snapshot.selectedTip) ? readTip(snapshot.selectedTip) : null,
    tipOptions: asList(snapshot.tipOptions).map(Number),
    updatedAt: statedNumber(snapshot.updatedAt),
  };
}

/** Null for an empty reply. Fields that the app doesn't know stay, since the second screen is given the whole. */
export function readCustomerDisplaySession(reply: unknown): CustomerDisplaySession | null {
  // An object without keys counts as no session, just like a reply that isn't a record.
  if (!isRecord(reply) || Object.keys(reply).length === 0) return null;
  // The spread has to come first: the checked fields after it then replace the raw ones of the
  // same name.
  return {
    ...reply,
    sessionId: statedId(reply.sessionId),
    version: statedNumber(reply.version),
    status: stringOrNull(reply.status),
    snapshot: isRecord(reply.snapshot) ? readSnapshot(reply.snapshot) : null,
    lastDisplaySeenAt: statedNumber(reply.lastDisplaySeenAt),
    lastPosUpdateAt: statedNumber(reply.lastPosUpdateAt),
  };
}

export function readPairedDisplays(reply: unknown): PairedDisplay[] {
  // An entry without a usable id gets an empty one and stays in the list. Only an explicit false
  // makes a display inactive, so a missing or null `active` reads as true.
  return recordsIn(reply).map((display) => ({
    id: statedId(display.id) ?? '',
    deviceName: textOf(display.deviceName),
    stationId: statedNumber(display.stationId),
    active: display.active !== false,
    lastSeenAt: statedNumber(display.lastSeenAt),
  }));
}
