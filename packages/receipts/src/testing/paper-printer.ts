// A printer that reads bytes as the command references say, sharing nothing with the encoders.

/** Runs of text, and every command in words between them. An unknown command throws. */
export function printOnPaper(bytes: Uint8Array, protocol: 'escpos' | 'starline'): string[] {
  const paper: string[] = [];
  // The position of the next unread byte. It moves only in take, so the command readers can't
  // disagree about where they are.
  let at = 0;
  let text = '';
  // Kept between commands, because one command stores the code's content and a later one prints
  // it.
  let storedQr = '';
  let hasWindows1252 = false;

  // Throws when a command is cut short, before moving on. Copying into a Buffer provides the
  // number readers used below.
  const take = (count: number) => {
    if (at + count > bytes.length) throw new Error('The bytes end inside a command.');
    at += count;
    return Buffer.from(bytes.subarray(at - count, at));
  };
  const byte = () => take(1).readUInt8();
  // Reads a two-byte length, low byte first, and then that many bytes: 3 and 0 mean three bytes
  // follow.
  const counted = () => take(take(2).readUInt16LE());

  // Returns undefined for a command that is understood but leaves nothing on the paper. Whatever
  // isn't recognized reaches the throw at the end.
  function escPosCommand(name: string): string | undefined {
    switch (name) {
      case 'ESC t':
        hasWindows1252 = byte() === 16;
        return undefined;
      case 'ESC d':
        return `<feed ${byte()}>`;
      case 'ESC r':
        return byte() === 1 ? '<red>' : '<black>';
      case 'ESC p':
        return `<drawer ${take(3).join(' ')}>`;
      case 'GS !': {
        const size = byte();
        // The high four bits hold the width and the low four the height, each less one. A byte of
        // 16 gives 2x1.
        return `<size ${(size >> 4) + 1}x${(size & 15) + 1}>`;
      }
      case 'GS V':
        return byte() === 1 ? '<cut>' : '<full cut>';
      case 'GS (': {
        if (byte() !== 107) break;
        const body = counted();
        // The content begins after three bytes of header. Other operations in this family are read
        // in full and leave no mark.
        if (body[1] === 80) storedQr = body.subarray(3).toString();
        return body[1] === 81 ? `<qr ${storedQr}>` : undefined;
      }
    }
    throw new Error(`Unknown ESC/POS command ${name}`);
  }

  function starLineCommand(name: string): string | undefined {
    switch (name) {
      case 'ESC R':
      case 'ESC  ':
        // The country's characters, and the space between characters.
        take(1);
        return undefined;
      case 'ESC E':
        return '<bold>';
      case 'ESC F':
        return '<plain>';
      case 'ESC b': {
        take(4);
        let code = '';
        // The data has no length in front and runs until byte 30. If that byte never comes, take
        // throws at the end of the input.
        for (let next = byte(); next !== 30; next = byte()) code += String.fromCharCode(next);
        // A percent sign travels as "%0" in the barcode data, so the pair is turned back into one.
        return `<barcode ${code.replaceAll('%0', '%')}>`;
      }
      case 'ESC 4':
        return '<red>';
      case 'ESC 5':
        return '<black>';
      case 'ESC h':
        return `<height ${byte() + 1}>`;
      case 'ESC W':
        return `<width ${byte() + 1}>`;
      case 'ESC d':
        return byte() === 3 ? '<cut>' : '<other cut>';
      case 'ESC \u0007':
        return `<drawer ${take(3).join(' ')}>`;
      case 'ESC \u001d': {
        const family = take(1).toString();
        if (family === 'a') return `<align ${['left', 'center', 'right'][byte()]}>`;
        if (family === 't') {
          hasWindows1252 = byte() === 32;
          return undefined;
        }
        const operation = family + take(1).toString();
        if (operation === 'yP') return `<qr ${storedQr}>`;
        // Printing takes no arguments and has returned already. The others carry two bytes, and
        // storing the content adds a counted block after them.
        take(2);
        if (operation === 'yD') storedQr = counted().toString();
        return undefined;
      }
    }
    throw new Error(`Unknown Star Line command ${name}`);
  }

  while (at < bytes.length) {
    const lead = byte();
    if (lead !== 27 && lead !== 29) {
      // Byte 0x95 is a bullet only in Windows-1252. Without that page selected it stays the raw
      // character, so a forgotten selection shows in the output.
      text += hasWindows1252 && lead === 0x95 ? '•' : String.fromCharCode(lead);
      continue;
    }
    const name = `${lead === 27 ? 'ESC' : 'GS'} ${String.fromCharCode(byte())}`;
    const read = protocol === 'escpos' ? escPosCommand : starLineCommand;
    const event = name === 'ESC @' ? '<reset>' : read(name);
    // A silent command doesn't end the run of text, so words on both sides of it come out as one
    // piece.
    if (!event) continue;
    // The text gathered so far precedes the command that ended it. Empty runs are removed at the
    // end.
    paper.push(text, event);
    text = '';
  }
  return [...paper, text].filter(Boolean);
}
