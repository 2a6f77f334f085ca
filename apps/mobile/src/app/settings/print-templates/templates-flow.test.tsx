/*
 * Tests the template flow against a scripted service, fake printers and fake dialogs.
 * `openTemplates` signs a manager in at station 1 and starts a flow, and `answer` presses a button
 * once a dialog is open. Most checks look at the error in the flow's state together with the
 * requests that were sent, so a refusal must both be reported and write nothing. Actions that ask
 * a question run in parallel with their answer, since they don't finish before it.
 */
import { heldReply, scriptAppService, type SentRequest, settle } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { createFakeDocuments, createFakePrinters, testDevice } from '@brivel/device/testing';
import {
  enableNativePrintTemplateRuntime,
  PRINTER_SETTING_KEYS,
  printTemplateHash,
  saveStoredPrinters,
  type PrintSetup,
} from '@brivel/printing';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { render } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { sees } from '../../../testing/controls';
import { createCaptureFlow } from './capture/capture-flow';
import { readSnapshot } from './capture/read-snapshot';
import { addBlock, nextBinding, nextType } from './editor/block-edits';
import { PrintTemplatesWorkspace } from './print-templates-workspace';
import { SetupCard } from './setup-card';
import { createTemplatesFlow } from './templates-flow';

/**
 * Its head revision is the setup's active and base revision too, so this one template is both the
 * protected original and the selected one.
 */
const ORIGINAL = { id: 't', name: 'Original', protectedBase: true, headRevisionId: 'r', version: 4 };
/**
 * Belongs to station 1, where `openTemplates` puts the cashier.
 */
const SETUP: PrintSetup = {
  id: 's',
  storeId: 3,
  stationId: 1,
  kind: 'RECEIPT',
  enrolled: true,
  templatesEnabled: true,
  activeRevisionId: 'r',
  baseRevisionId: 'r',
  version: 1,
  sourceFingerprint: '',
  templates: [ORIGINAL],
};

beforeEach(resetCoreState);

/**
 * Waits for exactly one open dialog, so a leftover or a second one fails the test. `before` runs
 * while the question is still unanswered, which lets a test change the cashier in the middle of a
 * review.
 */
async function answer(button: string, before = () => {}): Promise<void> {
  await vi.waitFor(() => expect(testDevice.dialogs).toHaveLength(1));
  before();
  testDevice.dialogs[0]?.press(button);
}

async function openTemplates() {
  await signInForTest();
  setActiveCashierSession({ stationId: 1, cashierId: 5, cashierRole: 'MANAGER' });
  const printers = createFakePrinters();
  testDevice.printers = printers;
  testDevice.granted.add('bluetoothScan').add('bluetoothConnect');
  await device.storage.setItem(PRINTER_SETTING_KEYS.BLUETOOTH_ADDRESS, 'AB:CD');
  const service = scriptAppService({
    'GET printing/setups?storeId=3': [SETUP],
    'POST printing/setups/s/tests': { id: 'test-1' },
  });
  // Read only after the printer and session are in place, as the snapshot is built from them. The
  // scripted revision then returns this same snapshot.
  const { snapshot } = await readSnapshot('RECEIPT', 3);
  service.script['GET printing/setups/s/revisions/r'] = { id: 'r', profileHash: 'p', snapshot };

  const flow = createTemplatesFlow(3, 'Ana');
  const close = flow.start();
  onTestFinished(close);
  // Starting loads the setups, and the workspace drops a second task while one runs. Without this
  // wait a test's first action could silently do nothing.
  await vi.waitFor(() => expect(flow.getState().busy).toBe(false));
  // A function, so that each call sees the requests sent up to then. Reads are left out.
  const writes = (): SentRequest[] =>
    service.requests.filter(({ method, path }) => method === 'POST' && path.startsWith('printing/'));
  return { flow, close, printers, snapshot, writes, script: service.script };
}

