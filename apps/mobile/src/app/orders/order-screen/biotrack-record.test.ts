import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { historicalBioTrackRecord } from './biotrack-record';

const recordOf = (order: object) => historicalBioTrackRecord(normalizeMobileSavedOrder(order));

test('"0" is no transaction, and a time that can’t be read stands as it is', () => {
  expect(recordOf({ transactionId: '0' })).toBeNull();
  expect(
    recordOf({ transactionId: 42, responsePayload: '{"transactionid":"0"}', biotrackLastAttemptAt: 'never' })?.rows,
  ).toMatchObject({ 'Transaction ID': '42', 'Last Attempt': 'never', 'Dispensed At': '-' });
});

test.each([
  ['{}', null],
  ['{"card":"4242"}', null],
  ['{"Action":1}', '{\n  "Action": 1\n}'],
  ['sent to BioTrack', 'sent to BioTrack'],
])('of the stored payload %s', (requestPayload, shown) => {
  expect(recordOf({ requestPayload })?.payloads['Request Payload']).toBe(shown);
});
