import { mobileBuildConfig } from '@brivel/core';
import { asList, asRecord, parseJson, textOf } from '@brivel/core/values';

export interface CheckoutErrorText {
  readonly message: string;
  /** How long the message needs on screen: 5 or 15 seconds. */
  readonly kind: 'short' | 'long15';
}

// A build need not name a support address.
export const DEFAULT_CHECKOUT_ERROR_MESSAGE = `An error occurred. Please contact ${mobileBuildConfig.supportContactEmail || 'support'} to resolve this issue.`;

const WRONG_LOCATION = /Barcode \d+ is not currently located in location \d+/i;

/** The regulator's refusals arrive as a JSON list somewhere inside the failure's text. */
function regulatorRefusal(error: unknown): string | null {
  const { message } = asRecord(error);
  const text = typeof message === 'string' ? message : textOf(error);
  const start = text.search(/[[{]/);
  const end = Math.max(text.lastIndexOf(']'), text.lastIndexOf('}'));
  if (start < 0 || end < start) return null;
  const refusal = asRecord(asList(parseJson(text.slice(start, end + 1)))[0]).Error;
  return typeof refusal === 'string' ? refusal : null;
}

export function parseCheckoutError(error: unknown, fallbackMessage?: string | null): CheckoutErrorText {
  const refusal = regulatorRefusal(error);
  if (refusal === null) return { message: fallbackMessage ?? DEFAULT_CHECKOUT_ERROR_MESSAGE, kind: 'short' };
  if (!WRONG_LOCATION.test(refusal)) return { message: refusal, kind: 'short' };
  return {
    message: `${refusal} Please check the Biotrack system directly to verify the item's location.`,
    kind: 'long15',
  };
}