test('a setup is captured only with the right measures, accepted paper and unchanged settings', async () => {
  const { flow, printers, snapshot, writes } = await openTemplates();
  // The panel borrows the workspace's `run`, which is why its errors show up in the flow's state.
  const panel = createCaptureFlow({
    ...flow.workspace,
    kind: 'RECEIPT',
    storeId: 3,
    onCaptured: flow.workspace.refresh,
  });
  // Reads the settings afresh before typing, so each attempt starts from the current cashier and
  // printer.
  async function review(dpi: string): Promise<void> {
    await panel.read();
    panel.type('widthDots', '576');
    panel.type('heightDots', '8000');
    panel.type('dpi', dpi);
  }

  // A wrong resolution is refused before anything is printed, hence no jobs.
  await review('200');
  await panel.capture();
  expect([flow.getState().error, printers.jobs]).toEqual([expect.stringMatching(/^Reviewed dimensions differ/), []]);
  await review('203');
  // The paper is printed and then rejected, so this attempt adds a job but no request.
  await Promise.all([panel.capture(), answer('Not accepted')]);
  // The paper is accepted, but the cashier changed from 5 to 6 while the dialog was open, so the
  // capture stops with an error.
  await Promise.all([
    panel.capture(),
    answer('Physical output accepted', () => setActiveCashierSession({ cashierId: 6 })),
  ]);
  expect([flow.getState().error, writes()]).toEqual([
    expect.stringMatching(/^Printer settings changed during review/),
    [],
  ]);

  // Cashier 6 now stays from the reading to the answer. The three jobs are the rejected print, the
  // one with the changed cashier and this one; the attempt with 200 dpi printed none.
  await review('203');
  await Promise.all([panel.capture(), answer('Physical output accepted')]);
  expect(printers.jobs).toHaveLength(3);
  expect(writes().map(({ body }) => body)).toMatchObject([
    {
      requestKey: 'store:3:station:1:RECEIPT',
      sourceFingerprint: printTemplateHash(JSON.stringify(snapshot)),
      snapshot,
    },
  ]);
});

test("another station's label printer cannot be captured", async () => {
  await openTemplates();
  // The only stored printer belongs to station 2 while the session is at station 1.
  await saveStoredPrinters([{ brand: 'Zebra', stationId: 2 }]);
  await expect(readSnapshot('LABEL', 3)).rejects.toThrow('Connect a label printer assigned to this station first.');
});

test('only the person who printed the test approves it, and nothing is activated without that', async () => {
  const { flow, writes } = await openTemplates();
  // The cashier changes before the answer, so the acceptance must leave neither an approval nor a
  // recorded test behind.
  await Promise.all([
    flow.test(SETUP, ORIGINAL),
    answer('Physical output accepted', () => setActiveCashierSession({ cashierId: 6 })),
  ]);
  await flow.activate(SETUP, ORIGINAL);
  expect([flow.getState().error, writes()]).toEqual(['Print and approve this exact revision first.', []]);

  // The same person prints and accepts this time, so the test is recorded and its id kept with the
  // approval.
  await Promise.all([flow.test(SETUP, ORIGINAL), answer('Physical output accepted')]);
  expect(flow.getState().approval).toEqual({ setupId: 's', revisionId: 'r', testId: 'test-1' });
  // The approval is for revision "r" and doesn't cover a newer head. The one write is the recorded
  // test, not an activation.
  await flow.activate(SETUP, { ...ORIGINAL, headRevisionId: 'saved since' });
  expect(writes()).toHaveLength(1);
});

test('only the station whose device prints without templates calls the active one out of use', async () => {
  const { flow } = await openTemplates();
  // Renders a card as if the setup were another station's and picks the status out of its text:
  // one capitalised word and at most one more, so "Previously selected · existing printing" gives
  // "Previously selected". Unmounting keeps the cards from piling up in the page.
  const statusAt = (stationId: number) => {
    const { container, unmount } = render(
      <SetupCard flow={flow} state={flow.getState()} setup={{ ...SETUP, stationId }} isManager />,
    );
    const [, status] = /Protected original · ([A-Z][a-z]+( [a-z]+)?)/.exec(container.textContent) ?? [];
    unmount();
    return status;
  };
  // The device is at station 1 and its templates aren't enabled yet, so station 2 isn't affected.
  expect([statusAt(1), statusAt(2)]).toEqual(['Previously selected', 'Active original']);

  testDevice.documents = createFakeDocuments();
  await enableNativePrintTemplateRuntime('RECEIPT');
  // Choosing the kind again makes the flow take up the new mode; that isn't immediate, so the
  // status is awaited.
  flow.chooseKind('RECEIPT');
  await vi.waitFor(() => expect(statusAt(1)).toBe('Active original'));
});

