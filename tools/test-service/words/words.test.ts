import { httpClient } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { expect, onTestFinished, test } from 'vitest';
import { startTestService, type Words } from '..';
import { signIn } from '../online-register';
import { createWording } from '.';

const ORDER = { id: 7, totalAmount: 9.5, tax: 0, orderDetailsModelList: [], orderPaymentModelList: [] };

test.each<[string, Words | null, string, number, unknown, number, string?]>([
  ['the usual words', null, 'GET order/admin/7', 200, { data: { id: 7 } }, 200, '{"data":{"id":7}}'],
  ['an id as text', ['order-id-text'], 'GET order/admin/7', 200, { data: { ...ORDER, id: 7 } }, 200, '"id":"7"'],
  ['no envelope', ['no-envelope'], 'GET order/admin/7', 200, { data: { id: 7 } }, 200, '{"id":7}'],
  ['nothing', ['null-204'], 'GET customer-display', 200, { data: null }, 204],
  ['a sentence', ['refused-text', 'refused-422'], 'POST order', 400, { message: 'No.' }, 422, 'No.'],
  [
    'a code',
    ['refused-in-data'],
    'POST order',
    400,
    { message: 'No.', code: 'X' },
    400,
    '"data":{"message":"No.","code":"X"}',
  ],
])('%s', (_, words, call, status, body, sentStatus, text) => {
  const said = createWording(words).say({ call, isRepeated: false, taxPercent: 8.25 }, status, body);
  expect(said).toEqual({ status: sentStatus, text: text && expect.stringContaining(text) });
});

test('a seed always has the same words, and a name that no form has is refused', () => {
  expect(createWording(7).names).toEqual(createWording(7).names);
  expect(createWording(7).names).not.toEqual(createWording(8).names);
  expect(() => createWording(['order-id-txet'])).toThrow('order-id-txet');
});

test('strict, it takes a key for one request that was carried out', async () => {
  resetCoreState();
  const service = await startTestService({ strict: true });
  onTestFinished(() => service.close());
  const { tillEvents } = await signIn(service, 'restaurant');
  const count = (amount: number) => httpClient.post('cash-drawer/1/open', { amount }, { idempotencyKey: 'morning' });

  await expect(count(-1)).rejects.toMatchObject({ status: 400 });
  const counted = await count(120);
  expect(await count(120)).toEqual(counted);
  await expect(count(100)).rejects.toMatchObject({ status: 422 });
  expect(tillEvents).toMatchObject([{ amount: 120 }]);
});
