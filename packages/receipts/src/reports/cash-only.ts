// Cannabis stores report cash only. These rules tell, from a payment method's or a note's words, what to leave out.
import { textOf } from '@brivel/core/values';

type Text = string | null | undefined;

const CASH_WORD = /^cash(?:\s+(?:payment|sale|refund|tip)s?)?$/i;
/** Counts as cash: the customer gets change from the drawer. */
const DEBIT_READER = /^debit[ _-]reader$/i;
const CARD_WORD =
  /\b(?:cards?|visa|master ?card|amex|american express|diners|jcb|union ?pay|stripe|fingerprints?|(?:apple|google) ?pay)\b/i;
/** Everyday words too, so they count only when they are the whole text. */
const CARD_NAME = /^(?:credit|debit|discover)(?:\s+(?:payment|sale|refund|tip)s?)?$/i;
const OTHER_NON_CASH_WORD =
  /\b(?:aeropay|ach|bank ?transfer|digital payments?|mobile wallet|payment reader|contactless)\b/i;

const normalised = (text: Text) => textOf(text).replace(/[_-]/g, ' ').trim();

/** The cash-like parts of a text that may name several methods; empty when there are none. */
export function cashOnlyPaymentMethods(methods: Text): string {
  return textOf(methods)
    .split(/[,/;|+]/)
    .map((part) => part.trim())
    .filter((part) => DEBIT_READER.test(part) || CASH_WORD.test(normalised(part)))
    .join(', ');
}

export function isCardReportingText(text: Text): boolean {
  return CARD_WORD.test(normalised(text)) || CARD_NAME.test(normalised(text));
}

export function isNonCashReportingText(text: Text): boolean {
  return isCardReportingText(text) || OTHER_NON_CASH_WORD.test(normalised(text));
}

/** No caller in the app. */
export function reportPaymentMethods(methods: Text, cashOnly: boolean): string {
  return (cashOnly ? cashOnlyPaymentMethods(methods) : methods) || 'Payment';
}
