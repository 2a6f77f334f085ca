import { isBarcodeLabel } from '../label-kind';
import type { CannabisLabelJob } from '../label.types';
import { FOUR_INCHES, isStripAtFrameLeft } from '../stock/label-stock';
import { graphicField, quarterTurned } from '../zpl/bitmap';
import { beforeEnd } from '../zpl/fields';
import { rotateLandscapeZplForGoDex } from '../zpl/turning';
import { ELK_TARN_LOGO, ELK_TARN_LOGO_MARGIN, ELK_TARN_LOGO_SIZE } from './brandings';
import { createFittedCannabisZpl } from './fitted-cannabis';
import { turnUniversalSymbolMarkers } from './universal-symbol';

/** The fitted label lying down, with the logo in the reserved strip. With a GoDEX head it is turned onto it. */
export function createElkTarnZpl(
  job: CannabisLabelJob,
  stockWidth: number,
  head: number | undefined,
  fittedLabel = createFittedCannabisZpl,
): string {
  const shortSide = head ?? stockWidth;
  const stripAtLeft = isStripAtFrameLeft(job.stockProfile, head !== undefined);
  const unbranded: CannabisLabelJob = {
    ...job,
    universalSymbolCorner: 'top-right',
    stockProfile: job.stockProfile && {
      ...job.stockProfile,
      branding: undefined,
      corner: stripAtLeft ? 'top-left' : 'top-right',
    },
  };
  const body = fittedLabel(unbranded, FOUR_INCHES, shortSide, isBarcodeLabel(job.content));

  const inset = ELK_TARN_LOGO_SIZE + ELK_TARN_LOGO_MARGIN;
  const x = stripAtLeft ? ELK_TARN_LOGO_MARGIN : FOUR_INCHES - inset;
  const y = shortSide - inset;
  if (head === undefined) return beforeEnd(body, graphicField(x, y, ELK_TARN_LOGO));
  // Left where it was, the symbol would lie beyond the head.
  const turned = turnUniversalSymbolMarkers(rotateLandscapeZplForGoDex(body, head));
  return beforeEnd(turned, graphicField(y, x, quarterTurned(ELK_TARN_LOGO)));
}
