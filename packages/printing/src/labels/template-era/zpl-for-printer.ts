// The labels as they were when templates were first approved: always 203 dpi, without licence line or universal symbol.
// Only the template renderer uses them. Names repeat those of today's builders, so this folder is never re-exported.
import { createElkTarnZpl } from '../cannabis/elk-tarn-label';
import { createElmCoveZpl, isElmCoveLabel } from '../cannabis/elm-cove-label';
import { createFixedCannabisZpl } from '../cannabis/fixed-cannabis';
import { isBarcodeLabel, labelOf, type Label } from '../label-kind';
import { goDexPrintHeadWidthDots, isNamedGoDex } from '../label-printer';
import type { CannabisLabelContent, CannabisLabelJob, LabelJob, StoredPrinter } from '../label.types';
import { FOUR_INCHES, LABEL_STOCKS, labelSizeOf, labelStockOf, type LabelStock } from '../stock/label-stock';
import { fittedTextLayout } from '../text/fitted-text';
import { buildZplFromJobRaw } from '../zpl-by-size';
import { rotateLandscapeZplForGoDex, turnLabels } from '../zpl/turning';
import { createFittedCannabisZpl, createFittedLabelLayout, createSmallCannabisLabelSet } from './fitted-layouts';
import { createLandscapeTextZpl } from './landscape-text';
import { createWideCannabisZpl } from './wide-cannabis';

type ProductLabel = Exclude<Label, { kind: 'coupon' }>;

const withoutLicense = (content: CannabisLabelContent): CannabisLabelContent => ({
  ...content,
  basicInfo: { restaurantName: content.basicInfo?.restaurantName },
});

function productLabelOf(job: LabelJob): ProductLabel {
  const label = labelOf(job.content);
  if (label.kind === 'coupon') throw new Error('Coupon labels use the promotional label renderer.');
  return label.kind === 'cannabis' ? { kind: 'cannabis', content: withoutLicense(label.content) } : label;
}

export function buildZplForPrinter(job: LabelJob, printer?: StoredPrinter | null): string {
  const label = productLabelOf(job);
  if (label.kind === 'cannabis' && job.mediaLayout === 'legacy-landscape-2x3' && job.labelSize === '2x3') {
    const { across, along } = LABEL_STOCKS['2x3'];
    const cannabis = { ...job, content: label.content };
    return isBarcodeLabel(label.content)
      ? createFittedCannabisZpl(cannabis, across, along, true)
      : createFittedCannabisZpl(cannabis, along, across);
  }

  const stock = labelStockOf(labelSizeOf(job) || '2x3');
  if (!stock) return onUnknownStock(job, label);

  const head = printer && isNamedGoDex(printer) ? goDexPrintHeadWidthDots(printer, stock.across) : undefined;
  const liesDown = stock.along === FOUR_INCHES && job.stockProfile?.orientation !== 'portrait';
  if (!liesDown || !(job.stockProfile?.enabled || head !== undefined)) {
    return fittedLabel(job, label, stock, head ?? stock.across, printer != null);
  }
  return label.kind === 'cannabis'
    ? wideCannabisLabel({ ...job, content: label.content }, stock.across, head)
    : createLandscapeTextZpl(label, job.stockProfile, head, stock.across);
}

function onUnknownStock(job: LabelJob, { kind, content }: ProductLabel): string {
  if (kind !== 'cannabis') return buildZplFromJobRaw(job);
  return isBarcodeLabel(content)
    ? createFittedCannabisZpl({ ...job, content }, 800, 2000, true)
    : createFixedCannabisZpl(content);
}

function fittedLabel(job: LabelJob, label: ProductLabel, stock: LabelStock, head: number, hasPrinter: boolean): string {
  const isPortrait = job.stockProfile?.orientation === 'portrait';
  const [short, long] = [Math.min(head, stock.along), Math.max(head, stock.along)];
  const [width, length] = isPortrait ? [short, long] : [long, short];
  const stockProfile = stock.along === FOUR_INCHES ? job.stockProfile : undefined;

  let zpl: string;
  if (label.kind === 'cannabis') {
    const copy = { ...job, content: label.content, stockProfile };
    const barcodeKind = isBarcodeLabel(label.content);
    zpl =
      stock === LABEL_STOCKS['2x1'] && !barcodeKind
        ? createSmallCannabisLabelSet(copy, width, length)
        : createFittedCannabisZpl(copy, width, length, barcodeKind);
  } else {
    zpl = createFittedLabelLayout(fittedTextLayout(label, stockProfile, width, length));
  }
  return width !== head && (hasPrinter || isPortrait) ? turnLabels(zpl, head, stock.along) : zpl;
}

function wideCannabisLabel(job: CannabisLabelJob, stockWidth: number, head: number | undefined): string {
  const profile = job.stockProfile;
  if (profile?.branding === 'elk-tarn') return createElkTarnZpl(job, stockWidth, head, createFittedCannabisZpl);
  if (head === undefined) return createWideCannabisZpl(job, FOUR_INCHES, stockWidth);
  if (profile && isElmCoveLabel(job, stockWidth)) {
    return createElmCoveZpl({ ...job, stockProfile: { ...profile, clearanceInches: 1, universalSymbol: 'off' } }, head);
  }
  return rotateLandscapeZplForGoDex(createWideCannabisZpl(job, FOUR_INCHES, head, true), head);
}
