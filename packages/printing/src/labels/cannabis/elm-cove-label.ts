import { textOf } from '@brivel/core/values';
import { CANNABIS_COMPLIANCE_LINES } from '../compliance-lines';
import type { CannabisLabelContent, CannabisLabelJob } from '../label.types';
import { clearanceDots, FOUR_INCHES } from '../stock/label-stock';
import { dt2xCode128Barcode } from '../zpl/code128';
import { END_OF_LABEL, fittedHeader, textField } from '../zpl/fields';
import { turnFields } from '../zpl/turning';
import { wrapCorbelleLabelText } from '../zpl/word-wrap';
import { appendCorbelleElmCoveBranding, ELM_COVE } from './brandings';
import { cannabisFields } from './field-texts';
import { symbolCornerOf } from './symbol-slot';
import { universalSymbolMarker, universalSymbolSize } from './universal-symbol';

const MARGIN = 14;
const TOP = 12;
const LAST_STEP = 14;

/** The warnings run on in four paragraphs, as the twelve lines wouldn't fit the head at a size that can be read. */
const WARNING_PARAGRAPHS = [
  { from: 0, to: 1, emphasis: true },
  { from: 1, to: 4, emphasis: false },
  { from: 4, to: 6, emphasis: true },
  { from: 6, to: 12, emphasis: false },
].map(({ from, to, emphasis }) => ({
  text: CANNABIS_COMPLIANCE_LINES.slice(from, to)
    .map(({ text }) => text)
    .join(' '),
  emphasis,
}));

/** The logo needs the strip of 2.5x4 stock to be an inch or more, at the top right. */
export function isElmCoveLabel({ stockProfile: profile, content }: CannabisLabelJob, stockWidth: number): boolean {
  if (stockWidth !== 508 || !profile?.enabled || profile.corner !== 'top-right' || profile.clearanceInches < 1) {
    return false;
  }
  const storeKey = textOf(content.basicInfo?.restaurantName)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '');
  return profile.branding === 'corbelle-elm-cove' || storeKey === ELM_COVE.storeKey;
}

/** `gap` follows each line of a row, and `below` the whole row. */
function rowsAt(step: number, content: CannabisLabelContent) {
  const { name, cannabinoids, weight, lot, harvest, expiry, manufacturer, soldBy, licenseRows } =
    cannabisFields(content);
  // The warnings give way five steps before the rest.
  const row = (text: string, font: number, minimum: number, gap: number) => ({
    text,
    font: Math.max(minimum, font - Math.max(0, step - 5)),
    gap,
    below: 0,
  });
  return [
    row(name, name.length > 32 ? 26 : 32, 20, 3),
    row(`${cannabinoids.join('  ')}   Net Weight: ${weight}   Lot: ${lot}`, 18, 14, 2),
    row(`Harvest: ${harvest}   Exp Date: ${expiry}`, 18, 14, 2),
    row(`Manufactured by: ${manufacturer}`, 17, 13, 2),
    row(`Distributed by: ${soldBy || ELM_COVE.distributor}`, 17, 13, 3),
    ...licenseRows.map((text) => row(text, 17, 13, 3)),
    ...WARNING_PARAGRAPHS.map(({ text, emphasis }) => ({
      text,
      font: Math.max(12, 19 - step) + (emphasis ? 2 : 0),
      gap: 1,
      below: 2,
    })),
  ];
}

/** For a GoDEX head: laid out lying down, and turned. */
export function createElmCoveZpl(job: CannabisLabelJob, head: number): string {
  const x = MARGIN + clearanceDots(job.stockProfile);
  const size = symbolCornerOf(job) ? universalSymbolSize(head) : 0;
  const fullWidth = FOUR_INCHES - x - MARGIN;
  const besideSymbol = Math.min(fullWidth, FOUR_INCHES - size - 20 - x);

  for (let step = 0; step <= LAST_STEP; step++) {
    let fields = '';
    let y = TOP;
    for (const { text, font, gap, below } of rowsAt(step, job.content)) {
      const width = size > 0 && y < TOP + size + 4 ? besideSymbol : fullWidth;
      for (const line of wrapCorbelleLabelText(text, font, width)) {
        fields += textField(x, y, font, line, { width });
        y += font + gap;
      }
      y += below;
    }
    if (y > head - 72) continue;

    fields += dt2xCode128Barcode(cannabisFields(job.content).barcodeOrLot, x, head - 64, 34, fullWidth);
    const marker = size > 0 ? universalSymbolMarker({ x: TOP, y: FOUR_INCHES - size - 12, size, quarterTurns: 1 }) : '';
    return appendCorbelleElmCoveBranding(
      fittedHeader(head, FOUR_INCHES) + turnFields(fields) + marker + END_OF_LABEL,
      head,
    );
  }
  throw new Error(
    'The complete label content does not fit this printer. Shorten the product details or choose a wider printer.',
  );
}
