// One build of the page for a whole run of browser tests, in place of one for every app that they start.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { serialize } from 'node:v8';
import { buildPage } from '../../../tools/start/page-build.mjs';

export async function setup() {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-page-'));
  process.env.SHARED_PAGE_BUILD = join(folder, 'build');
  writeFileSync(process.env.SHARED_PAGE_BUILD, serialize(await buildPage({ mode: 'development' })));
  return () => rmSync(folder, { recursive: true, force: true });
}
