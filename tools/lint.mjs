// Lint, the order of rooms and areas, circles between files, and formatting. `npm run lint -- PATH…` checks a part.
import { readdirSync } from 'node:fs';
import { firstCallers } from './first-callers.mjs';
import { areas, rooms } from './rooms.mjs';
import { root, runTool } from './run.mjs';

const paths = process.argv.length > 2 ? process.argv.slice(2) : ['packages', 'apps', 'tools', 'tests'];
const oxlint = (...args) => runTool('oxlint', ['-c', 'oxlint.config.mjs', '--format', 'unix', ...args, ...paths]);
const foldersBeyond = (listed, parent) =>
  readdirSync(`${root}${parent}`, { withFileTypes: true })
    .filter((entry) => entry.isDirectory() && !listed.includes(entry.name))
    .map(({ name }) => `${parent}/${name}`);
const unlisted = [...foldersBeyond(rooms, 'packages'), ...foldersBeyond(areas, 'apps/mobile/src/app')];

const checks = Object.entries({
  'Give every package and area its place in tools/rooms.mjs.': Promise.resolve({
    ok: unlisted.length === 0,
    output: unlisted.join(', '),
  }),
  'Mend these lint and layout faults.': oxlint('--type-aware'),
  // A circle can close through one platform's files alone.
  'Mend these faults of the browser build.': oxlint('--tsconfig', 'tsconfig.web.json'),
  'Mend these faults of the Android build.': oxlint('--tsconfig', 'tsconfig.android.json'),
  'Run `npm run format`.': runTool('oxfmt', ['--check', ...paths]),
  'Take the comment "No caller in the app." away from what is called.': firstCallers(),
});

const told = new Set();
for (const [advice, check] of checks) {
  const { ok, output } = await check;
  if (ok) continue;
  process.exitCode = 1;
  const news = output.split('\n').filter((line) => !told.has(line));
  for (const line of news) told.add(line);
  console.error(`${advice}\n${news.join('\n')}\n`);
}
