// The renderer is megabytes, and most counters never draw a label.
const renderer = () => import('@brivel/printing/testing/drawn-label');

export interface Inches {
  readonly width: number;
  readonly length: number;
}

const DOTS_PER_INCH = 203;
const USUAL_STOCK: Inches = { width: 2.25, length: 4 };

/** The first label as a PNG: of the given size, else of its own, else of the usual stock. */
export async function labelPicture(zpl: string, size?: Inches): Promise<Uint8Array> {
  const dots = (side: keyof Inches, command: RegExp) =>
    Number(size ? size[side] * DOTS_PER_INCH : (command.exec(zpl)?.[1] ?? USUAL_STOCK[side] * DOTS_PER_INCH));
  return (await renderer()).drawLabelOn(zpl, dots('width', /\^PW(\d+)/), dots('length', /\^LL(\d+)/));
}

/** What a scanner reads from the printed label. */
export async function codesOnLabel(zpl: string): Promise<string[]> {
  return (await renderer()).scanLabel(await labelPicture(zpl));
}
