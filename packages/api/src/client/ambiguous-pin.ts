import { asRecord, parseJson } from '@brivel/core/values';
import { hasHttpStatus } from './http-error';

const IDENTIFY_PIN_PATH = /(^|\/)workforce\/time-clock\/identify-pin(\?|$)/;
const AMBIGUOUS_CODES = new Set(['PIN_NOT_UNIQUE', 'PIN_AMBIGUOUS', 'AMBIGUOUS_PIN', 'AMBIGUOUS']);

/** The service refused a PIN because several people share it: ask who it is instead of showing an error. */
export function isAmbiguousWorkforcePinError(error: unknown): boolean {
  if (!hasHttpStatus(error, 400, 409, 422)) return false;
  if (error.method.toUpperCase() !== 'POST' || !IDENTIFY_PIN_PATH.test(error.path)) return false;

  const body = asRecord(error.responseJson ?? parseJson(error.responseBody));
  return [body, asRecord(body.error), asRecord(body.data)]
    .flatMap((source) => [source.code, source.errorCode])
    .some((code) => typeof code === 'string' && AMBIGUOUS_CODES.has(code.trim().toUpperCase()));
}
