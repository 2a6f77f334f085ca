/*
 * Checks the guest calls against a scripted service, looking at the exact paths and bodies sent
 * rather than at replies.
 */
import { expect, test } from 'vitest';
import { scriptedService } from '../../testing';
import { createGuestsDomain } from './guests';

test('a page is always ordered by first name; store 0 is a store, an empty status is no filter', async () => {
  const service = scriptedService();
  const guests = createGuestsDomain(service.client);
  await guests.fetchGuestsByPage({ pageSize: 20, pageIndex: 0, storeId: 0, profileStatus: '' });
  // The search text has an ampersand and a space, which would split or break the query if left
  // unescaped.
  await guests.fetchGuestsByPage({ pageSize: 20, pageIndex: 1, search: 'a&b c', profileStatus: 'ready' });
  expect(service.sent()).toEqual([
    'GET user/customer/20/0?search=&orderBy=firstName&order=asc&storeId=0',
    'GET user/customer/20/1?search=a%26b%20c&orderBy=firstName&order=asc&profileStatus=ready',
  ]);
});

test('every way to save a guest tidies the names', async () => {
  const service = scriptedService();
  const guests = createGuestsDomain(service.client);
  // Covers a hyphen, an apostrophe, surrounding spaces and wrong capitals. The email keeps its
  // capitals, as only names are tidied.
  const typed = { id: 4, firstName: ' jean-luc ', lastName: "O'NEIL", emailId: 'JL@example.com' };
  await guests.createGuest(typed);
  await guests.updateGuest(4, typed);
  await guests.createGuestWebCompat(typed);
  await guests.updateGuestWebCompat(typed);
  expect(service.requests.map(({ body }) => body)).toEqual(
    Array(4).fill({ ...typed, firstName: 'Jean-Luc', lastName: "O'Neil" }),
  );
});
