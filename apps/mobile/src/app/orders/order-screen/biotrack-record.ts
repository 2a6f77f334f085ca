import { asRecord, isRecord, numberOr, parseJson, textOf, trimmedText } from '@brivel/core/values';
import type { SavedOrder } from '@brivel/records';
import { dateAndTimeText } from '../order-times';

const KEY = /^(api|action|sessionid|location|data|items|barcodeid|transactionid|success|error|skipped)$/i;
const WORD = /sale_dispense|transactionid|locationlicense|barcodeid|biotrack|"(items|data|success|error|skipped)"/i;

function parseBiotrackPayload(text: string): unknown {
  return text === '' || text === '{}' ? null : (parseJson(text) ?? text);
}

/** Other systems have stored their payloads in the same two fields. */
function isBioTrackPayload(text: string): boolean {
  const payload = parseBiotrackPayload(text);
  return isRecord(payload) ? Object.keys(payload).some((key) => KEY.test(key)) : WORD.test(text);
}

function shownPayload(stored: unknown): string | null {
  const text = textOf(stored);
  if (!isBioTrackPayload(text)) return null;
  const payload = parseBiotrackPayload(text);
  return typeof payload === 'string' ? payload : JSON.stringify(payload, null, 2);
}

function getTransactionId(order: SavedOrder): string | null {
  const response = asRecord(parseJson(textOf(order.responsePayload)));
  const stated = [response.transactionid, response.TransactionID, order.transactionId].map(textOf);
  return stated.find((id) => id !== '' && id !== '0') ?? null;
}

function formatBioTrackTime(value: unknown): string {
  return dateAndTimeText(typeof value === 'number' ? value : textOf(value)) || textOf(value) || '-';
}

/** What an order from before the regulator's connection holds of its report, or null. */
export function historicalBioTrackRecord(order: SavedOrder) {
  const { requestPayload, responsePayload, biotrackSaleContext, biotrackError } = order;
  const transactionId = getTransactionId(order);
  const attempts = numberOr(order.biotrackAttemptCount, 0);
  const traces = [
    transactionId,
    ...[requestPayload, responsePayload, biotrackSaleContext, biotrackError].map(trimmedText),
    order.biotrackDispensePending === true,
    order.biotrackDispensedAt,
    order.biotrackLastAttemptAt,
    attempts > 0,
  ];
  if (!traces.some(Boolean)) return null;
  return {
    rows: {
      'Transaction ID': transactionId ?? '-',
      Pending: order.biotrackDispensePending ? 'Yes' : 'No',
      Attempts: String(attempts),
      'Last Attempt': formatBioTrackTime(order.biotrackLastAttemptAt),
      'Dispensed At': formatBioTrackTime(order.biotrackDispensedAt),
    },
    error: trimmedText(biotrackError),
    payloads: { 'Request Payload': shownPayload(requestPayload), 'Response Payload': shownPayload(responsePayload) },
  };
}
