// Runs the test service for trying the app by hand. `npm run test-service -- 9000` takes another port.
import { createModuleLoader } from '../module-loader.mjs';

const loader = await createModuleLoader();
try {
  const { serveByHand } = await loader.ssrLoadModule('/tools/test-service/by-hand.ts');
  await serveByHand(Number(process.argv[2] ?? 8430));
} catch (error) {
  console.error(`The test service could not start: ${error.message}`);
  process.exitCode = 1;
} finally {
  await loader.close();
}
