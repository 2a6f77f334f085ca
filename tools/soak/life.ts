import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { Duplex } from 'node:stream';
import { ANSWERED, type Call, type Shop } from './protocol';

/** Starts the app's process and serves it until it has ended or been killed. `onTime` hears of its clock. */
export async function runLife(
  program: readonly string[],
  shop: Shop,
  onTime: (time: number) => Promise<void>,
): Promise<void> {
  const app = spawn(process.execPath, program, {
    env: { TZ: process.env.TZ },
    stdio: ['ignore', 'inherit', 'inherit', 'pipe'],
  });
  const ended = once(app, 'exit');
  const link = app.stdio[3];
  if (!(link instanceof Duplex)) throw new Error("The app's process has no link.");

  let isKilled = false;
  try {
    for await (const line of createInterface({ input: link })) {
      const { name, given, at }: Call = JSON.parse(line);
      if (name !== 'life') await onTime(at);
      const answer: unknown = await Reflect.apply(shop[name], shop, given);
      if (name === 'killMe') isKilled = app.kill('SIGKILL');
      else if (ANSWERED.includes(name)) link.write(`${JSON.stringify(answer ?? null)}\n`);
    }
  } catch (error) {
    app.kill('SIGKILL');
    throw error;
  }
  const [code] = await ended;
  if (code !== 0 && !isKilled) throw new Error('The app ended by itself, with the failure above.');
}
