// Checks the types once for each place the app runs: one check alone misses an export that only
// Android lacks, or `document` in shared code. `npm run types -- node` checks a single place.
import { runTool } from './run.mjs';

const configs = { node: 'tsconfig.json', web: 'tsconfig.web.json', android: 'tsconfig.android.json' };
const places = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(configs);

await Promise.all(
  places.map(async (place) => {
    if (!Object.hasOwn(configs, place)) throw new Error(`Choose from: ${Object.keys(configs).join(', ')}.`);
    const { ok, output } = await runTool('tsc', ['-p', configs[place], '--pretty', 'false']);
    if (ok) return;
    console.log(`Types for ${place} (${configs[place]}):\n${output}`);
    process.exitCode = 1;
  }),
);
