/*
 * Drives createGuidedHelp against a scripted service and a storage held in memory, both built by
 * setUp. `remote` is the service's copy of the session: PATCH changes it under a revision check,
 * and a test edits it directly to play another device. Replacing an entry of `service.script`
 * makes a request fail, hang or lose its reply. Opening help again on the same storage shows what
 * outlives a screen or a connection.
 */
import { brivelApi } from '@brivel/api';
import { failure, heldReply, scriptAppService, settle, type SentRequest } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { beforeEach, expect, test, vi } from 'vitest';
import { bundledGuidanceCatalog as catalog } from '../built-in/catalog';
import { createGuidedHelp } from './guided-help';
import { mergeGuidanceAnswers } from './merge-answers';

const guide = (id: string) => catalog.guides.find((known) => known.id === id)!;
const action = (id: string) => catalog.actions.find((known) => known.id === id)!;
const printer = guide('printer.setup');
/**
 * The user id itself holds a colon, so the storage key can't be split back into these fields.
 * Runtime and channel go into the context request but not into that key.
 */
const scope = {
  tenant: 'acme',
  userId: '12:profile',
  storeId: 3,
  stationId: 4,
  deviceId: 'd1',
  runtime: 'android',
  channel: 'mobile',
};
const USB = { answers: { printerConnection: 'usb' } };
/**
 * The 7 is the id of `remote` in setUp; the two must agree.
 */
const PATCH = 'PATCH guidance/sessions/7';
const CONTEXT = 'GET guidance/context?storeId=3&stationId=4&runtime=android&channel=mobile';

/**
 * Every call makes its own context, session and storage, so tests don't affect each other through
 * them. The objects are handed out to be changed in place.
 */
