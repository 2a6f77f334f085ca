import { fileURLToPath } from 'node:url';
import { startApp } from '../../tests/browser/support';
import { FRAME_MS, type BenchRow } from './measure';

const rootView = fileURLToPath(new URL('fixtures/catalog-page.tsx', import.meta.url));
const PRODUCTS = 10_000;

export async function rows(): Promise<BenchRow[]> {
  const app = await startApp({ rootView, page: 'production' });
  try {
    const page = await app.openPage();
    await page.getByText('Catalog measurements').waitFor();
    const table: BenchRow[] = [];
    for (const kind of ['shop', 'dispensary'] as const) {
      const ms = await page.evaluate(([of, count]) => window.measureCatalog(of, count), [kind, PRODUCTS] as const);
      const name = `10,000 products, ${kind}`;
      table.push(
        { name: `${name}: read the device's copy`, value: ms.read, unit: 'ms' },
        { name: `${name}: first keystroke`, value: ms.firstKeystroke, unit: 'ms', aim: FRAME_MS },
        { name: `${name}: later keystrokes`, value: ms.keystroke, unit: 'ms', aim: FRAME_MS },
        { name: `${name}: open a product`, value: ms.detail, unit: 'ms', aim: FRAME_MS },
      );
    }
    return table;
  } finally {
    await app.stop();
  }
}
