import { beforeEach, expect, test, vi } from 'vitest';
import { createConfiguredNetworkScaleDriver } from './configured-driver';
import { createNetworkScaleDriver } from './model-drivers';
import { AND_FX_1200IN_MODEL, OHAUS_SCOUT_MODEL } from './scale-models';
import { createScaleSessionService, type ScaleAddress } from './scale-session';
import type { ScaleHandlers, ScaleTransport } from './scale-transport';

const SCALE: ScaleAddress = { configured: true, host: 'scale', port: 10001, model: AND_FX_1200IN_MODEL };
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers());

/** Sockets that open and fail only when the test says so. */
function heldTransport() {
  function holdSocket(handlers: ScaleHandlers) {
    const connection = { write: vi.fn(async (_text: string) => {}), close: vi.fn(async () => {}) };
    const socket = { ...handlers, ...connection, open: pass, refuse: pass };
    const opened = new Promise<typeof connection>((resolve, reject) => {
      socket.open = () => (resolve(connection), pass());
      socket.refuse = () => (reject(new Error('Refused')), pass());
    });
    return { socket, opened };
  }
  const sockets: ReturnType<typeof holdSocket>['socket'][] = [];
  const transport: ScaleTransport = {
    connect(_host, _port, handlers) {
      const { socket, opened } = holdSocket(handlers);
      sockets.push(socket);
      return opened;
    },
  };
  async function newest() {
    await pass();
    const socket = sockets.at(-1);
    if (!socket) throw new Error('Nothing has connected.');
    return socket;
  }
  return { transport, sockets, newest };
}

function driverOf(model = AND_FX_1200IN_MODEL) {
  const held = heldTransport();
  const driver = createNetworkScaleDriver(model, held.transport);
  const heard: (string | number)[] = [];
  driver.onStatus(({ status, message }) => heard.push(message ?? status));
  driver.onWeight(({ grams }) => heard.push(grams));
  async function connected() {
    const connecting = driver.connect('scale', 10001);
    const socket = await held.newest();
    await Promise.all([socket.open(), connecting]);
    return socket;
  }
  return { ...held, driver, heard, connected };
}

function sessionOf() {
  const held = heldTransport();
  return { ...held, session: createScaleSessionService(createConfiguredNetworkScaleDriver(held.transport)) };
}

test.each([
  [OHAUS_SCOUT_MODEL, 'scale', 10001, 'Ohaus Scout port must be 9761.'],
  [AND_FX_1200IN_MODEL, 'scale', 80.5, 'Scale port must be between 1 and 65535.'],
  [AND_FX_1200IN_MODEL, ' ', 10001, 'Scale host is required.'],
])('%s at %j:%d is refused without an attempt', async (model, host, port, message) => {
  const { driver, heard } = driverOf(model);
  await expect(driver.connect(host, port)).rejects.toThrow(message);
  expect(heard).toEqual(['idle']);
});

test('a socket that opens after a disconnect is closed, and no loss is told', async () => {
  const { driver, heard, newest } = driverOf();
  const connecting = driver.connect('scale', 10001).catch((error: Error) => error.message);
  const socket = await newest();
  await driver.disconnect();
  await socket.open();
  expect(await connecting).toBe('Scale connection changed during setup.');
  expect(socket.close).toHaveBeenCalledOnce();
  expect(heard).toEqual(['idle', 'connecting', 'idle']);
});

test.each([
  ['a model driver', (transport: ScaleTransport) => createNetworkScaleDriver(AND_FX_1200IN_MODEL, transport)],
  ['the configured driver', createConfiguredNetworkScaleDriver],
])('%s obeys a disconnect that follows a connect at once', async (_, create) => {
  const { transport, sockets } = heldTransport();
  const driver = create(transport);
  const connecting = driver.connect('scale', 10001, AND_FX_1200IN_MODEL);
  await Promise.all([driver.disconnect(), expect(connecting).rejects.toThrow('changed during setup')]);
  expect(sockets).toEqual([]);
});

test('nothing that a dropped socket reports touches the next connection', async () => {
  const { heard, connected } = driverOf();
  const old = await connected();
  let failPoll = (_: Error) => {};
  old.write.mockReturnValueOnce(new Promise((_, reject) => (failPoll = reject)));
  await pass(300);
  old.onData('1'.repeat(4097));
  const fresh = await connected();
  expect(heard.splice(0)).toContain('Scale response frame exceeds the supported limit.');

  old.onData('5 g\r9');
  old.onError(new Error('Reset'));
  old.onClose();
  failPoll(new Error('Broken'));
  await pass(600);
  fresh.onData('2 g\r');
  expect([old.write.mock.calls.length, fresh.write.mock.calls.length]).toEqual([2, 3]);
  fresh.write.mockRejectedValueOnce(new Error('Broken'));
  await pass(300);
  expect(heard).toEqual([2, 'Error: Broken']);
});

test('reconnects wait ever longer, and only a reading starts them over', async () => {
  const { session, sockets, newest } = sessionOf();
  async function waitForAttempt(): Promise<number> {
    const [before, since] = [sockets.length, Date.now()];
    while (sockets.length === before && vi.getTimerCount() > 0) await vi.advanceTimersToNextTimerAsync();
    return Date.now() - since;
  }
  void session.start(SCALE);
  for (const wait of [1000, 2000, 4000, 8000, 8000]) {
    await (await newest()).refuse();
    expect(await waitForAttempt()).toBe(wait);
  }
  for (const [text, wait] of [
    ['', 8000],
    ['2 g\r', 1000],
  ] as const) {
    const socket = await newest();
    await socket.open();
    socket.onData(text);
    socket.onClose();
    expect(await waitForAttempt()).toBe(wait);
  }
  await (await newest()).refuse();
  await session.stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('a reading lasts three seconds on a live connection, and stays on show after a lost one', async () => {
  const { session, newest } = sessionOf();
  const grams = () => session.getSnapshot().reading?.grams;
  void session.start(SCALE);
  const socket = await newest();
  await socket.open();
  await pass(2000);
  socket.onData('2 g\r');
  await pass(2999);
  expect(grams()).toBe(2);
  await pass(1);
  expect(grams()).toBeUndefined();

  socket.onData('3 g\r');
  socket.onClose();
  await pass(10_000);
  expect(grams()).toBe(3);
  await (await newest()).open();
  await pass(3000);
  expect(session.getSnapshot()).toMatchObject({ connection: 'connected', reading: null });
});

test('a stop right after a start, or no scale at all, connects nothing', async () => {
  const { session, sockets } = sessionOf();
  const idle = session.getSnapshot();
  await Promise.all([session.start(SCALE), session.stop()]);
  await session.start({ ...SCALE, configured: false });
  await pass(20_000);
  expect(sockets).toEqual([]);
  expect(session.getSnapshot()).toBe(idle);
});

test("an overtaken start's late failure leaves the new connection alone", async () => {
  const { session, sockets, newest } = sessionOf();
  void session.start(SCALE);
  const overtaken = await newest();
  void session.start(SCALE);
  await (await newest()).open();
  await overtaken.refuse();
  await pass(20_000);
  expect(sockets).toHaveLength(2);
  expect(session.getSnapshot().connection).toBe('connected');
});
