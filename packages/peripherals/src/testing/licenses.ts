const MADE_UP_DRIVER = {
  DAQ: 'T0001234',
  DCS: 'MIDDLETON',
  DAC: 'ANA',
  DAD: 'DAVID',
  DBB: '01151990',
  DBA: '01152099',
  DBC: '2',
  DAG: '12 HIDDEN HILLS RD',
  DAI: 'TAOS',
  DAJ: 'NM',
  DAK: '875710000',
};

/** The text in the barcode of a made-up person's licence. An empty value leaves its element out. */
export function licenseText(elements: Record<string, string> = {}): string {
  const lines = Object.entries({ ...MADE_UP_DRIVER, ...elements }).flatMap(([code, value]) =>
    value ? code + value : [],
  );
  return `@\n\u001e\rANSI 636009100001DL00310278DL${lines.join('\n')}\r`;
}
