import { fileURLToPath } from 'node:url';
import { startApp } from '../../tests/browser/support';
import { FRAME_MS, type BenchRow } from './measure';

const rootView = fileURLToPath(new URL('fixtures/product-browser-page.tsx', import.meta.url));
const PRODUCTS = 10_000;

export async function rows(): Promise<BenchRow[]> {
  const app = await startApp({ rootView, page: 'production' });
  try {
    const page = await app.openPage({ size: 'tablet' });
    await page.getByText('Menu Items').waitFor();
    const table: BenchRow[] = [];
    for (const kind of ['retail', 'cannabis']) {
      const got = await page.evaluate(([of, count]) => window.measureBrowser(of, count), [kind, PRODUCTS] as const);
      const fortyPages = { name: 'with 1,000', value: got.viewsOfFortyPages };
      table.push(
        { name: `${kind}: draw a keystroke's results`, value: got.keystroke, unit: 'ms', aim: FRAME_MS },
        { name: `${kind}: draw the page that makes 10,000`, value: got.lastPage, unit: 'ms', aim: FRAME_MS },
        { name: `${kind}: late frames of 240, scrolling 10,000`, value: got.lateFrames, unit: 'frames', aim: 0 },
        { name: `${kind}: views with 10,000 loaded`, value: got.viewsOfAll, unit: 'views', beside: fortyPages },
      );
    }
    return table;
  } finally {
    await app.stop();
  }
}
