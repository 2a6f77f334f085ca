import type { CannabisLabelJob, SymbolCorner } from '../label.types';
import { beforeEnd } from '../zpl/fields';
import { createFittedLabelLayout, type FittedLabelLayoutInput, type Rectangle } from '../zpl/fitted-layout';
import { universalSymbolMarker, universalSymbolPlacementForJob, type UniversalSymbolSlot } from './universal-symbol';

/** None where the stock profile turns the symbol off. */
export function symbolCornerOf(job: CannabisLabelJob, forced?: SymbolCorner): SymbolCorner | undefined {
  const placement = universalSymbolPlacementForJob(job.stockProfile?.universalSymbol);
  return placement === 'off' ? undefined : (job.universalSymbolCorner ?? forced ?? placement);
}

export const squareOf = ({ x, y, size }: UniversalSymbolSlot): Rectangle => ({ x, y, width: size, height: size });

/** `extraFields` go before the symbol's marker. */
export function fittedWithSymbol(
  layout: FittedLabelLayoutInput,
  slot: UniversalSymbolSlot | undefined,
  extraFields = '',
): string {
  const document = createFittedLabelLayout({ ...layout, exclusion: slot && squareOf(slot) });
  return beforeEnd(document, extraFields + (slot ? universalSymbolMarker(slot) : ''));
}
