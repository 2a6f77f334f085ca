export const MAX_SCALE_FRAME_CHARACTERS = 4096;
export const MAX_SCALE_CHUNK_CHARACTERS = 65536;

/** Makes lines of what a socket delivers. The limits keep a peer that never ends a line from filling the memory. */
export interface ScaleLineFramer {
  /** The lines that this text completes, without the blank ones. Throws beyond a limit. */
  push(text: string): string[];
  reset(): void;
}

export function createScaleLineFramer(): ScaleLineFramer {
  let pending = '';
  return {
    push(text) {
      const begun = pending;
      pending = '';
      if (text.length > MAX_SCALE_CHUNK_CHARACTERS)
        throw new Error('Scale response chunk exceeds the supported limit.');
      const lines = (begun + text).split(/[\r\n]/);
      if (lines.some((line) => line.length > MAX_SCALE_FRAME_CHARACTERS)) {
        throw new Error('Scale response frame exceeds the supported limit.');
      }
      pending = lines.pop() ?? '';
      return lines.filter((line) => line.trim());
    },
    reset() {
      pending = '';
    },
  };
}
