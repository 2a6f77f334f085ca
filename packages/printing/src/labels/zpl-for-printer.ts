import { createElkTarnZpl } from './cannabis/elk-tarn-label';
import { createElmCoveZpl, isElmCoveLabel } from './cannabis/elm-cove-label';
import { createFittedCannabisZpl } from './cannabis/fitted-cannabis';
import { createSmallCannabisLabelSet } from './cannabis/sticker-set';
import { materializeUniversalSymbol } from './cannabis/symbol-drawing';
import { turnUniversalSymbolMarkers } from './cannabis/universal-symbol';
import { createGoDexDt2xCannabisZpl, createWideCannabisZpl } from './cannabis/wide-cannabis';
import { isBarcodeLabel, labelOf, type Label } from './label-kind';
import {
  goDexHeadOf,
  hasTwoInchZebraHead,
  isGoDexLabelPrinter,
  labelPrintHeadWidthDots,
  resolveLabelPrinterDpi,
} from './label-printer';
import type { CannabisLabelJob, LabelJob, StoredPrinter, SymbolCorner } from './label.types';
import {
  FOUR_INCHES,
  fourInchStockWidthDots,
  LABEL_STOCKS,
  labelSizeOf,
  labelStockOf,
  type LabelStock,
} from './stock/label-stock';
import { createCouponZpl } from './text/coupon';
import { fittedTextLayout } from './text/fitted-text';
import { createLandscapeTextZpl, landscapeSections } from './text/landscape-text';
import { buildZplFromJobRaw } from './zpl-by-size';
import { createFittedLabelLayout } from './zpl/fitted-layout';
import { labelDpiScale, scaleZplForDpi } from './zpl/resolution';
import { turnLabels } from './zpl/turning';

type Printer = StoredPrinter | null | undefined;
type ProductLabel = Exclude<Label, { kind: 'coupon' }>;

const isGoDex = (printer: Printer) => printer != null && isGoDexLabelPrinter(printer);
const isPortrait = (job: LabelJob) => job.stockProfile?.orientation === 'portrait';

/**
 * What the printer is sent, in its own resolution. Without a printer a landscape label stays lying down, as a preview
 * shows it. Throws a sentence for the user when the content doesn't fit.
 */
export function buildZplForPrinter(job: LabelJob, printer?: Printer): string {
  const dpi = resolveLabelPrinterDpi(printer, job.stockProfile?.printerDpi);
  const zpl = materializeUniversalSymbol(scaleZplForDpi(layOut(job, printer), dpi), labelDpiScale(dpi));
  // ^MNY: separate labels, found by the gap between them.
  return isGoDex(printer) && fourInchStockWidthDots(labelSizeOf(job)) ? zpl.replace(/\^XA\n/g, '^XA\n^MNY\n') : zpl;
}

function layOut(job: LabelJob, printer: Printer): string {
  const label = labelOf(job.content);
  if (label.kind === 'coupon') return createCouponZpl({ ...job, content: label.content }, printer);

  const isLegacyLandscape = job.mediaLayout === 'legacy-landscape-2x3' && job.labelSize === '2x3';
  if (isLegacyLandscape && label.kind === 'cannabis' && !isGoDex(printer)) return buildZplFromJobRaw(job);

  const stock = labelStockOf(labelSizeOf(job) || '2x3');
  if (!stock) return buildZplFromJobRaw(job);

  const liesDown = stock.along === FOUR_INCHES && !isPortrait(job) && !hasTwoInchZebraHead(printer);
  return liesDown && (job.stockProfile?.enabled || isGoDex(printer))
    ? wideLabel(job, label, stock.across, goDexHeadOf(printer, stock.across))
    : fittedLabel(job, label, stock, printer);
}

/** The turn mirrors the frame across its diagonal, so the layout is told the corner that ends up as the wanted one. */
function cornerBeforeTurn({ universalSymbolCorner, stockProfile }: LabelJob): SymbolCorner {
  const corner = universalSymbolCorner ?? stockProfile?.universalSymbol;
  if (corner === 'bottom-left') return 'top-right';
  return corner === 'top-right' ? 'bottom-left' : 'bottom-right';
}

function fittedLabel(job: LabelJob, label: ProductLabel, stock: LabelStock, printer: Printer): string {
  const head = labelPrintHeadWidthDots(printer, stock.across);
  const [short, long] = [Math.min(head, stock.along), Math.max(head, stock.along)];
  const [width, length] = isPortrait(job) ? [short, long] : [long, short];
  const turned = width !== head && (printer != null || isPortrait(job));
  // Only 4-inch stock comes preprinted. On the others not even the symbol can be turned off.
  const stockProfile = stock.along === FOUR_INCHES ? job.stockProfile : undefined;

  let zpl: string;
  if (label.kind === 'cannabis') {
    const universalSymbolCorner = turned ? cornerBeforeTurn(job) : job.universalSymbolCorner;
    const copy: CannabisLabelJob = { ...job, content: label.content, stockProfile, universalSymbolCorner };
    const barcodeKind = isBarcodeLabel(label.content);
    zpl =
      stock === LABEL_STOCKS['2x1'] && !barcodeKind
        ? createSmallCannabisLabelSet(copy, width, length)
        : createFittedCannabisZpl(copy, width, length, barcodeKind);
  } else {
    zpl = createFittedLabelLayout(fittedTextLayout(label, stockProfile, width, length));
  }
  return turned ? turnUniversalSymbolMarkers(turnLabels(zpl, head, stock.along)) : zpl;
}

/** 4-inch stock along its long side. Only a GoDEX printer has a `head`, onto which the label is turned. */
function wideLabel(job: LabelJob, label: ProductLabel, stockWidth: number, head: number | undefined): string {
  if (label.kind !== 'cannabis') {
    const alignment = label.kind === 'plainText' ? 'C' : 'L';
    return createLandscapeTextZpl(landscapeSections(label), job.stockProfile, head, stockWidth, alignment);
  }
  const cannabis = { ...job, content: label.content };
  if (job.stockProfile?.branding === 'elk-tarn') return createElkTarnZpl(cannabis, stockWidth, head);
  if (head === undefined) return createWideCannabisZpl(cannabis, FOUR_INCHES, stockWidth);
  return isElmCoveLabel(cannabis, stockWidth)
    ? createElmCoveZpl(cannabis, head)
    : createGoDexDt2xCannabisZpl(cannabis, head);
}
