import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { asRecord } from '@brivel/core/values';
import type { Device } from './device';

interface DeclaredMembers {
  /** Whether an operation answers at once or later. */
  readonly calls: Readonly<Record<string, 'now' | 'later'>>;
  readonly values: readonly string[];
}

interface DeclaredModule extends DeclaredMembers {
  /** Its classes. */
  readonly kinds: Readonly<Record<string, DeclaredMembers>>;
  /** The operations whose failure ends the app. */
  readonly deadly?: readonly string[];
}

/** What the native modules offer to the script, by their names. */
type DeclaredModules = Readonly<Record<string, DeclaredModule>>;

export interface Build {
  /** The engine's program. */
  readonly engine: string;
  readonly script: string;
  readonly declared: DeclaredModules;
}

/** An event of a native module. */
export type Raise = (module: string, event: string, payload?: unknown) => void;
/** What the script may ask of an object at once is told in advance. */
export type Tell = (facts: object) => void;

type Members = Record<string, unknown>;

/** A line of the engine's. Which kind it is shows in what it has. */
interface Message {
  readonly turn?: number;
  readonly delayMs?: number;
  readonly create?: number;
  readonly kind?: string;
  readonly call?: number;
  readonly module?: string;
  readonly thing?: number;
  readonly name?: string;
  readonly args?: readonly unknown[];
  readonly result?: number;
  readonly value?: unknown;
  readonly fault?: string;
  readonly report?: string;
  readonly isFatal?: boolean;
  readonly log?: string;
}

const INSIDE = ['language', 'intl', 'native', 'react-native', 'hands'].map((name) =>
  readFileSync(new URL(`inside/${name}.js`, import.meta.url), 'utf8'),
);
/** What the engine lacks fails here even where the app goes on without it and only writes a line to its log. */
const LACK = /undefined is not a function|Property '\w+' doesn't exist/;
const STACK_LINES = 12;

/** How far each zone is ahead of UTC now. On Android the system knows, and here the engine has none below it. */
function minutesAhead(): Record<string, number> {
  const now = new Date();
  const clockIn = (timeZone: string) => Date.parse(`${now.toLocaleString('en-US', { timeZone })} UTC`) / 60_000;
  const zones = ['UTC', ...Intl.supportedValuesOf('timeZone')];
  return Object.fromEntries(zones.map((zone) => [zone, clockIn(zone) - clockIn('UTC')]));
}

function pack(value: unknown): unknown {
  if (value instanceof Uint8Array) return { $bytes: Buffer.from(value).toString('latin1') };
  if (Array.isArray(value)) return value.map(pack);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, pack(part)]));
}

const constantsOf = (module: Members) =>
  Object.fromEntries(Object.entries(module).filter(([, value]) => typeof value !== 'function'));

