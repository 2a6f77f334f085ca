import {
  checkoutPayloadForTest,
  failure,
  heldReply,
  inTurn,
  type Script,
  scriptAppService,
  settle,
} from '@brivel/api/testing';
import { beginNativeRegisterOperation, setActiveCashierSession, useStore } from '@brivel/core';
import {
  acceptNativeCard,
  acceptOfflineCash,
  beginNativeCard,
  nativeCardLedger,
  offlineCashLedger,
  prepareNativeOfflineCard,
} from '@brivel/offline';
import {
  answeringDialogs,
  CASH_RECEIVED,
  cashRequest,
  ENABLE_OFFLINE,
  openPreparedRegister,
} from '@brivel/offline/testing';
import { printService } from '@brivel/printing';
import { render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { press, sees } from '../../../testing/controls';
import type { WorkdayGate } from '../gate/workday-gate';
import { LockCard } from '../lock-card/lock-card';
import { isUnlocked } from '../register-access';
import { lockedGate } from '../testing/locked-gate';
import { CAM, CLOCK_OUT, IDENTIFY, ON_BREAK, STATUS, WORKING } from '../testing/time-clock-service';
import { EmployeeCloseoutPrint } from './employee-closeout-print';
import { setPendingShiftCloseout, takePendingShiftCloseout } from './pending-closeout';
import { printEmployeeCloseoutReport } from './print-closeout';
import { createShiftEndFlow } from './shift-end-flow';

const REPORT = 'GET reports/employee-closeout?storeId=3&sessionId=40';
const ENDED = 'Your shift has ended and the register is locked.';
const SENT = 'Closeout report sent to receipt printer.';

const printerAnswers = (success: boolean, message = '') =>
  vi.spyOn(printService, 'print').mockResolvedValue({ success, message });
afterEach(() => void vi.restoreAllMocks());

async function openDialog(script: Script = {}) {
  const story = await lockedGate();
  await story.enterPin();
  await story.gate.action('open');
  Object.assign(story.service.script, { [REPORT]: {} }, script);
  const flow = createShiftEndFlow();
  flow.open();
  return { ...story, flow };
}

function showCard(gate: WorkdayGate): void {
  function Card() {
    return <LockCard gate={gate} state={useStore(gate, (state) => state)} online />;
  }
  render(<Card />);
}

test.each<[boolean, boolean, Script, string]>([
  [false, true, {}, ENDED],
  [true, true, {}, `${ENDED} ${SENT}`],
  [true, false, {}, `${ENDED} Printing failed: No paper. Use Print my closeout report to retry.`],
  [
    true,
    true,
    { [REPORT]: failure(403, 'Not yours.') },
    `${ENDED} Printing failed: Not yours. Use Print my closeout report to retry.`,
  ],
])('the lock card tells how the shift ended (%#)', async (print, prints, script, notice) => {
  printerAnswers(prints, 'No paper.');
  const { flow, service, state } = await openDialog(script);
  await Promise.all([flow.finish(print), flow.finish(print)]);
  await settle();
  expect(state()).toMatchObject({ notice, closeout: { storeId: 3, sessionId: 40 } });
  expect([service.punches(), isUnlocked(), flow.getState().openFor]).toEqual([[CLOCK_OUT], false, null]);
});

test('a closeout that is printed at last leaves no failure on the lock card', async () => {
  printerAnswers(false, 'No paper.');
  const { flow, gate } = await openDialog();
  await flow.finish(true);
  showCard(gate);
  expect(sees(/Printing failed/)).toBe(true);
  printerAnswers(true);
  await press('Print my closeout report');
  expect([sees(/Printing failed/), sees(ENDED), sees(SENT)]).toEqual([false, true, true]);
});

test('a closeout whose printer is off says what to check, not what its socket said', async () => {
  printerAnswers(false, 'Report failed on all selected printers. Front: connect ECONNREFUSED 192.168.1.43:9100');
  const { flow, state } = await openDialog();
  await flow.finish(true);
  expect(state().notice).toBe(
    `${ENDED} Printing failed: Brivel couldn’t reach the receipt printer. Check the printer’s power and network cable. Use Print my closeout report to retry.`,
  );
});

test('an employee’s own sales from offline that are still to be uploaded are named, since the report lacks them', async () => {
  printerAnswers(true);
  const { snapshot } = await openPreparedRegister();
  const { sale } = await answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, CASH_RECEIVED);
  const readCard = async (clientOrderKey: string, isStored: boolean) => {
    const { row } = await prepareNativeOfflineCard(snapshot, { clientOrderKey }, checkoutPayloadForTest(), 1250);
    await beginNativeCard(row.intent.id);
    await acceptNativeCard(row.intent.id, `pi_${clientOrderKey}`, isStored);
    return row.intent.id;
  };
  const [stored, forwarded] = [await readCard('pos:2', true), await readCard('pos:3', false)];

  const { flow, gate, state } = await openDialog();
  await flow.finish(true);
  const lacking = (sales: string) => `${SENT} It lacks ${sales} not uploaded yet. Print it again in a few minutes.`;
  expect(state().notice).toBe(`${ENDED} ${lacking('1 offline cash sale and 2 offline card sales that are')}`);

  async function printFromCard(userId: number) {
    const card = render(<EmployeeCloseoutPrint storeId={3} userId={userId} sessionId={40} />);
    await press('Print my closeout report');
    const { textContent } = screen.getByRole('status');
    card.unmount();
    return textContent;
  }
  expect(await printFromCard(8)).toBe(SENT);

  await (await nativeCardLedger()).reconciled(forwarded, 90);
  expect(await printFromCard(7)).toBe(lacking('1 offline cash sale and 1 offline card sale that are'));
  const receipt = { clientSaleId: sale.clientSaleId, financialStatus: 'CASH_RECORDED', complianceStatus: 'ACCEPTED' };
  await (await offlineCashLedger()).recordReceipt(sale.clientSaleId, { ...receipt, revision: 1 });
  expect(await printFromCard(7)).toBe(lacking('1 offline card sale that is'));

  await acceptNativeCard(stored, null, false);
  await (await nativeCardLedger()).reconciled(stored, 91);
  showCard(gate);
  await press('Print my closeout report');
  expect([sees(/It lacks/), sees(ENDED), sees(SENT)]).toEqual([false, true, true]);
});

