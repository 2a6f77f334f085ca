// Writes the hash of the built-in guides, which the device compares with the service's and never works out itself.
import { createHash } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { createModuleLoader } from './module-loader.mjs';
import { root } from './run.mjs';

const FOLDER = 'packages/guidance/src/built-in';

const loader = await createModuleLoader();
try {
  const { CATALOG_CONTENT } = await loader.ssrLoadModule(`/${FOLDER}/content.ts`);
  const hash = createHash('sha256')
    .update(`${JSON.stringify(CATALOG_CONTENT, null, 2)}\n`)
    .digest('hex');
  writeFileSync(
    `${root}${FOLDER}/content-hash.ts`,
    `// Written by \`npm run hash-guides\`.\nexport const bundledGuidanceCatalogHash = '${hash}';\n`,
  );
} finally {
  await loader.close();
}
