import { inflateSync } from 'node:zlib';

/** By a PNG's colour type: grey, colour, grey with opacity, colour with opacity. */
const CHANNELS: Readonly<Record<number, number>> = { 0: 1, 2: 3, 4: 2, 6: 4 };

function pixelData(png: Buffer): Buffer {
  const parts: Buffer[] = [];
  for (let at = 8; at < png.length; at += png.readUInt32BE(at) + 12) {
    if (png.toString('latin1', at + 4, at + 8) === 'IDAT')
      parts.push(png.subarray(at + 8, at + 8 + png.readUInt32BE(at)));
  }
  return inflateSync(Buffer.concat(parts));
}

/** Each row holds only its difference from one of five predictions. */
function predicted(filter: number, left: number, above: number, corner: number): number {
  const distance = (value: number) => Math.abs(left + above - corner - value);
  const nearest = [above, corner].reduce((best, next) => (distance(next) < distance(best) ? next : best), left);
  return [0, left, above, (left + above) >> 1, nearest][filter] ?? 0;
}

/** A PNG as a thermal printer takes it: one bit a dot, set where the picture is dark. */
export function monochromeOf(png: Buffer): { width: number; height: number; bytes: Buffer } {
  const channels = CHANNELS[png[25] ?? -1];
  if (png.toString('latin1', 1, 4) !== 'PNG' || png[24] !== 8 || png[28] !== 0 || !channels) {
    throw new Error('The test service takes only a PNG of 8 bits a channel, without palette or interlacing.');
  }
  const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)];
  const data = pixelData(png);
  const [stride, rowBytes] = [width * channels + 1, Math.ceil(width / 8)];
  const bytes = Buffer.alloc(rowBytes * height);

  let above: Buffer = Buffer.alloc(0);
  for (let y = 0; y < height; y++) {
    const row = data.subarray(y * stride + 1, (y + 1) * stride);
    for (const [at, difference] of row.entries()) {
      row[at] =
        difference +
        predicted(data.readUInt8(y * stride), row[at - channels] ?? 0, above[at] ?? 0, above[at - channels] ?? 0);
    }
    for (let x = 0; x < width; x++) {
      const pixel = [...row.subarray(x * channels, (x + 1) * channels)];
      const opacity = channels % 2 === 0 ? (pixel.pop() ?? 0) : 255;
      const darkness = 255 - pixel.reduce((sum, value) => sum + value) / pixel.length;
      const at = y * rowBytes + (x >> 3);
      if ((darkness * opacity) / 255 > 127) bytes[at] = bytes.readUInt8(at) | (0x80 >> (x & 7));
    }
    above = row;
  }
  return { width, height, bytes };
}
