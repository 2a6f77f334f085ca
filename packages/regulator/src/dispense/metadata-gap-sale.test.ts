import { scriptAppService, type Script } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { authorizeMobileMetadataGapSale, findCannabisGapCartLine, type MetadataGapSaleAuthorization } from '.';
import { cartLine } from '../testing/cart-line';

const PREVIEW = 'POST cannabis-compliance/orders/40/metadata-gap-sale/preview';
const AUTHORIZE = 'POST cannabis-compliance/orders/40/metadata-gap-sale/authorize';
const OVERRIDE = 'POST manager-override';
const APPROVE = 'POST manager-override/8/approve';

const SPLIT = {
  storeId: 3,
  authorizationFingerprint: 'f1',
  reportedRldGrams: 70.5,
  validLines: [{ calculatedLineGrams: 3.5, excludedDollarAmount: 99 }],
  affectedLines: [
    { calculatedLineGrams: 60, excludedDollarAmount: '10.5' },
    { calculatedLineGrams: 7, excludedDollarAmount: 2 },
  ],
};

beforeEach(async () => {
  resetCoreState();
  await signInForTest({ businessType: 'cannabis' });
  setActiveCashierSession({ cashierId: 5 });
});

function authorize(changes: Partial<MetadataGapSaleAuthorization> = {}, script: Script = {}) {
  const service = scriptAppService({
    [PREVIEW]: SPLIT,
    [OVERRIDE]: { id: 8 },
    [APPROVE]: { id: 9, approvalToken: 't' },
    [AUTHORIZE]: { orderId: 40, captureMode: 'HYBRID' },
    ...script,
  });
  const request = {
    orderId: 40,
    expectedReportedGrams: 70,
    reason: ' Wrong THC! ',
    managerId: ' 2 ',
    managerPin: ' 1234',
  };
  return { ...service, reply: authorizeMobileMetadataGapSale({ ...request, ...changes }) };
}

test('the manager approves the affected lines’ amount, and the authorisation names approval and split', async () => {
  const { reply, requests } = authorize();
  expect(await reply).toMatchObject({ captureMode: 'HYBRID' });
  expect(requests.slice(1).map(({ body }) => body)).toEqual([
    {
      cashierId: 5,
      storeId: 3,
      amount: 12.5,
      reason: 'Wrong THC!',
      requestKey: requests[1]?.headers['x-idempotency-key'],
      discountFingerprint: 'f1',
      transactionType: 'RLD_METADATA_GAP_SALE',
      entityType: 'ORDER',
      entityId: 40,
    },
    { managerId: 2, pin: ' 1234' },
    { reason: 'Wrong THC!', managerOverrideId: 9, managerApprovalToken: 't', authorizationFingerprint: 'f1' },
  ]);
});

test.each<[Partial<MetadataGapSaleAuthorization>, Script, string]>([
  [{ reason: '  123456789  ' }, {}, 'Gap-sale reason must be at least 10 characters.'],
  [{ reason: 'x'.repeat(1001) }, {}, 'Gap-sale reason cannot exceed'],
  [{ managerId: '1.5' }, {}, 'Enter the approving manager'],
  [{ managerPin: '  ' }, {}, 'Enter the approving manager'],
  [{ expectedReportedGrams: 69.9 }, {}, 'does not match this order'],
  [{}, { [PREVIEW]: { ...SPLIT, validLines: [{ calculatedLineGrams: 70.5 }], affectedLines: [] } }, 'does not match'],
])('no override is asked for: %#', async (changes, script, message) => {
  const { reply, sent } = authorize(changes, script);
  await expect(reply).rejects.toThrow(message);
  expect(sent()).not.toContain(OVERRIDE);
});

test.each([OVERRIDE, APPROVE, AUTHORIZE])('an empty reply to %s authorises nothing', async (call) => {
  const { reply, sent } = authorize({}, { [call]: undefined });
  await expect(reply).rejects.toThrow('The gap sale could not be authorized.');
  expect(sent().at(-1)).toBe(call);
});

test('an approval isn’t used for the next cashier', async () => {
  const approve = () => (setActiveCashierSession({ cashierId: 6 }), { id: 9, approvalToken: 't' });
  const { reply, sent } = authorize({}, { [APPROVE]: approve });
  await expect(reply).rejects.toThrow('changed');
  expect(sent()).not.toContain(AUTHORIZE);
});

test('the affected line is found by its saved line, else only when it is the product’s one line', () => {
  const [first, saved] = [cartLine({ lineId: 'a' }), cartLine({ lineId: 'b', originalOrderDetailId: 90 })];
  const custom = cartLine({ lineType: 'custom', originalOrderDetailId: 91 });
  expect(findCannabisGapCartLine([first, saved], 90, 7)).toBe(saved);
  expect(findCannabisGapCartLine([custom, first], 91, 7)).toBe(first);
  expect(() => findCannabisGapCartLine([first, saved], 91, 7)).toThrow('Multiple cart lines');
  expect(() => findCannabisGapCartLine([custom], 91, 7)).toThrow('The affected cart line changed.');
});
