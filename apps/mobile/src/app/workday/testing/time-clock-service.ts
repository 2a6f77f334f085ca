import { type Script, scriptAppService, settle } from '@brivel/api/testing';
import { setActiveCashierSession, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';

export const FEATURE = 'GET workforce/feature?storeId=3';
export const IDENTIFY = 'POST workforce/time-clock/identify-pin';
export const STATUS = 'GET workforce/time-clock/status?storeId=3&userId=7';
export const CLOCK_IN = 'POST workforce/time-clock/clock-in';
export const CLOCK_OUT = 'POST workforce/time-clock/clock-out';
export const START_BREAK = 'POST workforce/time-clock/breaks/start';
export const END_BREAK = 'POST workforce/time-clock/breaks/end';
export const BREAK_POLICY = 'GET workforce/break-policy?storeId=3';

export const CAM = { id: 7, firstName: 'Cam', lastName: 'Cashier', role: 'CASHIER' };
export const WORKING = { id: 40, status: 'ACTIVE' };
export const ON_BREAK = { id: 40, status: 'ON_BREAK' };
export const CLOSED = { id: 40, status: 'CLOSED', clockOutAt: 1 };

/** The owner is signed in at station 1 of store 3, where Cam is clocked in and every punch succeeds. */
export async function serveTimeClock(changes: Script = {}) {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ profileId: 12, profileRole: 'OWNER', stationId: 1 });
  workspaceStore.setState({ selectedStationId: 1, selectedDrawerId: 2 });
  const service = scriptAppService({
    [FEATURE]: { enabled: true },
    [IDENTIFY]: CAM,
    [STATUS]: { activeSession: WORKING },
    [CLOCK_IN]: WORKING,
    [CLOCK_OUT]: CLOSED,
    [START_BREAK]: ON_BREAK,
    [END_BREAK]: WORKING,
    [BREAK_POLICY]: { defaultDurationMinutes: 30, paidBreaksAllowed: true, unpaidBreaksAllowed: true },
    ...changes,
  });
  return {
    ...service,
    punches: () => service.sent().filter((call) => [CLOCK_IN, CLOCK_OUT, START_BREAK, END_BREAK].includes(call)),
    bodyOf: (call: string) =>
      asRecord(service.requests.findLast(({ method, path }) => `${method} ${path}` === call)?.body),
  };
}

/** Presses a button of the dialog that is open or about to open, if there is one, and lets the rest run. */
export async function answerDialog(which: 'confirm' | 'cancel' = 'confirm'): Promise<void> {
  await settle();
  const [dialog] = testDevice.dialogs;
  dialog?.press(dialog.buttons.at(which === 'confirm' ? -1 : 0)?.text ?? '');
  await settle();
}