test.each([true, false])('an empty list offers what the device holds, or says why (manager: %s)', async (isManager) => {
  const { flow } = await openTemplates();
  // Only the state is overridden: the service's list is empty while the device still holds a
  // setup.
  const state = { ...flow.getState(), setups: [], cachedSetup: SETUP };
  // The workspace uses navigation hooks, which need a real navigator around them.
  const Stack = createNativeStackNavigator();
  render(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="PrintTemplates">
          {() => <PrintTemplatesWorkspace {...{ flow, state, isManager }} storeId={3} onPrinters={vi.fn()} />}
        </Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
  // The two exclude each other: a manager gets the restore button in place of the notice, and
  // others get the notice alone.
  expect([sees('Awaiting setup inventory'), sees(/^Restore cached original/)]).toEqual([!isManager, isManager]);
});

test('the original is never saved over; its copy takes a logo and becomes a new template, and it can be restored', async () => {
  const { flow, writes, script } = await openTemplates();
  const { workspace } = flow;
  // Opened as itself, the original is refused at saving, before a request goes out.
  await workspace.open(SETUP, ORIGINAL);
  await workspace.save();
  expect([flow.getState().error, writes()]).toEqual(['Duplicate the protected original before editing.', []]);

  // A third of the paper is 192 dots, narrower than the 1000 of the image. The height follows as
  // 505 × 192 / 1000 = 96.96, rounded to 97.
  script['POST printing/assets?storeId=3'] = { id: 'ab'.repeat(32), width: 1000, height: 505 };
  await workspace.open(SETUP, ORIGINAL, true);
  await workspace.upload('data:image/png;base64,AAAA');
  await workspace.save();
  // The first write is the logo's upload, the second the new template.
  const saved = asRecord(writes()[1]?.body);
  expect(saved).toMatchObject({
    name: 'Original copy',
    snapshot: { renderer: 'structured-v1', logo: { width: 192, height: 97 } },
  });
  // A copy is opened without its template, so there is no version that the service could compare.
  expect(saved).not.toHaveProperty('expectedVersion');
  expect(flow.getState().editor).toBeNull();

  script['POST printing/setups/s/restore'] = SETUP;
  await workspace.restore(SETUP);
  // The null also shows that a new task clears the error left by the refused save.
  expect([flow.getState().error, writes()[2]?.body]).toEqual([null, { expectedVersion: 1 }]);
});

test('an unsaved draft is there again for its owner alone, until it is discarded or saved', async () => {
  const { flow, close, script } = await openTemplates();
  // Opens a flow for an owner without starting it, just to see which draft it finds.
  const draftOf = (owner: string) => createTemplatesFlow(3, owner).getState().editor?.name;
  // Not protected here, so that the later save gets as far as the service.
  await flow.workspace.open(SETUP, { ...ORIGINAL, protectedBase: false });
  const { editor } = flow.getState();
  if (editor) flow.workspace.setEditor({ ...editor, name: 'Autumn' });
  // The new name alone makes the draft count as changed and be kept. Ben gets a fresh workspace.
  expect([draftOf('Ana'), draftOf('Ben')]).toEqual(['Autumn', undefined]);

  // Holding the reply keeps the save under way while the screen closes and opens again.
  const late = heldReply();
  script['POST printing/setups/s/templates/t/revisions'] = late.reply;
  const saving = flow.workspace.save();
  await settle();
  close();
  // The draft is still unsaved, so Ana gets the same workspace back. Its first load is dropped
  // because the save is running, and `busy` stays true.
  const again = createTemplatesFlow(3, 'Ana');
  onTestFinished(again.start());
  expect(again.getState()).toMatchObject({ busy: true, editor: { name: 'Autumn' } });
  await late.release({});
  await saving;
  // The save clears the draft even if no screen shows it, so it can't return as an unsaved one.
  expect(again.getState()).toMatchObject({ busy: false, editor: null });

  // A new template has no saved name to match, so it counts as changed before it is edited and
  // closing it asks first.
  await again.workspace.createNew(SETUP);
  await Promise.all([again.closeDraft(), answer('Discard')]);
  expect(draftOf('Ana')).toBeUndefined();
});

test("a receipt's block goes round only what a receipt can print", async () => {
  const { snapshot } = await openTemplates();
  const [block] = addBlock(snapshot, 0).blocks ?? [];
  if (!block) throw new Error('No block was added.');
  // The types go round from text to field to separator and back to text. Turning into a field
  // picks a first one at once, so the block isn't left without a binding.
  expect((['text', 'field', 'separator'] as const).map((type) => nextType('RECEIPT', { ...block, type }))).toEqual([
    { type: 'field', field: 'retailLicense' },
    { type: 'separator' },
    { type: 'text' },
  ]);
  // A block without a field and one with "thc", which a receipt doesn't offer, both start at
  // "seller". After "total", the last one, the block returns to static text.
  expect(
    [undefined, 'thc', 'employee', 'total'].map((field) => nextBinding('RECEIPT', { ...block, field }).field),
  ).toEqual(['seller', 'seller', 'total', undefined]);
});
