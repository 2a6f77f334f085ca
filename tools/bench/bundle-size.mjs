// Prints the bytes of the app's JavaScript as built for a browser: minified, then gzipped too.
import { gzipSync } from 'node:zlib';
import { build } from 'vite';
import { browserBuild } from '../start/vite-config.mjs';

const { output } = await build({ ...browserBuild('production'), logLevel: 'error', build: { write: false } });
const code = Buffer.from(output.map((file) => file.code ?? '').join(''));
console.log(`${code.length} ${gzipSync(code).length}`);
