/*
 * Checks how thrown values of many shapes become one flat record, how nested stages name a
 * failure, and how often a failure is reported. The last test drives the device clock by hand and
 * counts the requests that reach the scripted service.
 */
import { device } from '@brivel/device';
import { expect, test, vi } from 'vitest';
import { failure, scriptAppService } from '../testing';
import { formatBiometricDiagnosticDetail, getBiometricErrorDiagnostics, runBiometricStage } from './diagnostics';
import { reportMobileBiometricFailure } from './failure-report';

test.each<[string, unknown, object]>([
  ['a thrown text', ' No sensor. ', { message: 'No sensor.', code: null, errorName: null }],
  ['a blank error', new TypeError(' '), { message: 'Fallback.', errorName: 'TypeError' }],
  ['a status and a code', { status: 404, code: 'GONE' }, { code: 'GONE', httpStatus: 404 }],
  ['a huge body', { responseBody: 'x'.repeat(5000) }, { responseBody: 'x'.repeat(2000) }],
])('the diagnostics of %s', (_, thrown, expected) => {
  expect(getBiometricErrorDiagnostics(thrown, 'Fallback.')).toMatchObject(expected);
});

// The inner stage wraps the rejected object and the outer one passes that error on, so "outer"
// appears nowhere. The object has no name of its own, which leaves the wrapper's name in the line.
test('the detail line names the innermost stage, and status 0 counts', async () => {
  const inner = () => runBiometricStage('inner', () => Promise.reject({ status: 0, detail: 'offline' }), 'request={}');
  const error = await runBiometricStage('outer', inner).catch((thrown: unknown) => thrown);
  expect(formatBiometricDiagnosticDetail(getBiometricErrorDiagnostics(error))).toBe(
    'stage=inner; errorName=BiometricOperationError; httpStatus=0; detail=offline; request={}',
  );
  expect(formatBiometricDiagnosticDetail({})).toBeNull();
});

test('a user’s failure is reported once in five minutes, even when the report was refused', () => {
  const { requests } = scriptAppService({ 'POST printer/failure-report': failure(400) });
  const now = vi.spyOn(device.clock, 'now');
  // The count is read right after the call, so the report has to go out before anything is
  // awaited.
  function sentAt(time: number, userId: number): boolean {
    const before = requests.length;
    now.mockReturnValue(time);
    const error = { status: 403, responseBody: 'Bearer abc' };
    reportMobileBiometricFailure({
      phase: 'auth',
      reason: 'BIOMETRIC_AUTH_FAILED',
      message: 'Refused.',
      userId,
      error,
    });
    return requests.length > before;
  }

  // The calls share one record of past reports, so their order matters. User 8 has a key of their
  // own. The dropped attempt at 299,999 doesn't restart the window, so 300,000 is sent again.
  expect([sentAt(0, 7), sentAt(299_999, 7), sentAt(299_999, 8), sentAt(300_000, 7)]).toEqual([true, false, true, true]);
  expect(requests[0]?.body).toMatchObject({
    source: 'biometric-failure',
    context: { phase: 'auth', userId: 7, storeId: null, errorCode: 'HTTP_403', responseBody: 'Bearer [REDACTED]' },
  });
});
