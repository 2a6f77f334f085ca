// Takes the README's picture again. It needs Chromium, as the browser tests do.
import { createModuleLoader } from '../module-loader.mjs';
import { root } from '../run.mjs';

const FILE = 'docs/register.png';

const loader = await createModuleLoader();
try {
  const { photographRegister } = await loader.ssrLoadModule('/tools/readme-picture/photograph.ts');
  await photographRegister(`${root}${FILE}`);
  console.log(`Wrote ${FILE}.`);
} finally {
  await loader.close();
}
