/*
 * Tests `completeOwnContact`, which reads the profile, writes the contact details it lacks and
 * reads it again, stopping once the account is no longer the expected one. `steps` lists the first
 * three requests in order, and the tests compare `sent()` with parts of it.
 */
import { expect, test } from 'vitest';
import { inTurn, scriptedService } from '../../testing';
import { createWorkspaceDomain } from '.';

const contact = { emailId: ' a+b@cafe.test ', mobileNumber: '505 555' };
/**
 * The contact's outer spaces are trimmed before encoding; the inner one becomes `%20`.
 */
const steps = ['GET user/profile', 'PATCH user/email/a%2Bb%40cafe.test', 'PATCH user/mobile-number/505%20555'];

test('only the missing contact is written, and the profile is read again', async () => {
  const { client, sent } = scriptedService({
    'GET user/profile': inTurn(
      { id: 3, hasEmail: true, emailId: '', mobileNumber: ' ' },
      { id: 3, mobileNumber: '505' },
    ),
  });
  expect(await createWorkspaceDomain(client).completeOwnContact(contact)).toEqual({ id: 3, mobileNumber: '505' });
  // `hasEmail` is enough to skip the e-mail although `emailId` is empty, while a blank mobile
  // number counts as missing.
  expect(sent()).toEqual([steps[0], steps[2], steps[0]]);
});

// The account counts as changed once `changesAt` requests are out: with 2, the profile read and
// the first write are sent and the second write is not. The 9 is never reached, so there the id 4
// against 3 decides.
test.each([
  ['the profile is of another user', 9, 4, 1],
  ['the account changes during the read', 1, 3, 1],
  ['it changes during the first write', 2, 3, 2],
  ['it changes during the second', 3, 3, 3],
])('nothing more is sent when %s', async (_, changesAt, expectedUserId, count) => {
  const { client, requests, sent } = scriptedService({ 'GET user/profile': { id: 3 } });
  const call = createWorkspaceDomain(client).completeOwnContact(
    contact,
    () => requests.length < changesAt,
    expectedUserId,
  );
  await expect(call).rejects.toThrow('Your account changed. Please try again.');
  expect(sent()).toEqual(steps.slice(0, count));
});

test('an empty profile reply is not the expected user', async () => {
  const { client, sent } = scriptedService();
  const call = createWorkspaceDomain(client).completeOwnContact(contact, undefined, 3);
  await expect(call).rejects.toThrow('Your account changed. Please try again.');
  expect(sent()).toEqual([steps[0]]);
});