test.each<[Script, string]>([
  [{ [STATUS]: {} }, 'You are already clocked out. There is no active shift to end.'],
  [
    { [STATUS]: inTurn({ activeSession: WORKING }, { activeSession: ON_BREAK }) },
    'Your shift status changed. Please try again.',
  ],
  [{ [CLOCK_OUT]: WORKING }, 'Clock-out was not confirmed. Check your shift status and try again.'],
])('a shift that didn’t end leaves the register open (%#)', async (script, error) => {
  const { flow } = await openDialog(script);
  await flow.finish(false);
  expect([flow.getState().error, isUnlocked()]).toEqual([error, true]);
});

test('a manager who goes on off the clock has no second shift to end', async () => {
  const { enterPin, flow, gate, service } = await openDialog();
  await flow.finish(false);
  Object.assign(service.script, { [IDENTIFY]: { ...CAM, role: 'Manager' }, [STATUS]: { activeSession: null } });
  await enterPin();
  await gate.action('open');
  flow.open();
  await flow.finish(false);
  expect([flow.getState().error, isUnlocked()]).toEqual([expect.stringMatching(/already clocked out/), true]);
});

test.each([
  [1, [{ activeSession: null }]],
  [2, [failure(400), { activeSession: null }]],
])(
  'a clock-out whose answer is lost has ended the shift, and has its closeout after %i tries',
  async (tries, later) => {
    const working = { activeSession: WORKING };
    const { flow, state } = await openDialog({
      [CLOCK_OUT]: failure(408),
      [STATUS]: inTurn(working, working, ...later),
    });
    for (let press = 0; press < tries; press++) await flow.finish(false);
    expect([state().closeout?.sessionId, isUnlocked()]).toEqual([40, false]);
  },
);

test('nobody is clocked out during a payment, or once another cashier has taken over', async () => {
  const held = heldReply();
  const { flow, service } = await openDialog({ [STATUS]: held.reply });
  const endPayment = beginNativeRegisterOperation();
  await flow.finish(false);
  expect(flow.getState().error).toMatch(/still being finished/);
  endPayment();

  void flow.finish(false);
  await settle();
  setActiveCashierSession({ cashierId: 8 });
  await held.release({ activeSession: WORKING });
  expect([service.punches(), flow.getState().busy]).toEqual([[], false]);
});

test.each([
  [{ employeeReceipt: { employeeName: 'Own Name' } }, 'Acting Name', 'Own Name'],
  [{ employeeTotals: [{ employeeName: 'Listed' }] }, 'Acting Name', 'Acting Name'],
  [{ range: { cashierId: 7 }, employeeTotals: [] }, undefined, '#7'],
])('the closeout of %j with the fallback %s names %s, on the store’s narrow paper', async (report, fallback, name) => {
  const print = printerAnswers(true);
  scriptAppService({ 'GET configuration/getByParameter/ReceiptLayoutV1': { value: '{"paperWidthChars":32}' } });
  await printEmployeeCloseoutReport(report, fallback);
  expect(print).toHaveBeenCalledWith({ type: 'report', plainText: expect.stringContaining(name) });
  const lines = print.mock.calls[0]?.[0].plainText?.split('\n') ?? [];
  expect(Math.max(...lines.map(({ length }) => length))).toBe(32);
});

test('another sign-in never finds the notice, and empties its slot', () => {
  setPendingShiftCloseout({ scope: 'mine', storeId: 3, userId: 7, sessionId: 40, notice: ENDED });
  expect([takePendingShiftCloseout('other'), takePendingShiftCloseout('mine')]).toEqual([null, null]);
});
