import { failure, scriptAppService } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { expect, test } from 'vitest';
import { createTipOwnerFlow, tipOwnerChangeOf } from './tip-owner-flow';

test('a typed id wins over a row, and lists that can’t be read stop nothing', async () => {
  await signInForTest();
  const service = scriptAppService({
    'GET user/cashier?storeId=1': failure(403),
    'GET order/9/tip-owner/audit': failure(403),
    'GET user/employee?storeId=1': [{ id: 7 }, { id: 7, name: 'Twin' }, { id: 0 }, { employeeId: 8, firstName: 'ana' }],
  });
  const nothing = () => undefined;
  const host = { visible: true, orderId: 9, tipAmount: 2, busy: false };
  const flow = createTipOwnerFlow(() => ({ ...host, onClose: nothing, onSaved: nothing, setMessage: nothing }));
  await flow.load(9, 1);
  expect(flow.getState().candidates.map(({ name }) => name)).toEqual(['ana', 'Cashier #7']);

  flow.select(8);
  const chosen = ['12', '-3', 'x', ' '].map((typed) => {
    flow.typeId(typed);
    return tipOwnerChangeOf(flow.getState())?.newCashierId;
  });
  expect(chosen).toEqual([12, undefined, undefined, 8]);

  flow.typeReason('  ');
  await Promise.all([flow.save(), flow.save()]);
  const changes = service.requests.filter(({ method }) => method === 'PUT');
  expect(changes.map(({ body }) => body)).toEqual([{ newCashierId: 8, newCashierName: 'ana', reason: null }]);
});
