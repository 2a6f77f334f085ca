// What the app's process and the shop around it tell each other. The shop keeps all that a kill must not take: the
// service, the printer, the card reader and the cashier's memory.
import type { ReaderPaymentIntent } from '@brivel/device';
import type { BusinessKind } from '../test-service';

/** The app's address for the service. The shop passes the requests on. */
export const SERVICE_URL = 'https://service.invalid/app/v2/';

/** What is done under Orders once the ticket has left the register. */
export interface Errand {
  /** "reader" charges the card with all that is owed. Null for an order that was paid at the register. */
  readonly pays: 'reader' | 'cash' | 'by amount' | 'by item' | null;
  /** One more product, which the customer thinks of before paying. */
  wantsMore: boolean;
  /** Asks for a part of the money back. */
  wantsRefund: boolean;
  /** Money that the cashier holds until the order shows it. */
  part: { readonly cents: number; readonly paidBefore: number } | null;
}

/** What the cashier knows of one customer. */
export interface Customer {
  readonly number: number;
  /** "tab" has the ticket saved, to pay later. */
  readonly wants: 'cash' | 'card' | 'typed card' | 'tab';
  errand: Errand | null;
  /** Of every ticket that was rung up for them. */
  readonly ticketKeys: string[];
  /** As the register has named it. */
  orderId: number | null;
  totalCents: number | null;
  /** How many products they take with them. */
  units: number;
  /** All but what a card reader or a typed card has charged. */
  handedCents: number;
  refundedCents: number;
  /** The cashier has pressed the button that ends the ticket. */
  isTendered: boolean;
  /** The cashier has the cash that the offline register asked for. */
  gaveCash: boolean;
  /** The register has said that the sale is made. */
  isConfirmed: boolean;
  /** The register has said that the receipt came out. */
  isReceiptReported: boolean;
  /** With the goods. */
  hasLeft: boolean;
  /** All that the register has answered with a failure. */
  readonly failures: string[];
}

/** The process is killed at that step (a request, a write, a word to a device), counted from the named moment. */
export interface Kill {
  readonly from: 'start' | 'tender' | 'reconnect';
  /** How many such moments pass first. */
  readonly skipping: number;
  readonly step: number;
}

/** One run of the app's process. */
export interface Life {
  /** The day's first life signs in, and its last one lets everything be sent. Neither is killed. */
  readonly task: 'set up' | 'sell' | 'close';
  readonly seed: string;
  readonly weatherSeed: string | null;
  readonly kind: BusinessKind;
  readonly dataFolder: string;
  readonly startsAt: number;
  readonly kill: Kill | null;
  readonly lastCustomer: Customer | null;
  readonly storedOnReader: readonly ReaderPaymentIntent[];
}

export interface Request {
  readonly url: string;
  readonly method: string;
  readonly headers: Record<string, string>;
  readonly body: string | null;
}

export interface Delivery {
  readonly afterMs: number;
  /** Null when the connection breaks instead. */
  readonly reply: { readonly status: number; readonly body: string } | null;
}

/** A sale that the device shows to a person as unfinished. */
export interface WaitingWork {
  readonly ticketKey: string | null;
  readonly orderId: number | null;
  readonly what: string;
}

/** What the app asks, and what the shop answers. */
export interface Calls {
  life(): Life;
  request(request: Request): Delivery;
  customer(customer: Customer): void;
  paper(base64: string): void;
  findIntent(clientSecret: string): ReaderPaymentIntent | null;
  cardCharged(intent: ReaderPaymentIntent): void;
  cardForwarded(id: string, isApproved: boolean): void;
  trace(line: string): void;
  /** Never answered: the shop kills the process that waits. */
  killMe(step: string): void;
  /** The cashier has not got to the kill, or to the day's end, in an hour. */
  stuck(): void;
  closed(waiting: readonly WaitingWork[]): void;
}

export type Shop = {
  [Name in keyof Calls]: (
    ...given: Parameters<Calls[Name]>
  ) => ReturnType<Calls[Name]> | Promise<ReturnType<Calls[Name]>>;
};

export interface Call {
  readonly name: keyof Calls;
  readonly given: unknown[];
  /** The app's clock. */
  readonly at: number;
}

/** Only these wait for the shop. The others travel with the next of them. */
export const ANSWERED: readonly (keyof Calls)[] = ['life', 'request', 'findIntent', 'killMe', 'closed', 'stuck'];
