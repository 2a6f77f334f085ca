/*
 * Types the bodies of the Square payment requests and turns the untyped replies into plain objects
 * with known fields. Each reader takes a raw reply through asRecord or recordsIn and converts its
 * members one by one, so a member that isn't named is dropped, except in the SDK session. The
 * readers keep no state and don't reject a reply: a missing id arrives as empty text, so test it
 * before building the next request on it.
 */
import { asRecord, numberOr, positiveIdOf, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';

export interface SquareStatus {
  readonly ready: boolean;
  readonly takesMobileInPerson: boolean;
  readonly environment: string;
  /** Why the store isn't ready. */
  readonly message: string | null;
}

/**
 * The two flags differ in strictness: any truthy `ready` counts, so 1 gives true, while
 * mobileInPerson has to be exactly true, so 1 gives false. An empty message becomes null.
 */
export function readSquareStatus(reply: unknown): SquareStatus {
  const { ready, capabilities, environment, message } = asRecord(reply);
  return {
    ready: Boolean(ready),
    takesMobileInPerson: asRecord(capabilities).mobileInPerson === true,
    environment: textOf(environment),
    message: textOf(message) || null,
  };
}

/**
 * The tip travels apart from the amount: an order of 20.00 with a tip of 3.00 has amountCents 2000
 * and tipCents 300.
 */
export interface SquarePaymentAttemptRequest {
  readonly orderId: number;
  readonly splitCheckId?: number;
  readonly stationId: number;
  readonly channel: 'MOBILE_IN_PERSON' | 'TERMINAL';
  /** Without the tip. */
  readonly amountCents: number;
  readonly tipCents: number;
  readonly currency: string;
  /**
   * Has to be given even when there is no quote, as null, whereas splitCheckId may be left out.
   */
  readonly feeQuoteId: string | number | null;
}

/**
 * Verification and terminal checkout requests both need a paymentAttemptId, so the attempt is
 * created before either.
 */
export interface SquarePaymentAttempt {
  readonly paymentAttemptId: string;
  readonly referenceId: string;
  readonly applicationFeeCents: number;
}

/**
 * A fee that can't be read becomes 0, which the caller can't tell from a stated fee of zero.
 */
export function readSquarePaymentAttempt(reply: unknown): SquarePaymentAttempt {
  const { paymentAttemptId, referenceId, applicationFeeCents } = asRecord(reply);
  return {
    paymentAttemptId: textOf(paymentAttemptId),
    referenceId: textOf(referenceId),
    applicationFeeCents: numberOr(applicationFeeCents, 0),
  };
}

export interface SquareSdkSessionRequest {
  readonly stationId: number;
  readonly deviceId: string;
}

/** Its other members authorise the device, and go to the reader unread. */
export interface SquareMobileSdkSession extends Readonly<UnknownRecord> {
  readonly environment: string;
  readonly locationId: string;
}

export function readSquareSdkSession(reply: unknown): SquareMobileSdkSession {
  const session = asRecord(reply);
  // The spread comes first so that the two converted fields replace the raw ones; the other way
  // round, the raw values would win.
  return { ...session, environment: textOf(session.environment), locationId: textOf(session.locationId) };
}

export interface SquareVerificationRequest {
  readonly paymentAttemptId: string;
  readonly squarePaymentId?: string | null;
  readonly offlinePaymentLocalId?: string | null;
}

export interface SquareVerification {
  readonly status: string;
  readonly message: string | null;
}

/**
 * The status isn't compared with a list of known values, so callers need a branch for one they
 * don't recognise.
 */
export function readSquareVerification(reply: unknown): SquareVerification {
  const { status, message } = asRecord(reply);
  return { status: textOf(status), message: textOf(message) || null };
}

export interface SquareDeviceCodeRequest {
  readonly stationId: number;
  readonly displayName: string;
  /**
   * Part of the body and supplied by the caller, separate from the API client's option of the same
   * name.
   */
  readonly idempotencyKey: string;
}

/** The code that pairs a Square Terminal with a station. What the service left out is empty. */
export interface SquareDeviceCode {
  readonly deviceCodeId: string;
  readonly code: string;
  readonly pairBy: string;
  readonly status: string;
  /** The terminal on which the code was entered. */
  readonly deviceId: string;
}

/**
 * Reads the reply to the creation and to later lookups. Until a terminal has taken the code there
 * is no device to name, so check deviceId for emptiness before using it in a checkout.
 */
export function readSquareDeviceCode(reply: unknown): SquareDeviceCode {
  const { deviceCodeId, code, pairBy, status, deviceId } = asRecord(reply);
  return {
    deviceCodeId: textOf(deviceCodeId),
    code: textOf(code),
    pairBy: textOf(pairBy),
    status: textOf(status),
    deviceId: textOf(deviceId),
  };
}

export interface SquareTerminalDevice {
  readonly deviceId: string;
  readonly displayName: string;
  readonly status: string;
  readonly stationId: number | null;
}

/**
 * A null stationId means that the terminal has no station.
 */
export function readSquareTerminalDevices(reply: unknown): SquareTerminalDevice[] {
  return recordsIn(reply).map(({ deviceId, displayName, status, stationId }) => ({
    deviceId: textOf(deviceId),
    displayName: textOf(displayName),
    status: textOf(status),
    stationId: positiveIdOf(stationId),
  }));
}

export interface SquareTerminalCheckoutRequest {
  readonly paymentAttemptId: string;
  readonly deviceId: string;
}

export interface SquareTerminalCheckout {
  readonly checkoutId: string;
  readonly status: string;
  readonly message: string | null;
}

export function readSquareTerminalCheckout(reply: unknown): SquareTerminalCheckout {
  const { checkoutId, status, message } = asRecord(reply);
  return { checkoutId: textOf(checkoutId), status: textOf(status), message: textOf(message) || null };
}
