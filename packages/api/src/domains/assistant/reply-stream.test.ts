import { expect, test, vi } from 'vitest';
import { readAssistantStream } from './reply-stream';

function streamOf(text: string, { bytesPerChunk = Infinity, staysOpen = false } = {}) {
  const bytes = new TextEncoder().encode(text);
  const cancel = vi.fn<() => void>();
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      for (let at = 0; at < bytes.length; at += bytesPerChunk) controller.enqueue(bytes.slice(at, at + bytesPerChunk));
      if (!staysOpen) controller.close();
    },
    cancel,
  });
  return { response: new Response(body), cancel };
}

test.each([1, 7, Infinity])('frames and characters survive being cut every %d bytes', async (bytesPerChunk) => {
  const text = ': ping\n\nevent: delta\r\ndata: señor 🌮\r\ndata:42\r\n\r\ndata:{}\n\nevent:turn\ndata:{"id":1}';
  const deltas: string[] = [];
  const turn = await readAssistantStream(streamOf(text, { bytesPerChunk }).response, {
    onDelta: (delta) => deltas.push(delta),
  });
  expect(deltas).toEqual([' señor 🌮\n42']);
  expect(turn).toEqual({ id: 1 });
});

test('the final turn ends the wait, after what came with it has been handled', async () => {
  const { response, cancel } = streamOf('event:turn\ndata:plain\n\nevent:done\ndata:{"cost":2}\n\n', {
    staysOpen: true,
  });
  const onDone = vi.fn<(data: unknown) => void>();
  expect(await readAssistantStream(response, { onDone })).toBe('plain');
  expect(onDone).toHaveBeenCalledWith({ cost: 2 });
  expect(cancel).toHaveBeenCalled();
});

test.each([
  ['{"message":"Out of credit."}', 'Out of credit.'],
  ['{"message":""}', 'Assistant stream failed.'],
  ['boom', 'Assistant stream failed.'],
])('the error event %s fails the reply and frees the connection', async (data, message) => {
  const { response, cancel } = streamOf(`event:error\ndata:${data}\n\n`, { staysOpen: true });
  await expect(readAssistantStream(response, {})).rejects.toThrow(message);
  expect(cancel).toHaveBeenCalled();
});

test('a reply without a body or without a turn is a failure', async () => {
  await expect(readAssistantStream(new Response(null), {})).rejects.toThrow('did not include a response body');
  await expect(readAssistantStream(streamOf('event:delta\ndata:a\n\n').response, {})).rejects.toThrow(
    'without a final turn',
  );
});
