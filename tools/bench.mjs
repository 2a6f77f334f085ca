// Prints the measurements of tools/bench/*.bench.ts. `npm run bench -- receipts` runs the files with that word.
import { readdirSync } from 'node:fs';
import { createModuleLoader } from './module-loader.mjs';
import { root } from './run.mjs';

const wanted = process.argv[2] ?? '';
const files = readdirSync(`${root}tools/bench`).filter((name) => name.endsWith('.bench.ts') && name.includes(wanted));
const figure = (value) => Number(value.toPrecision(3)).toLocaleString('en-US', { maximumFractionDigits: 6 });

const vite = await createModuleLoader();
try {
  for (const file of files) {
    const { rows } = await vite.ssrLoadModule(`/tools/bench/${file}`);
    for (const { name, value, unit, aim, beside } of await rows()) {
      const comparison = beside ? `${beside.name}: ${figure(beside.value)} ${unit}` : '';
      const verdict = aim === undefined ? '' : `aim: ${figure(aim)}, ${value <= aim ? 'met' : 'MISSED'}`;
      const measured = `${name.padEnd(64)}${figure(value).padStart(8)} ${unit.padEnd(7)}`;
      console.log(`${measured}${verdict.padEnd(22)}${comparison}`.trimEnd());
    }
  }
} finally {
  await vite.close();
}
