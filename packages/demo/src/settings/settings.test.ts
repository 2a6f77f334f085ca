/*
 * Sends requests to a freshly seeded demo business and checks the answers against the seed and
 * against earlier writes. Each test makes its own business, so changes carry over between the
 * requests of one test but not between tests. The expected ids, row counts and positions come from
 * the seeded rows, and reordering or adding seed rows changes them. Most steps depend on the ones
 * before, so their order has to stay.
 */
import { expect, test } from 'vitest';
import { demoBusiness } from '../testing/demo-business';

test('taxes and configuration are the same rows; an unknown parameter reads as "0" and is not added', () => {
  const { ask, list } = demoBusiness('cannabis');
  const exciseTax = 'GET configuration/getByParameter/Excise%20Tax/1';
  // Id 2 is the row's place in the seed, and '12' is the rate for a cannabis business; a
  // restaurant starts with '0'.
  expect(ask(exciseTax)).toEqual({ id: 2, parameter: 'Excise Tax', value: '12', storeId: 1 });
  ask('PUT configuration', { parameter: 'Tax', value: '7.5' });
  // The tax of 7.5 was written through the configuration path and is read back here. The number 10
  // comes back as text, and `other` does not appear in the answer.
  expect(ask('PUT tax/store/1', { exciseTax: 10, other: 1 })).toEqual({ tax: '7.5', exciseTax: '10' });
  expect(ask(exciseTax)).toMatchObject({ value: '10' });

  expect(ask('GET configuration/getByParameter/new')).toEqual({ parameter: 'new', value: '0', storeId: 1 });
  // Still the 16 seeded rows, which shows that reading the unknown parameter stored nothing.
  expect(list('GET configuration')).toHaveLength(16);
  ask('POST configuration', { parameter: 'new', value: '1' });
  expect(ask('GET configuration/getByParameter/new')).toMatchObject({ value: '1' });
});

test('cannabis settings and prep items are saved by name', () => {
  const { ask, list } = demoBusiness('cannabis');
  const items = [
    { name: 'taxIncluded', value: 'true' },
    { name: 'new', value: 'x' },
  ];
  expect(ask('PUT cannabis-settings', items)).toEqual(items);
  const rows = list('GET cannabis-settings/getAll/1');
  // Seven rows are seeded and 'new' makes eight. Index 4 is 'taxIncluded', changed where it stood
  // rather than added again.
  expect([rows.length, rows[4]?.value]).toEqual([8, 'true']);

  // 'Salsa Verde' is the second seeded item, so the match by name keeps id 2.
  expect(ask('POST food-prep-labels/items', { itemName: 'Salsa Verde', shelfLifeDays: 2 })).toMatchObject({ id: 2 });
  ask('POST food-prep-labels/items', { itemName: 'Rice', shelfLifeDays: 1 });
  // The changed item keeps its place and 'Rice' goes last: 7, 2 in place of 7, 3, then 1.
  expect(list('GET food-prep-labels/items').map((item) => item.shelfLifeDays)).toEqual([7, 2, 3, 1]);
});

test('a printer follows its status reports, and is saved by its exact id', () => {
  const { ask, ids, state } = demoBusiness('restaurant');
  // The body has neither `reachable` nor `connected`, so the status decides, and anything but
  // 'ACTIVE' means not connected.
  expect(ask('PATCH printer/3/status', { status: 'DISCONNECTED' })).toMatchObject({ connected: false });
  expect(ask('POST printer/3/availability', { reachable: true })).toMatchObject({ connected: true });
  // `isDefault` was not sent; it survives because the body is merged into the stored printer.
  expect(ask('PUT printer', { id: 1, port: 1 })).toMatchObject({ port: 1, isDefault: true });
  expect(ask('DELETE printer/2')).toBeNull();
  expect(ask('GET printer/2')).toBeNull();

  // Has to be read before the next request, which advances the counter.
  const newId = state.nextId + 1;
  // The text '1' does not strictly equal the number 1, so a new printer is added, and its id from
  // the counter replaces the one sent.
  ask('PUT printer', { id: '1' });
  expect(ids('GET printer/station/1')).toEqual([1, 3, newId]);
});

test('a guest is found in every way from creation to deletion', () => {
  const { ask, ids, record } = demoBusiness('restaurant');
  const guest = { firstName: 'Ana', lastName: 'Luz', mobileNumber: '+15550', licenceNumber: 'NM 1' };
  // The id and points sent along are not kept: the guest is later found with 0 points, and the
  // count returns to 4 once this guest is deleted.
  const id = Number(record('POST user/customer', { ...guest, id: 101, loyaltyPoints: 900 }).id);
  // The decoded search is 'ANA l', which matches across the first and last name and ignores case.
  expect(ids('GET user/customer/20/0?search=ANA%20l')).toEqual([id]);
  // Page size 2 and page index 1, counted from 0, give the third and fourth guests.
  expect(ids('GET user/customer/2/1')).toEqual([103, 104]);
  expect(ids('GET user/customer/search/identity/list?firstName=ana&lastName=LUZ')).toEqual([id]);
  expect(ask('GET user/customer/search/license/NM%201')).toMatchObject({ id, loyaltyPoints: 0 });

  // The id is sent as text here and still finds the guest.
  ask('PUT user/update', { id: String(id), lastName: 'Sol' });
  expect(ask('GET user/mobileNumber/%2B15550')).toMatchObject({ id, lastName: 'Sol' });
  ask(`DELETE user/customer/${id}`);
  expect([ask(`GET user/${id}`), ask('GET user/customer/count')]).toEqual([null, 4]);
});

test('check-ins show the guest as edited, change tables, and all end at check-out', () => {
  const { ask, ids } = demoBusiness('restaurant');
  // The seed has already checked in the first guest, so 101 now has two check-ins.
  ask('POST user/check-in', { userId: 101 });
  ask('PUT user/customer/102', { firstName: 'Marc' });
  expect(ask('PATCH user/check-in/2/Bar%201')).toMatchObject({
    tableNumber: 'Bar 1',
    userModel: { firstName: 'Marc' },
  });
  // An empty table segment clears the table to null.
  expect(ask('PATCH user/check-in/2/')).toMatchObject({ tableNumber: null });
  // The last segment is the guest's id, not a check-in's. Both check-ins of 101 end, which leaves
  // only number 2.
  ask('PATCH user/check-in/out/101');
  expect(ids('GET user/check-in')).toEqual([2]);
  ask('DELETE user/check-in/2');
  expect(ask('GET user/check-in/count')).toBe(0);
});
