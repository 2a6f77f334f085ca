/*
 * Tests the correction flow directly against a scripted service, and the void sheet and the
 * compliance summary through what they render. The flow tests look at the requests sent as well as
 * the state, since much of what matters is what must not be sent. Signing in comes before each
 * test.
 */
import { failure, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { RldComplianceSummary, RldSaleVoidModal, type RldSaleVoidModalProps } from '.';
import { createPriceCorrectionFlow, isPending } from './price-correction-flow';

const CORRECTION = 'cannabis-compliance/orders/9/price-correction';

/**
 * Opens the flow, which sends the first status request, and types a reason of 15 characters once
 * trimmed. That is enough for a preview, so a test has only the amounts to add.
 */
async function correction(script: Script = {}) {
  const service = scriptAppService(script);
  const onChanged = vi.fn<() => void>();
  const flow = createPriceCorrectionFlow(() => ({ orderId: 9, onChanged }));
  await flow.toggle();
  flow.type({ reason: ' Rang up wrongly ' });
  return { flow, service, onChanged };
}

beforeEach(async () => {
  await signInForTest();
});

// The first four fail the pattern. 0.00 matches it and is refused because the total must be above
// zero.
test.each(['12.345', '12.', '.5', '1,000', '0.00'])('a total of "%s" never reaches the service', async (totalText) => {
  const { flow, service } = await correction();
  flow.type({ totalText });
  await flow.preview();
  expect(flow.getState().error).toContain('Enter a positive total');
  // The one request is the status read on opening, so the total was refused before any preview
  // call.
  expect(service.sent()).toEqual([`GET ${CORRECTION}`]);
});

test('a correction that breaks off after the void is shown as pending, and resumed', async () => {
  const previewed = { totalIncludingTax: 12.5, actualCashCollected: 0, reason: 'Rang up wrongly', previewToken: 't' };
  // The status is read twice. The first answer serves the opening, and the second is what the flow
  // finds when it asks again after the failed confirm.
  const { flow, service, onChanged } = await correction({
    [`GET ${CORRECTION}`]: inTurn(undefined, { status: 'VOIDED', totalIncludingTax: 12.5 }),
    [`POST ${CORRECTION}/preview`]: { ...previewed, originalTotal: 20 },
    [`POST ${CORRECTION}`]: failure(409, 'The state did not answer.'),
    [`POST ${CORRECTION}/resume`]: { status: 'COMPLETE' },
  });
  flow.type({ totalText: '12.5', cashText: '0' });
  await flow.preview();
  // The second confirm finds the flow busy and returns, so the list below holds a single confirm
  // body.
  await Promise.all([flow.confirm(), flow.confirm()]);
  // The preview sends the reason as typed, with its outer spaces. The confirm sends the reason
  // that the preview returned and leaves out originalTotal.
  expect(service.requests.flatMap(({ body }) => body ?? [])).toEqual([
    { totalIncludingTax: 12.5, actualCashCollected: 0, reason: ' Rang up wrongly ' },
    previewed,
  ]);
  expect(flow.getState()).toMatchObject({ preview: null, error: 'The state did not answer.' });
  // VOIDED is not COMPLETE, hence pending. The failure skipped onChanged, so the order is not
  // reloaded until the resume succeeds.
  expect([isPending(flow.getState()), onChanged.mock.calls.length]).toEqual([true, 0]);

  await flow.resume();
  expect([isPending(flow.getState()), onChanged.mock.calls.length]).toEqual([false, 1]);
});

test('a void needs 50 characters, and keeps them when it fails', async () => {
  const onSubmit = vi.fn<RldSaleVoidModalProps['onSubmit']>().mockRejectedValue(new Error('The state refused.'));
  render(<RldSaleVoidModal visible busy={false} onClose={() => undefined} onSubmit={onSubmit} />);
  // With a space on either side, 49 letters make 51 characters in the field, and still nothing is
  // submitted. The 50 letters go out without their spaces.
  for (const length of [49, 50]) {
    fireEvent.change(screen.getByRole('textbox'), { target: { value: ` ${'x'.repeat(length)} ` } });
    fireEvent.click(screen.getByRole('button', { name: 'Submit' }));
    await act(settle);
  }
  expect(onSubmit.mock.calls).toEqual([[{ reason: 'x'.repeat(50) }]]);
  expect(screen.getByRole('alert').textContent).toContain('The state refused.');
  expect(screen.getByDisplayValue('x'.repeat(50))).toBeDefined();
});

test('the audit opens on the latest dispense, which also names a voided sale’s ticket', () => {
  // By id the rows run 9, 7, 3. The newest is a void, so the middle row is the one that opens. The
  // odd spacing and case of ' dispense' and 'complete' show that neither matters to the match.
  const attempts = [
    { id: 3, status: 'FAILED' },
    { id: 9, operation: 'VOID', status: 'VOID_FAILED' },
    { id: 7, operation: ' dispense', status: 'complete', retailDispenseTicketId: 501, requestPayload: '{"a":1}' },
  ];
  // A totalItems of 0 is kept although items has one entry, and the empty status reads as UNKNOWN.
  render(<RldComplianceSummary compliance={{ orderId: 9, status: '', totalItems: 0, items: [{}], attempts }} />);
  const textOf = (name: string) => screen.getByRole('group', { name }).textContent;
  expect(screen.getAllByRole('button').map((row) => row.getAttribute('aria-expanded'))).toEqual([
    'false',
    'true',
    'false',
  ]);
  expect(['Ticket', 'Items', 'RLD total'].map(textOf)).toEqual(['Ticket501', 'Items0', 'RLD total—']);
  expect(textOf('Dispense API request')).toContain('{\n  "a": 1\n}');
  expect(screen.getByLabelText('Status: UNKNOWN')).toBeDefined();
});