function setUp() {
  const context = {
    guidanceEnabled: true,
    actionsEnabled: true,
    catalogVersion: catalog.version,
    allowedActionIds: ['test_print', 'inspect_sync_queue'],
  };
  const remote = {
    id: 7,
    guideId: printer.id,
    guideVersion: printer.version,
    storeId: 3,
    stationId: 4,
    revision: 1,
    answers: {},
    currentStepId: 'connection',
    status: 'IN_PROGRESS',
  };
  function patch({ body }: SentRequest) {
    // Only a write based on the current revision is taken. A base of 1 moves the session from 1 to
    // 2, and the same request sent again gets a 409 and changes nothing.
    const { baseRevision, answers, ...change } = asRecord(body);
    if (baseRevision !== remote.revision) return failure(409);
    // Changes `remote` in place, because the other scripted replies hand out the same object.
    // Answers are merged key by key; the other fields are replaced.
    return Object.assign(remote, change, {
      answers: { ...remote.answers, ...asRecord(answers) },
      revision: remote.revision + 1,
    });
  }
  const service = scriptAppService({
    [CONTEXT]: context,
    'GET guidance/sessions': [],
    'POST guidance/sessions': remote,
    'GET guidance/sessions/7': remote,
    [PATCH]: patch,
    'POST guidance/diagnose': { context },
    'POST guidance/sessions/7/device-actions': { issueId: 'run-1' },
    'POST guidance/sessions/7/device-results': remote,
  });
  const texts = new Map<string, string>();
  // Reads go through a mock so that a test can make them fail while writes still work.
  const storage = {
    get: vi.fn(async (key: string) => texts.get(key)),
    set: async (key: string, text: string) => void texts.set(key, text),
  };

  // Waits until loading is over before it starts a guide, so a test begins with a session on
  // screen. `stop` is what open() returned.
  async function open(online: boolean, started = printer) {
    const help = createGuidedHelp({ api: brivelApi.guidance, storage, scope, online, bundledCatalog: catalog });
    const stop = help.open();
    await vi.waitFor(() => expect(help.getState().loading).toBe(false), { interval: 1 });
    await help.start(started);
    return { ...help, stop };
  }
  // Reads the map directly, past the mocked get, and gives an empty record while nothing is saved.
  const stored = () => asRecord(JSON.parse(texts.get('brivel_guidance_v1:acme:12:profile:3:4:d1') ?? '{}'));
  return { service, context, remote, patch, storage, open, stored };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

// The arguments are the common base, this side and the other side. Only this side changed a, which
// stays y, and only the other changed b, which becomes z. Both changed c, so the other's z stands
// and c is the one conflict.
test('the other side wins a conflict, and nothing else', () => {
  expect(
    mergeGuidanceAnswers({ a: 'x', b: 'x', c: 'x' }, { a: 'y', b: 'x', c: 'y' }, { a: 'x', b: 'z', c: 'z' }),
  ).toEqual({ answers: { a: 'y', b: 'z', c: 'z' }, conflicts: ['c'] });
});

test('a help service that never answers neither withholds the guide nor takes the register offline', async () => {
  vi.useFakeTimers();
  const { service, open } = setUp();
  // Settles only when the caller aborts the request, so the guide can appear only if the help sets
  // a limit of its own.
  const neverAnswer = ({ signal }: SentRequest) =>
    new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  for (const read of ['GET guidance/catalog?locale=en', CONTEXT, 'GET guidance/sessions']) {
    service.script[read] = neverAnswer;
  }
  const opening = open(true);
  // Ten seconds of fake time must be enough to open and start the guide. The two minutes after
  // that leave room for a late effect on the connection state.
  await vi.advanceTimersByTimeAsync(10_000);
  expect((await opening).getState()).toMatchObject({ session: { currentStepId: 'connection' }, busy: false });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(connectivityStore.isConnected()).toBe(true);
});

test.each([
  [501, null],
  [400, 'Down.'],
])('a demo has no guided help, which is no failure (%d: %s)', async (status, error) => {
  // Help is created by hand here, since `open` would also start a guide.
  const { service, storage } = setUp();
  service.script[CONTEXT] = failure(status, 'Down.');
  const help = createGuidedHelp({ api: brivelApi.guidance, storage, scope, online: true, bundledCatalog: catalog });
  help.open();
  await vi.waitFor(() => expect(help.getState()).toMatchObject({ loading: false, error }), { timeout: 10_000 });
});

test('what was answered offline reaches the service after the reconnect', async () => {
  const { service, remote, open, stored } = setUp();
  const offline = await open(false);
  await offline.update(USB);
  await offline.update({ currentStepId: 'usb' });
  expect(offline.getState().notice).toBe('local');
  // Both updates were kept on the device; not one request went out.
  expect(service.sent()).toEqual([]);

  // The service now lists a session that is still at 'connection' with no answers. The local
  // progress must be pushed onto it, and the stored copy then counts as sent.
  service.script['GET guidance/sessions'] = [remote];
  await open(true);
  expect(remote).toMatchObject({ ...USB, currentStepId: 'usb' });
  expect(stored()[printer.id]).toMatchObject({ dirty: false, session: { id: 7 } });
});

test('an answer and a step that could not be sent outlast a check, and go with the next update', async () => {
  const { service, remote, patch, open, stored } = setUp();
  const help = await open(true);
  service.script[PATCH] = failure(400, 'Not now.');
  await help.update(USB);
  // The status is treated differently from the answer and the step: unsent, it is not shown, and
  // the session stays IN_PROGRESS.
  await help.update({ currentStepId: 'usb', status: 'RESOLVED' });
  expect(help.getState()).toMatchObject({ error: 'Not now.', notice: 'local', session: { status: 'IN_PROGRESS' } });
  await help.diagnose();
  expect(help.getState().session).toMatchObject({ ...USB, currentStepId: 'usb' });

  service.script[PATCH] = patch;
  // Moves the service one revision ahead without changing any content. The next update must cope
  // with the newer revision and still deliver the answer kept from before.
  remote.revision++;
  await help.update({ currentStepId: 'test' });
  expect(remote).toMatchObject({ ...USB, currentStepId: 'test' });
  expect(stored()[printer.id]).toMatchObject({ dirty: false });
});

test('an answer survives a connection that is lost while it is on its way', async () => {
  const { service, open } = setUp();
  const help = await open(true);
  // Keeps the PATCH unanswered until release. The second help, offline on the same storage, can
  // find the answer only if it was saved before the reply.
  const held = heldReply();
  service.script[PATCH] = held.reply;
  const sending = help.update(USB);
  await settle();
  help.stop();
  expect((await open(false)).getState().session).toMatchObject(USB);
  // The late failure reaches a help that is already stopped and must not leave an error in its
  // state.
  await held.release(failure(400));
  await sending;
  expect(help.getState().error).toBeNull();
});

test('in a conflict the answer and step of the service stand', async () => {
  const { remote, open } = setUp();
  const help = await open(true);
  const theirs = { answers: { printerConnection: 'network' }, currentStepId: 'network' };
  // Revision 5 makes the help's own base outdated, and both sides answered the same question, so
  // this is a true conflict.
  Object.assign(remote, theirs, { revision: 5 });
  await help.update(USB);
  expect(help.getState()).toMatchObject({ notice: 'conflict', session: theirs });
});

test.each([
  ['at once', false],
  ['after the guide was opened again, and the reply lost again', true],
])('an answer whose reply was lost is changed %s, and nobody is told of a conflict', async (_, opensAgain) => {
  const { service, remote, patch, open } = setUp();
  // The service takes the change but the sender sees a 504. The sender later meets its own answer
  // on the other side and must not take it for someone else's.
  const loseReply = (request: SentRequest) => {
    patch(request);
    return failure(504);
  };
  let help = await open(true);
  service.script[PATCH] = loseReply;
  await help.update(USB);
  // The script still loses replies while the guide is opened again, so a resend at that point
  // fails in the same way.
  if (opensAgain) help = await open(true);
  service.script[PATCH] = patch;
  const network = { answers: { printerConnection: 'network' } };
  await help.update(network);
  expect(help.getState()).toMatchObject({ notice: 'local', session: network });
  expect(remote).toMatchObject(network);

  // Theirs is a conflict all the same.
  Object.assign(remote, { answers: { printerConnection: 'bluetooth' }, revision: 9 });
  // 'bluetooth' was never sent from here, so it can't be an echo of an earlier write.
  await help.update(USB);
  expect(help.getState()).toMatchObject({ notice: 'conflict', session: remote });
});

test("neither a second screen nor a failed read wipes another guide's progress", async () => {
  const { storage, open, stored } = setUp();
  const first = await open(false);
  const second = await open(false, guide('scale.setup'));
  // Both helps were opened before either saved, and they share one storage key. Each save must
  // therefore keep the entry that the other wrote in the meantime.
  await first.update(USB);
  await second.update({ answers: { scaleConnection: 'network' } });

  // From here on what is stored can't be read. The third help goes on in memory, and the two saved
  // entries must stay as they were.
  storage.get.mockRejectedValue(new Error('The storage is busy.'));
  const third = await open(false, guide('scanner.setup'));
  await third.update({ currentStepId: 'direct' });
  expect(third.getState()).toMatchObject({ error: 'The storage is busy.', session: { currentStepId: 'direct' } });
  expect(stored()).toMatchObject({
    [printer.id]: { session: USB },
    'scale.setup': { session: { answers: { scaleConnection: 'network' } } },
  });
});

test('a new version of a guide archives the session and keeps the answers that still fit', async () => {
  const { open, stored } = setUp();
  // No question of the guide takes 'dropped', so it is lost in the change of version while 'usb'
  // is kept. The step goes back to the entry.
  await (await open(true)).update({ answers: { ...USB.answers, dropped: 'yes' }, currentStepId: 'usb' });
  const { session, notice } = (await open(false, { ...printer, version: '2' })).getState();
  expect([notice, session?.currentStepId, session?.answers]).toEqual(['restart', 'connection', USB.answers]);
  // The archive key joins guide id, old version and session id, so it can't collide with the entry
  // of the running session.
  expect(stored()['archive:printer.setup:2026.10.1:7']).toMatchObject({ session: { status: 'UNRESOLVED' } });
});

// One catalog has a text where the schema version must be a number, the other has no list of
// guides.
test.each([
  { ...catalog, schemaVersion: '1' },
  { ...catalog, guides: null },
])('an unusable catalog is set aside, and on a mismatch progress stays local (%#)', async (served) => {
  const { service, context, open } = setUp();
  service.script['GET guidance/catalog?locale=en'] = { ...served, version: '9' };
  // The service is on version 9 while the help falls back to the bundled catalog, so the versions
  // differ. Nothing but GET may go out then, not even the diagnosis.
  context.catalogVersion = '9';
  const help = await open(true);
  await help.diagnose();
  expect(help.getState().catalog).toBe(catalog);
  expect(service.sent().filter((request) => !request.startsWith('GET'))).toEqual([]);
});

test('a test print runs once and is reported with what the operator saw; a count of the queues at once', async () => {
  const { service, open } = setUp();
  const help = await open(true);
  const run = vi.fn(async () => ({ outcome: 'SUCCESS' as const, message: 'Sent.' }));
  const results = () => service.requests.filter(({ path }) => path.endsWith('device-results')).map(({ body }) => body);
  // Both calls start before either has finished, and only one may print.
  await Promise.all([
    help.beginDeviceAction(action('test_print'), run),
    help.beginDeviceAction(action('test_print'), run),
  ]);
  expect(results()).toEqual([]);
  await help.confirmObservation(true);
  // The context does not allow this action, so `run` is not called. The two calls counted below
  // are the print and the queue count.
  await help.beginDeviceAction(action('open_cash_drawer'), run);
  await help.beginDeviceAction(action('inspect_sync_queue'), run);
  expect(run).toHaveBeenCalledTimes(2);
  // The print is reported only after the operator's answer, hence true. The queue count has
  // nothing to observe and goes out at once with false.
  expect(results()).toMatchObject([
    { issueId: 'run-1', actionId: 'test_print', outcome: 'SUCCESS', physicallyConfirmed: true },
    { actionId: 'inspect_sync_queue', physicallyConfirmed: false },
  ]);
});
