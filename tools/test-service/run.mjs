// Runs the test service and the test counter for trying the app by hand.
// `npm run test-service -- 9000` takes other ports, and `--words 7` other words.
import { parseArgs } from 'node:util';
import { createModuleLoader } from '../module-loader.mjs';

const { values, positionals } = parseArgs({ options: { words: { type: 'string' } }, allowPositionals: true });
const [port] = positionals;
if (values.words) process.env.WORDS = values.words;

const loader = await createModuleLoader();
try {
  const { serveByHand } = await loader.ssrLoadModule('/tools/test-service/by-hand.ts');
  await serveByHand(port === undefined ? undefined : Number(port));
} catch (error) {
  console.error(`The test service could not start: ${error.message}`);
  // Whatever did start would keep the process alive.
  process.exit(1);
}
// The loader stays open: the counter loads the label renderer with its first label.
