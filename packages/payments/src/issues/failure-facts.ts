import { asList, asRecord, isFiniteNumber, isRecord, type UnknownRecord } from '@brivel/core/values';
import { firstText } from './payment-issue';

const firstRecord = (...candidates: readonly unknown[]): UnknownRecord | null => candidates.find(isRecord) ?? null;
const partOf = (...candidates: readonly unknown[]): UnknownRecord => firstRecord(...candidates) ?? {};

/** "contactless_emv" is "Contactless Emv". */
function titleCase(text: string | null): string | null {
  const words = text?.split(/[_\s-]+/).filter(Boolean) ?? [];
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase()).join(' ') || null;
}

/** Finds each fact wherever, and in whichever spelling, the reader, the card form or the processor has put it. */
export function readFailureFacts(raw: unknown, givenIntent: unknown) {
  const root = asRecord(raw);
  const error = partOf(root.error, root);
  const api = partOf(error.apiError, error.api_error);
  const intent = partOf(error.payment_intent, error.paymentIntent, givenIntent);
  const last = partOf(intent.last_payment_error, intent.lastPaymentError);
  const charge = partOf(intent.latest_charge, intent.latestCharge, asList(asRecord(intent.charges).data)[0]);
  const foundOutcome = firstRecord(charge.outcome, error.outcome, last.outcome);
  const outcome = foundOutcome ?? {};
  const method = partOf(
    api.payment_method,
    error.payment_method,
    error.paymentMethod,
    last.payment_method,
    last.paymentMethod,
  );
  const details = partOf(charge.payment_method_details, charge.paymentMethodDetails);
  const card = partOf(
    ...[method, details].flatMap((part) => [part.card_present, part.cardPresent, part.cardPresentDetails]),
  );
  const underlying = firstRecord(error.underlyingError, error.underlying_error);
  const anywhere = (snake: string, camel: string) =>
    firstText(...[api, error, last, outcome].flatMap((part) => [part[snake], part[camel]]));

  return {
    sdkCode: firstText(error.code),
    errorType: firstText(api.type, error.type, last.type),
    message: firstText(api.message, error.message, last.message),
    detail: firstText(error.detail, api.detail, last.detail),
    declineCode: firstText(
      api.declineCode,
      api.decline_code,
      error.declineCode,
      error.decline_code,
      last.decline_code,
      last.declineCode,
    ),
    outcomeType: firstText(outcome.type),
    outcomeReason: firstText(outcome.reason),
    riskLevel: firstText(outcome.risk_level, outcome.riskLevel),
    paymentIntentId: firstText(intent.id, intent.stripeId, error.payment_intent, error.paymentIntent),

    /** These go into the issue as they are. */
    carried: {
      code: firstText(api.code, error.code, last.code),
      adviceCode: anywhere('advice_code', 'adviceCode'),
      networkAdviceCode: anywhere('network_advice_code', 'networkAdviceCode'),
      networkDeclineCode: firstText(
        api.network_decline_code,
        api.networkDeclineCode,
        error.network_decline_code,
        last.network_decline_code,
        last.networkDeclineCode,
        outcome.network_decline_code,
        outcome.networkDeclineCode,
      ),
      outcome: foundOutcome,
      stackTrace: firstText(error.stack, root.stack),
      nativeErrorCode: firstText(error.nativeErrorCode, error.native_error_code),
      underlyingError: underlying && { code: firstText(underlying.code), message: firstText(underlying.message) },
      paymentIntentStatus: firstText(intent.status),
      amountCents: [charge.amount, intent.amount].find(isFiniteNumber) ?? null,
      currency: firstText(charge.currency, intent.currency)?.toUpperCase() ?? null,
      cardBrand: titleCase(firstText(card.brand, card.network)),
      cardFunding: titleCase(firstText(card.funding)),
      cardLast4: firstText(card.last4),
      cardholderName: firstText(card.cardholder_name, card.cardholderName),
      readMethod: titleCase(firstText(card.read_method, card.readMethod)),
    },
  };
}

export type FailureFacts = ReturnType<typeof readFailureFacts>;
