/** The clock and the random source that new line ids are made from. */
export interface LineIdSource {
  now(): number;
  random(): number;
}

const systemLineIdSource: LineIdSource = { now: () => Date.now(), random: () => Math.random() };

export function randomCharacters(count: number, source: LineIdSource = systemLineIdSource): string {
  const fraction = source.random().toString(36).slice(2);
  return fraction.slice(0, count).padEnd(count, '0');
}

/** The prefix, the time and some random characters, joined by "_". */
export function newLineId(prefix: string, randomLength: number, source: LineIdSource = systemLineIdSource): string {
  return `${prefix}_${source.now()}_${randomCharacters(randomLength, source)}`;
}
