import { waitAtMost, WAIT_MS } from '@brivel/api';
import { buildSettings, isLocalDemoActive } from '@brivel/core';
import { device } from '@brivel/device';
import { uint8ToBase64 } from '@brivel/receipts';
import { DOTS_PER_INCH, LABEL_STOCKS, labelStockOf } from '../labels/stock/label-stock';
import { declaredSizeOf } from '../labels/zpl/declared-size';
import { declareUtf8 } from '../labels/zpl/fields';
import { localDemoLabelPreview } from './local-picture';

/** A compliance label, a barcode label, or any other. */
export type LabelPreviewKind = 'normal' | 'barcode' | 'restaurant';

function dotsOfLabel(zpl: string, labelSize: string, kind: LabelPreviewKind): number[] {
  const { width, length } = declaredSizeOf(zpl);
  if (width > 0 && length > 0) return [width, length];
  const stock = labelStockOf(labelSize) ?? LABEL_STOCKS['2.25x4'];
  const liesDown = kind === 'normal' && stock !== LABEL_STOCKS['2x1'];
  return liesDown ? [stock.along, stock.across] : [stock.across, stock.along];
}

export function buildLabelaryRenderUrl(zpl: string, labelSize: string, kind: LabelPreviewKind): string {
  const inches = dotsOfLabel(zpl, labelSize, kind).map((dots) => Number((dots / DOTS_PER_INCH).toFixed(2)));
  return `${buildSettings.LABEL_PREVIEW_URL}v1/printers/8dpmm/labels/${inches.join('x')}/0/`;
}

/** The first label of the text as a picture. In a demo it is drawn here, since nothing may leave the device. */
export async function renderLabelaryPreviewDataUrl(
  zpl: string,
  labelSize: string,
  kind: LabelPreviewKind,
): Promise<string> {
  if (isLocalDemoActive()) return localDemoLabelPreview(zpl);
  if (!buildSettings.LABEL_PREVIEW_URL) throw new Error('Label previews are not set up.');

  const sent = device.http.fetch(buildLabelaryRenderUrl(zpl, labelSize, kind), {
    method: 'POST',
    headers: { Accept: 'image/png', 'Content-Type': 'application/x-www-form-urlencoded' },
    body: declareUtf8(zpl),
  });
  const reply = await waitAtMost(WAIT_MS.staff, sent);
  if (reply.ok) return `data:image/png;base64,${uint8ToBase64(new Uint8Array(await reply.arrayBuffer()))}`;
  // Without the service's own words, its status is told.
  const reason = await reply.text().catch(() => '');
  throw new Error(reason.trim() || `Label preview service returned ${reply.status}.`);
}
