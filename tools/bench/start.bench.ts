import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { startApp } from '../../tests/browser/support';
import type { BenchRow } from './measure';

async function startRows(): Promise<BenchRow[]> {
  const started = performance.now();
  const seconds = (since: number) => (performance.now() - since) / 1000;
  const app = await startApp({ page: 'production' });
  try {
    const listening = seconds(started);
    const page = await app.openPage();
    const firstScreen = () => page.getByRole('heading').first().waitFor();
    await firstScreen();
    const cold = seconds(started);

    const reloaded = performance.now();
    await page.reload();
    await firstScreen();
    const beside = { name: 'host listening', value: listening };
    return [
      { name: 'Start to first screen, build and browser launch too', value: cold, unit: 's', beside },
      { name: 'Reload to first screen', value: seconds(reloaded), unit: 's' },
    ];
  } finally {
    await app.stop();
  }
}

function bundleRows(): BenchRow[] {
  const script = fileURLToPath(new URL('bundle-size.mjs', import.meta.url));
  const output = execFileSync(process.execPath, [script]);
  const [minified = Number.NaN, gzipped = Number.NaN] = String(output).split(' ').map(Number);
  const beside = { name: 'gzipped', value: gzipped / 1000 };
  return [{ name: 'Browser bundle, minified', value: minified / 1000, unit: 'kB', beside }];
}

export const rows = async (): Promise<BenchRow[]> => [...(await startRows()), ...bundleRows()];
