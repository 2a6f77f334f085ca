import { readdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { root } from './run.mjs';

const MARKED_FILE = /^\/\/ No caller in the app/;
const MARKED_EXPORT = /No caller in the app(?:(?!\*\/)[^])*\*\/\nexport (?:async )?\w+ (\w+)/g;
const EXPORT = /^export (?:async )?(?:const|function|class) (\w+)/gm;
const IMPORT = /^import (?:type )?\{([^}]*)\}/gm;

const sources = () =>
  ['packages', 'apps/mobile/src']
    .flatMap((folder) =>
      readdirSync(root + folder, { recursive: true, encoding: 'utf8' }).map((name) => `${folder}/${name}`),
    )
    .filter((path) => /(?<!\.test|\.d)\.tsx?$/.test(path) && !path.includes('node_modules'))
    .map((path) => ({ path, text: readFileSync(root + path, 'utf8') }));

/** Who imports, from another folder, what is marked "No caller in the app." A marked file may: nobody calls it either. */
export function firstCallers() {
  const marked = new Map();
  const callers = [];
  for (const { path, text } of sources()) {
    const isMarked = MARKED_FILE.test(text);
    for (const [, name] of text.matchAll(isMarked ? EXPORT : MARKED_EXPORT)) marked.set(name, path);
    if (!isMarked) callers.push({ path, names: [...text.matchAll(IMPORT)].join().match(/\w+/g) ?? [] });
  }
  const called = callers.flatMap(({ path, names }) =>
    [...new Set(names)]
      .filter((name) => marked.has(name) && dirname(marked.get(name)) !== dirname(path))
      .map((name) => `${marked.get(name)}: ${name} is called by ${path}`),
  );
  return { ok: called.length === 0, output: called.join('\n') };
}
