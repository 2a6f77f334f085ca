import { ELK_TARN_LOGO_ROWS } from '../art/elk-tarn-logo-rows';
import { ELM_COVE_LOGO_ROWS } from '../art/elm-cove-logo-rows';
import { graphicField, quarterTurned, type Bitmap } from '../zpl/bitmap';
import { beforeEnd, textField } from '../zpl/fields';
import { turnFields } from '../zpl/turning';

export const ELK_TARN_LOGO_SIZE = 88;
export const ELK_TARN_LOGO_HEX = ELK_TARN_LOGO_ROWS.join('');
export const ELK_TARN_LOGO: Bitmap = { width: ELK_TARN_LOGO_SIZE, height: ELK_TARN_LOGO_SIZE, hex: ELK_TARN_LOGO_HEX };
/** From the label's two nearest edges. */
export const ELK_TARN_LOGO_MARGIN = 20;

export const ELM_COVE_LOGO_WIDTH = 160;
export const ELM_COVE_LOGO_HEIGHT = 160;
/** Not used in the app. */
export const ELM_COVE_LOGO_BYTES_PER_ROW = 20;
export const ELM_COVE_LOGO_HEX = ELM_COVE_LOGO_ROWS.join('');

const ELM_COVE_LOGO_B = quarterTurned(
  quarterTurned({ width: ELM_COVE_LOGO_WIDTH, height: ELM_COVE_LOGO_HEIGHT, hex: ELM_COVE_LOGO_HEX }),
);
/** As it is printed: turned by a half. */
export const ELM_COVE_LOGO_B_HEX = ELM_COVE_LOGO_B.hex;

export const ELM_COVE = {
  captions: ['Follow us on IG', '@elmcove'],
  /** A store whose name comes to this, in lower-case letters and digits, gets the branding without asking. */
  storeKey: 'duzorovazedozave',
  distributor: 'ELM COVE FARM STALL',
} as const;

/** For a label that is already turned onto the head. */
export function appendCorbelleElmCoveBranding(document: string, printWidth: number): string {
  const across = printWidth - ELM_COVE_LOGO_WIDTH - 14;
  const along = 35;
  const captions = ELM_COVE.captions.map((text, row) =>
    textField(along, across - 42 + 20 * row, 15, text, { width: ELM_COVE_LOGO_HEIGHT, alignment: 'C' }),
  );
  return beforeEnd(document, turnFields(captions.join('')) + graphicField(across, along, ELM_COVE_LOGO_B));
}
