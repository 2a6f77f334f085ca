// Prints the bytes of the app's JavaScript as built for a browser: minified, then gzipped too.
import { gzipSync } from 'node:zlib';
import { buildPage } from '../start/page-build.mjs';

const { files } = await buildPage({ mode: 'production' });
const code = Buffer.concat([...files].filter(([address]) => address.endsWith('.js')).map(([, contents]) => contents));
console.log(`${code.length} ${gzipSync(code).length}`);
