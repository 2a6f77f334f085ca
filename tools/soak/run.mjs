// Sells while the service fails and the app is killed, and counts what became of every sale. See README.md.
import { randomInt } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { availableParallelism } from 'node:os';
import { parseArgs } from 'node:util';
import { root } from '../run.mjs';
import { bundle } from './bundle.mjs';
import { SAFEGUARDS } from './safeguards.mjs';

const { values } = parseArgs({
  options: {
    kills: { type: 'string', default: '1000' },
    seed: { type: 'string', default: String(randomInt(1e9)) },
    jobs: { type: 'string', default: String(Math.ceil(availableParallelism() / 2)) },
    day: { type: 'string' },
    without: { type: 'string' },
    trace: { type: 'boolean', default: false },
  },
});

function wholeNumber(name) {
  if (/^\d+$/.test(values[name])) return Number(values[name]);
  throw new Error(`--${name} takes a whole number.`);
}

if (values.without && !Object.hasOwn(SAFEGUARDS, values.without)) {
  throw new Error(`--without takes one of: ${Object.keys(SAFEGUARDS).join(', ')}.`);
}
const options = {
  kills: wholeNumber('kills'),
  seed: wholeNumber('seed'),
  jobs: wholeNumber('jobs'),
  onlyDay: values.day === undefined ? null : wholeNumber('day'),
  trace: values.trace,
};
// The shop's own time, wherever the run is repeated.
process.env.TZ = 'America/Denver';

// Inside node_modules, from where the bundles find the SQLite driver.
mkdirSync(`${root}node_modules/.cache`, { recursive: true });
const folder = mkdtempSync(`${root}node_modules/.cache/soak-`);
try {
  const [app, dayThread, main] = ['app', 'day-thread', 'soak'].map((name) => `${folder}/${name}.cjs`);
  await Promise.all([
    bundle('app/main.ts', app, SAFEGUARDS[values.without]),
    bundle('day-thread.ts', dayThread),
    bundle('soak.ts', main),
  ]);
  if (values.without) console.log(`Built without the safeguard "${values.without}".`);
  const { soak } = createRequire(import.meta.url)(main);
  process.exitCode = (await soak({ ...options, program: [`${root}tools/soak/app/start.cjs`, app], dayThread })) ? 0 : 1;
} finally {
  rmSync(folder, { recursive: true, force: true });
}
