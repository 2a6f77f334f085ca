import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { startApp } from '../../tests/browser/support';
import type { BenchRow } from './measure';

async function startRows(): Promise<BenchRow[]> {
  const started = performance.now();
  const seconds = (since: number) => (performance.now() - since) / 1000;
  const app = await startApp();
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
      { name: 'Start to first screen, no cache, browser launch too', value: cold, unit: 's', beside },
      { name: 'Reload to first screen', value: seconds(reloaded), unit: 's' },
    ];
  } finally {
    await app.stop();
  }
}

function bundleRows(): BenchRow[] {
  // In a process of its own: this one's Vite has settled on development.
  const script = fileURLToPath(new URL('bundle-size.mjs', import.meta.url));
  const output = execFileSync(process.execPath, [script], { env: { ...process.env, NODE_ENV: 'production' } });
  const [minified = Number.NaN, gzipped = Number.NaN] = String(output).split(' ').map(Number);
  const beside = { name: 'gzipped', value: gzipped / 1000 };
  return [{ name: 'Browser bundle, minified', value: minified / 1000, unit: 'kB', beside }];
}

export const rows = async (): Promise<BenchRow[]> => [...(await startRows()), ...bundleRows()];
