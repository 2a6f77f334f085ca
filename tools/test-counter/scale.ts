import { createServer, type Socket } from 'node:net';
import { ownLoopbackAddress, type PowerSwitch, startSwitchedServer } from './switched-server';
import { type CounterWords, createCounterWords } from './words';

export type CounterScaleModel = 'OHAUS_SCOUT_SJX1502NE' | 'AND_FX_1200IN';

export interface CounterScaleState {
  /** What lies on the pan, before zero and tare. */
  readonly grams: number;
  readonly stable: boolean;
  /** "silent" stays connected and answers nothing; "cut" hangs up in the middle of each answer. */
  readonly fault: 'none' | 'silent' | 'overloaded' | 'cut';
  /** How long each answer takes. */
  readonly delayMs: number;
}

export interface CounterScale extends PowerSwitch {
  readonly model: CounterScaleModel;
  readonly host: string;
  readonly port: number;
  /** The latest commands, without their carriage returns. */
  readonly commands: readonly string[];
  getState(): CounterScaleState & { readonly isOn: boolean; readonly connections: number };
  set(change: Partial<CounterScaleState>): void;
}

const KEPT_COMMANDS = 200;

const MODELS = {
  OHAUS_SCOUT_SJX1502NE: {
    port: 9761,
    capacity: 1500,
    request: 'IP',
    unanswered: ['0P'],
    overload: 'Overload',
    refusal: 'ES',
    weight: (grams: number, stable: boolean) => `${grams.toFixed(2).padStart(11)}     g ${stable ? ' ' : '?'}`,
  },
  AND_FX_1200IN: {
    port: 10001,
    capacity: 1220,
    request: 'Q',
    unanswered: [],
    overload: 'OL,+9999999E+19',
    refusal: 'EC,E01',
    weight: (grams: number, stable: boolean) =>
      `${stable ? 'ST' : 'US'},${grams < 0 ? '-' : '+'}${Math.abs(grams).toFixed(2).padStart(8, '0')}  g`,
  },
} as const;

/** A network scale on a real socket, switched on. Without a `host` it takes a loopback address of its own. */
export async function startScale(
  options: { model?: CounterScaleModel; host?: string; words?: CounterWords } = {},
): Promise<CounterScale> {
  const { model = 'OHAUS_SCOUT_SJX1502NE', host = ownLoopbackAddress(), words = createCounterWords() } = options;
  const { port, capacity, request, unanswered, overload, refusal, weight } = MODELS[model];
  const commands: string[] = [];
  let state: CounterScaleState = { grams: 0, stable: true, fault: 'none', delayMs: 0 };
  let tareGrams = 0;

  function obey(command: string): string | null {
    if (command === request) {
      const isOverloaded = state.fault === 'overloaded' || state.grams > capacity;
      return isOverloaded ? overload : weight(state.grams - tareGrams, state.stable);
    }
    if (command === 'Z' || command === 'T') {
      tareGrams = state.grams;
      return null;
    }
    return unanswered.some((known) => known === command) ? null : refusal;
  }

  function hear(socket: Socket, command: string): void {
    if (commands.push(command) > KEPT_COMMANDS) commands.shift();
    const { fault, delayMs } = state;
    const answer = fault === 'silent' ? null : obey(command);
    if (answer === null) return;
    setTimeout(() => {
      if (!socket.writable) return;
      if (fault === 'cut') socket.end(answer.slice(0, answer.length / 2));
      else words.sayWeight(socket, answer);
    }, delayMs);
  }

  const server = createServer((socket) => {
    let pending = '';
    socket.setEncoding('latin1').on('data', (text: string) => {
      const lines = (pending + text).split('\r');
      pending = lines.pop() ?? '';
      for (const command of lines) hear(socket, command);
    });
  });

  const { power, status } = await startSwitchedServer(server, host, port);
  return {
    ...power,
    model,
    host,
    port,
    commands,
    getState: () => ({ ...state, ...status() }),
    set(change) {
      state = { ...state, ...change };
    },
  };
}
