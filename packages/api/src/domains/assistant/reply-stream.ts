import { asRecord, parseJson, textOf } from '@brivel/core/values';

export interface AssistantStreamHandlers {
  readonly onDelta?: (text: string) => void;
  readonly onTurn?: (turn: unknown) => void;
  readonly onDone?: (data: unknown) => void;
  readonly signal?: AbortSignal;
}

const LINE_END = /\r?\n/;
const FRAME_END = /\r?\n\r?\n/;

/** Reads the assistant's server-sent events up to the final turn, and gives that turn. */
export async function readAssistantStream(response: Response, handlers: AssistantStreamHandlers): Promise<unknown> {
  if (!response.body) throw new Error('Assistant stream did not include a response body.');
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  let unfinished = '';
  let finalTurn: unknown = null;

  function handle(frame: string): void {
    const { event, data } = parseFrame(frame);
    if (data === null) return;
    if (event === 'delta') return handlers.onDelta?.(data);

    const json = parseJson(data);
    const value = json === undefined ? data : json;
    if (event === 'error') throw new Error(textOf(asRecord(value).message || 'Assistant stream failed.'));
    if (event === 'done') handlers.onDone?.(value);
    if (event === 'turn') {
      finalTurn = value;
      handlers.onTurn?.(value);
    }
  }

  try {
    for (let ended = false; !ended && finalTurn === null;) {
      const chunk = await reader.read();
      ended = chunk.done;
      const frames = (unfinished + decoder.decode(chunk.value, { stream: !ended })).split(FRAME_END);
      unfinished = frames.pop() ?? '';
      frames.forEach(handle);
    }
    handle(unfinished);
  } finally {
    // Frees the connection. The outcome is settled by now, so a failure to cancel changes nothing.
    reader.cancel().catch(() => undefined);
  }

  if (finalTurn === null) throw new Error('Assistant stream ended without a final turn.');
  return finalTurn;
}

/** A blank after "data:" is kept: the service sends a word's leading blank that way. */
function parseFrame(frame: string): { event: string; data: string | null } {
  let event = 'message';
  const dataLines: string[] = [];
  for (const line of frame.split(LINE_END)) {
    if (line.startsWith('event:')) event = line.slice('event:'.length).trim();
    else if (line.startsWith('data:')) dataLines.push(line.slice('data:'.length));
  }
  return { event, data: dataLines.length > 0 ? dataLines.join('\n') : null };
}
