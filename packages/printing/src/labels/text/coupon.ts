import { goDexHeadOf } from '../label-printer';
import type { CouponLabelContent, LabelJob, StoredPrinter } from '../label.types';
import { FOUR_INCHES, labelStockOf, landscapeReservedArea, uprightClearance } from '../stock/label-stock';
import { createFittedLabelLayout } from '../zpl/fitted-layout';
import { turnLabels } from '../zpl/turning';

const MARGIN = 16;

export function createCouponZpl(job: LabelJob<CouponLabelContent>, printer?: StoredPrinter | null): string {
  const stock = labelStockOf(job.labelSize);
  if (!stock) throw new Error('Choose a supported coupon label size.');

  const goDexHead = goDexHeadOf(printer, stock.across);
  const head = goDexHead ?? stock.across;
  const isPortrait = job.stockProfile?.orientation === 'portrait';
  const [short, long] = [Math.min(head, stock.along), Math.max(head, stock.along)];
  const [width, length] = isPortrait ? [short, long] : [long, short];

  const isFourInch = stock.along === FOUR_INCHES;
  const { top, bottom } = uprightClearance(isFourInch && isPortrait ? job.stockProfile : null);
  const body =
    isFourInch && !isPortrait
      ? landscapeReservedArea(job.stockProfile, MARGIN, goDexHead !== undefined)
      : { x: MARGIN, bodyWidth: width - 2 * MARGIN };

  const { businessName, name, offer, couponCode, terms, includeBarcode } = job.content;
  const zpl = createFittedLabelLayout({
    width,
    length,
    ...body,
    y: MARGIN + top,
    bottomMargin: MARGIN + bottom,
    sections: [
      { text: businessName, font: 22, minimum: 14, gap: 5 },
      { text: name, font: 32, minimum: 18, gap: 5 },
      { text: offer, font: 34, minimum: 18, gap: 6 },
      { text: `Code: ${couponCode}`, font: 24, minimum: 14, gap: 5 },
      ...terms.map((text) => ({ text, font: 18, minimum: 12, gap: 3 })),
    ],
    // The register's scanner tells a coupon from a product by this prefix.
    barcode: includeBarcode ? `BRIVEL-COUPON:${couponCode}` : '',
  });
  return width !== head && (printer || isPortrait) ? turnLabels(zpl, head, stock.along) : zpl;
}
