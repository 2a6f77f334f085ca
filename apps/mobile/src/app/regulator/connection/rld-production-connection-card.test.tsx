import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { RldProductionConnectionCard } from './rld-production-connection-card';

const CONNECTED = { rldEnvironment: 'PRODUCTION', rldOrganizationId: 5, rldLocationId: 6, maskedToken: '••' };
const statusOf = (storeId: number) => `GET cannabis-compliance/stores/${storeId}/transition-status`;
const admin = (storeId: number, path: string) => `GET cannabis-compliance/admin/stores/${storeId}/${path}`;
const READINESS = 'rld/production/readiness';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test("one store's late readiness does not unlock the next store's cutover", async () => {
  const service = scriptAppService();
  for (const storeId of [3, 4]) {
    service.script[statusOf(storeId)] = { ...CONNECTED, storeId, canSelfConfigure: true };
    service.script[admin(storeId, READINESS)] = { status: 'BLOCKED' };
    service.script[admin(storeId, 'rld/catalog-reconciliation')] = { snapshotId: storeId };
  }
  const { rerender } = render(<RldProductionConnectionCard storeId={3} />);
  const refresh = await screen.findByRole('button', { name: 'Refresh readiness' });
  const late = heldReply();
  service.script[admin(3, READINESS)] = late.reply;
  await userEvent.click(refresh);
  await act(settle);

  rerender(<RldProductionConnectionCard storeId={4} />);
  await act(settle);
  await act(() => late.release({ status: 'READY' }));
  expect(screen.getByText('Production readiness: BLOCKED')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Schedule DAV2I cutover' }).getAttribute('aria-disabled')).toBe('true');
});

test('someone who may not configure sees what is missing, and can only look an order up', async () => {
  const missingInventoryIds = Array.from({ length: 31 }, (_, index) => index + 1);
  scriptAppService({
    [statusOf(3)]: CONNECTED,
    [admin(3, READINESS)]: { status: 'BLOCKED', missingComplianceProfiles: 31 },
    [admin(3, 'inventory-compliance-readiness')]: { missingInventoryIds },
  });
  render(<RldProductionConnectionCard storeId={3} />);
  await screen.findByText(/^Showing 30 of 31 records/);
  expect(screen.getAllByText(/^Inventory ID \d+ · No product type$/)).toHaveLength(30);
  expect(screen.getByText('Account admin required')).toBeTruthy();
  expect(screen.getAllByRole('button').map((button) => button.textContent)).toEqual(['Look up RLD order']);
});
