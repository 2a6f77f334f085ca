import { expect, test } from 'vitest';
import { failure, scriptedService, type Script } from '../../testing';
import { createLoyaltyDomain } from './loyalty';

const ENROL = 'PUT loyalty/customers/12/enrollment';
const EARN = 'POST loyalty/points/earn';
const RECONCILE = 'POST loyalty/orders/9/reconcile';
const sale = { source: 'pos', customerId: 12, storeId: 3, pointsEarned: 40, orderId: '9' };

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { service, loyalty: createLoyaltyDomain(service.client) };
}

test.each([
  [{}, [ENROL, EARN]],
  [{ storeId: null }, [EARN]],
  [{ customerId: '12' }, [EARN]],
  [{ pointsEarned: 0 }, [EARN]],
  [{ source: 'ONLINE' }, [EARN]],
])('only points earned at a register enrol the customer first: %j', async (change, expected) => {
  const { service, loyalty } = setUp({ [EARN]: { id: 1 } });
  expect(await loyalty.awardPosOrderPoints({ ...sale, ...change })).toEqual({ method: 'DIRECT', entry: { id: 1 } });
  expect(service.sent()).toEqual(expected);
});

test('after a refused enrolment nothing is earned and the order is reconciled instead', async () => {
  const { service, loyalty } = setUp({ [ENROL]: failure(403), [RECONCILE]: { points: 40 } });
  expect(await loyalty.awardPosOrderPoints(sale)).toEqual({ method: 'RECONCILED', reconciliation: { points: 40 } });
  expect(service.sent()).toEqual([ENROL, RECONCILE]);
});

test.each([
  ['the reconciliation fails too', 9, [ENROL, EARN, RECONCILE]],
  ['there is no order', 0, [ENROL, EARN]],
])("the earn's own error is reported when %s", async (_, orderId, expected) => {
  const { service, loyalty } = setUp({ [EARN]: failure(409, 'Program is off.'), [RECONCILE]: failure(404) });
  await expect(loyalty.awardPosOrderPoints({ ...sale, orderId })).rejects.toThrow('Program is off.');
  expect(service.sent()).toEqual(expected);
});
