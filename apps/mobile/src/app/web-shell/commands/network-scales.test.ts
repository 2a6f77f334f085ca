import { expect, onTestFinished, test, vi } from 'vitest';
import { startScale } from '../../../../../../tools/test-counter/scale';
import type { BridgeReply } from '../protocol/bridge-reply';
import { createNetworkScales } from './network-scales';

test('of two quick starts under one id the second streams, until the page stops it', async () => {
  const scale = await startScale();
  onTestFinished(scale.switchOff);
  scale.set({ grams: 3.5 });
  const told: BridgeReply[] = [];
  const scales = createNetworkScales((reply) => told.push(reply) > 0);
  onTestFinished(scales.leavePage);
  const payload = { sessionId: 's', host: scale.host, port: scale.port };

  const first = scales.start({ type: 'START_NATIVE_SCALE_SESSION', requestId: 'a', payload });
  await Promise.resolve();
  await Promise.all([first, scales.start({ type: 'START_NATIVE_SCALE_SESSION', requestId: 'b', payload })]);
  expect(told.splice(0).filter(({ requestId }) => requestId)).toMatchObject([
    { requestId: 'a', payload: { message: 'Scale session was replaced.' } },
    { requestId: 'b', type: 'NATIVE_SCALE_SESSION_STARTED' },
  ]);
  await vi.waitFor(() => expect(told.at(-1)).toMatchObject({ payload: { sessionId: 's', weight: { grams: 3.5 } } }));

  told.length = 0;
  await scales.stop({ type: 'STOP_NATIVE_SCALE_SESSION', requestId: 'c', payload });
  await scales.test({ type: 'START_NATIVE_SCALE_TEST', requestId: 'd', payload });
  await scales.test({ type: 'START_NATIVE_SCALE_TEST', requestId: 'e', payload: { ...payload, port: 10_001 } });
  expect(told).toMatchObject([
    { type: 'NATIVE_SCALE_SESSION_STOPPED' },
    { type: 'NATIVE_SCALE_TEST_RESULT', payload: { ok: true, parsedGrams: 3.5 } },
    { type: 'NATIVE_SCALE_TEST_ERROR' },
  ]);
});

test('a scale that falls silent is called disconnected, or its last weight would be sold again', async () => {
  vi.useFakeTimers();
  const told: string[] = [];
  let type = (_text: string): void => undefined;
  const scales = createNetworkScales(
    ({ type: name, payload }) => told.push(`${name} ${Reflect.get(payload, 'status') ?? ''}`.trim()) > 0,
    {
      async connect(_host, _port, { onData }) {
        type = onData;
        return { write: async () => undefined, close: async () => undefined };
      },
    },
  );
  const payload = { sessionId: 's', host: 'scale', port: 9761 };
  await scales.start({ type: 'START_NATIVE_SCALE_SESSION', requestId: 'a', payload });
  // A late word about an earlier session leaves this one running.
  await scales.stop({ type: 'STOP_NATIVE_SCALE_SESSION', requestId: 'b', payload: { sessionId: 'r' } });
  type('12.5 g\r\n');
  await vi.advanceTimersByTimeAsync(2900);
  type('Overload\r\n');
  told.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  type('3 g\r\n');
  expect(told).toEqual(['NATIVE_SCALE_STATUS disconnected', 'NATIVE_SCALE_STATUS connected', 'NATIVE_SCALE_WEIGHT']);

  scales.leavePage();
  told.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(told).toEqual([]);
});
