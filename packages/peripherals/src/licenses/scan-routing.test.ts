/*
 * Drives the routing of a licence scan with faked searches, gate and screens, and checks both the
 * result and the side effects. The attach, navigate and hand-off fakes append to one steps array,
 * so its joined text shows what was done and in which order. Further cases cover the input that
 * each search needs and the failures, which must leave that array empty.
 */
import type { LicenseData } from '@brivel/records';
import { expect, test, vi } from 'vitest';
import { routeLicenseScan, type LicenseScanContext } from './scan-routing';

const PERSON = { licenseNumber: 'T1', firstName: 'ANA', lastName: 'RUIZ', dateOfBirth: '1990-01-15' };
/**
 * The last three fields are not among those handed to the form, so the hand-off is expected to
 * equal PERSON alone.
 */
const SCAN: LicenseData = { ...PERSON, organDonor: true, veteran: false, raw: { DAQ: 'T1' } };
const [ANA, EXPIRED] = [{ id: 1 }, { id: 2 }];

/**
 * With byIdentity left out, that search resolves to undefined, which the routing must take as no
 * guests found.
 */
function counter(byLicense: unknown[], byIdentity?: unknown[]) {
  const steps: string[] = [];
  const context = {
    storeId: 3,
    isCannabis: true,
    searchByLicense: vi.fn(async () => byLicense),
    searchByIdentity: vi.fn(async () => byIdentity),
    gate: ({ id }) => (id === EXPIRED.id ? { proceed: false, reason: 'Expired.' } : { proceed: true }),
    attachGuestForPos: ({ id }) => void steps.push(`attach ${id}`),
    navigate: vi.fn(({ kind }) => void steps.push(kind)),
    writeScanBridge: vi.fn(({ isUpdate, reviewReason }) => void steps.push(isUpdate ? `${reviewReason}` : 'new')),
  } satisfies LicenseScanContext;
  return { context, steps };
}

// In the first row the text id '7' and the null are filtered out, so ANA is a single match and not
// one of several.
test.each([
  [[ANA, { id: '7' }, null], [], 'matched-attached', /^attach 1,pos$/],
  [[EXPIRED], [ANA], 'matched-needs-edit', /^Expired\.,edit$/],
  [[ANA, EXPIRED], [], 'multi-match', /^Multiple records matched this license\..*,disambiguate$/],
  [[], [ANA], 'identity-needs-verification', /^Name and date of birth match.*,verify-identity$/],
  [[], [ANA, EXPIRED], 'multi-match', /^Multiple records matched this identity\..*,disambiguate$/],
  [[], undefined, 'no-match', /^new,add$/],
])('%j by licence and %j by identity end as %s', async (byLicense, byIdentity, kind, taken) => {
  const { context, steps } = counter(byLicense, byIdentity);
  expect(await routeLicenseScan(SCAN, context)).toMatchObject({ kind });
  expect(steps.join()).toMatch(taken);
});

test('a search is made only with all that it needs, and the form gets no more than it shows', async () => {
  const { context } = counter([]);
  // Without a number the licence search is skipped, and the identity search gets the birthday as
  // noon UTC.
  await routeLicenseScan({ ...SCAN, licenseNumber: '' }, context);
  // 30 February is no real day, so this scan adds a licence search but no identity search.
  await routeLicenseScan({ ...SCAN, dateOfBirth: '1990-02-30' }, context);
  expect(context.searchByLicense.mock.calls).toEqual([['T1', 3]]);
  expect(context.searchByIdentity.mock.calls).toEqual([['ANA', 'RUIZ', Date.UTC(1990, 0, 15, 12), 3]]);
  await routeLicenseScan(SCAN, context);
  expect(context.writeScanBridge).toHaveBeenLastCalledWith({ isScanned: true, returnToPos: true, scannedData: PERSON });
});

test('a failed search never offers to create the guest again', async () => {
  const { context, steps } = counter([]);
  const failWith = (error: unknown) =>
    routeLicenseScan(SCAN, { ...context, searchByLicense: () => Promise.reject(error) });
  const named = (name: string) => Object.assign(new Error('No answer.'), { name });
  expect(await failWith(named('TimeoutError'))).toEqual({ kind: 'error', message: 'No answer.', timedOut: true });
  expect(await failWith('odd')).toEqual({ kind: 'error', message: 'Scan lookup failed.', timedOut: false });
  await expect(failWith(named('AbortError'))).rejects.toThrow('No answer.');
  // None of the three failures attached a guest, wrote a hand-off or opened a screen.
  expect(steps).toEqual([]);
});
