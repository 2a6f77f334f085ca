import { CANNABIS_COMPLIANCE_LINES } from '../compliance-lines';
import { textField } from '../zpl/fields';
import type { FittedLabelSection } from '../zpl/fitted-layout';

export function warningSections(font: number, emphasisFont: number): FittedLabelSection[] {
  return CANNABIS_COMPLIANCE_LINES.map(({ text, emphasis }) => ({
    text,
    font: emphasis ? emphasisFont : font,
    minimum: emphasis ? 11 : 9,
    gap: 1,
    shrinkFirst: true,
  }));
}

/** The warnings at fixed places, wrapped by the printer; `y` comes back below them. */
export function addCannabisComplianceBlock(
  zpl: string,
  x: number,
  top: number,
  width: number,
  font: number,
  emphasisFont: number,
): { zplData: string; y: number } {
  const gap = Math.max(1, Math.round(font * 0.16));
  let zplData = zpl;
  let y = top;
  for (const { text, lines, emphasis } of CANNABIS_COMPLIANCE_LINES) {
    const height = emphasis ? emphasisFont : font;
    zplData += textField(x, y, height, text, { width, lines });
    y += lines * (height + gap) + gap;
  }
  return { zplData, y };
}
