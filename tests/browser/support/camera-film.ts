import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, writeBarcode, type WriterOptions } from 'zxing-wasm/writer';

const [WIDTH, HEIGHT] = [1280, 720];

/** Writes a film of one still barcode to `path`, which must end in ".y4m", for the `camera` of `startApp`. */
export async function writeCameraFilm(path: string, text: string, format: WriterOptions['format']): Promise<void> {
  // Its own file, or the library would ask the internet.
  const wasm = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } });
  const { symbol, error } = await writeBarcode(text, { format });
  if (error) throw new Error(error);

  const isSquare = symbol.width === symbol.height;
  const across = Math.floor((isSquare ? 500 : 1000) / symbol.width);
  const down = isSquare ? across : Math.floor(400 / symbol.height);
  // Brightness first, then two quarter-sized planes without any colour.
  const frame = Buffer.alloc(WIDTH * HEIGHT * 1.5, 128).fill(235, 0, WIDTH * HEIGHT);
  for (let y = 0; y < symbol.height * down; y++) {
    for (let x = 0; x < symbol.width * across; x++) {
      const isDark = symbol.data[Math.floor(y / down) * symbol.width + Math.floor(x / across)] === 0;
      if (isDark) frame[(y + 110) * WIDTH + x + 140] = 16;
    }
  }
  writeFileSync(
    path,
    Buffer.concat([Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\nFRAME\n`), frame]),
  );
}
