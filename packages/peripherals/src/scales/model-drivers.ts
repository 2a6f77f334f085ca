import { createPollingScaleDriver, type NetworkScaleDriver, type ScaleDialect } from './scale-driver';
import { parseAndFxLine, parseOhausScoutLine } from './scale-lines';
import { AND_FX_1200IN_MODEL, OHAUS_SCOUT_PORT } from './scale-models';
import type { ScaleTransport } from './scale-transport';

const OHAUS_SCOUT_ETHERNET: ScaleDialect = {
  portRefusal: (port) => (port === OHAUS_SCOUT_PORT ? null : 'Ohaus Scout port must be 9761.'),
  // "0P" ends automatic printing, so that the scale answers only when asked.
  openingCommands: ['0P', 'IP'],
  weightCommand: 'IP',
  parse: parseOhausScoutLine,
};

const AND_FX_ETHERNET: ScaleDialect = {
  portRefusal: (port) =>
    Number.isInteger(port) && port >= 1 && port <= 65535 ? null : 'Scale port must be between 1 and 65535.',
  openingCommands: ['Q'],
  weightCommand: 'Q',
  parse: parseAndFxLine,
};

/** A fresh driver of the model. An unknown model is taken for the Ohaus. */
export function createNetworkScaleDriver(model: unknown, transport: ScaleTransport): NetworkScaleDriver {
  return createPollingScaleDriver(model === AND_FX_1200IN_MODEL ? AND_FX_ETHERNET : OHAUS_SCOUT_ETHERNET, transport);
}
