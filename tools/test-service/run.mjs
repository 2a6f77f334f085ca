// Runs the test service and the test counter for trying the app by hand.
// `npm run test-service -- 9000` takes other ports.
import { createModuleLoader } from '../module-loader.mjs';

const loader = await createModuleLoader();
try {
  const { serveByHand } = await loader.ssrLoadModule('/tools/test-service/by-hand.ts');
  await serveByHand(process.argv[2] === undefined ? undefined : Number(process.argv[2]));
} catch (error) {
  console.error(`The test service could not start: ${error.message}`);
  // Whatever did start would keep the process alive.
  process.exit(1);
}
// The loader stays open: the counter loads the label renderer with its first label.