/** The app on Android's engine, in a process of its own. */
export function startEngine({ engine: program, script, declared }: Build, device: Device) {
  const scriptLines = script.split('\n');
  const faults: string[] = [];
  const log: string[] = [];
  const things = new Map<number, Members>();
  const results = new Map<number, (value: unknown) => void>();
  let isRunning = true;

  const engine = spawn(program, ['-w', '-Xmicrotask-queue', '-prompt='], { stdio: 'pipe' });
  function write(line: string): void {
    if (isRunning) engine.stdin.write(`${line}\n`);
  }
  const evaluate = (source: string) => write(`(0,eval)(${JSON.stringify(`${source}\n;0`)});`);
  const send = (message: object) => write(`$android.receive(${JSON.stringify(message)});`);
  const modules = device.start((module, event, payload) => send({ module, event, payload: pack(payload) }));

  /** With the line that failed: the engine itself says only that undefined is not a function. */
  function addFault(text: string): void {
    const fault = text.split('\n').slice(0, STACK_LINES).join('\n');
    const [, line, column] = /:(\d+):(\d+)\)/.exec(fault) ?? [];
    const end = Number(column) + 40;
    const source = scriptLines[Number(line) - 1]?.slice(Math.max(0, end - 140), end).trim();
    faults.push(source ? `${fault}\n  in: ${source}` : fault);
  }

  function unpack(value: unknown): unknown {
    if (Array.isArray(value)) return value.map(unpack);
    if (typeof value !== 'object' || value === null) return value;
    const { $bytes, $thing, ...parts } = asRecord(value);
    if (typeof $bytes === 'string') return Uint8Array.from(Buffer.from($bytes, 'latin1'));
    if (typeof $thing === 'number') return things.get($thing);
    return Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, unpack(part)]));
  }

  function find(target: Members | undefined, module: string, name: string) {
    const found = target?.[name];
    if (typeof found === 'function') return found;
    addFault(`The app called ${module}.${name}, which tools/android/engine/device.ts doesn't play.`);
    return undefined;
  }

  function create(thing: number, { module = '', kind = '', args = [] }: Message): void {
    const tell: Tell = (facts) => send({ thing, told: pack(facts) });
    const Kind = find(modules[module], module, kind);
    if (Kind) things.set(thing, Reflect.construct(Kind, [tell, ...args.map(unpack)]));
  }

  async function play({ call, module = '', thing, name = '', args = [] }: Message): Promise<void> {
    const target = thing === undefined ? modules[module] : things.get(thing);
    const operation = find(target, module || (target?.constructor.name ?? ''), name);
    if (!operation) return;
    try {
      const value: unknown = await operation.apply(target, args.map(unpack));
      if (call) send({ answer: call, value: pack(value) ?? null });
    } catch (error) {
      const { message, code } = asRecord(error);
      if (declared[module]?.deadly?.includes(name)) {
        addFault(`${module}.${name} has ended the app. Nothing caught this: ${String(message)}`);
        kill();
      } else if (call) send({ answer: call, error: { message, code } });
    }
  }

  function hear(message: Message): void {
    const { turn, result, log: logged = '', report = '', fault } = message;
    if (turn) void pause(message.delayMs ?? 0, undefined, { ref: false }).then(() => send({ turn }));
    if (message.create) create(message.create, message);
    else if (message.name) void play(message);
    if (logged) log.push(logged);
    if (fault !== undefined) addFault(fault);
    else if (message.isFatal || LACK.test(report)) addFault(report);
    // After a report of the same error, which has its stack.
    else if (LACK.test(logged) && faults.length === 0) addFault(logged);
    if (result) results.get(result)?.(message.value);
  }

  /** As Android ends an app: at once. */
  function kill(): void {
    isRunning = false;
    engine.kill('SIGKILL');
  }

  let heard = '';
  engine.stdout.setEncoding('utf8').on('data', (chunk: string) => {
    const lines = (heard + chunk).split('\n');
    heard = lines.pop() ?? '';
    for (const line of lines) {
      const start = line.indexOf('\u0001');
      if (start >= 0) hear(JSON.parse(line.slice(start + 1)));
      else if (line.includes('Uncaught')) addFault(line);
    }
  });
  // What fails in a promise's job is only printed there.
  engine.stderr.setEncoding('utf8').on('data', addFault);
  // It may end while it is being written to.
  engine.stdin.on('error', () => {});
  engine.on('error', (error) => addFault(`The engine could not start: ${error.message}`));
  engine.on('close', () => {
    if (isRunning) addFault('The engine has ended.');
    isRunning = false;
    for (const give of results.values()) give(null);
  });

  const facts = {
    zone: 'UTC',
    minutesAhead: minutesAhead(),
    modules: Object.fromEntries(Object.entries(modules).map(([name, module]) => [name, constantsOf(module)])),
  };
  evaluate(`globalThis.$android = ${JSON.stringify({ facts, declared })}`);
  for (const source of [...INSIDE, script]) evaluate(source);

  return {
    faults,
    log,
    /** Has one of inside/hands.js done. */
    ask: (name: string, ...args: readonly unknown[]) =>
      new Promise((resolve) => {
        const id = results.size + 1;
        results.set(id, resolve);
        send({ ask: id, name, args });
      }),
    kill,
  };
}
