import type { ScaleDialect } from './scale-driver';
import { parseAndFxLine, parseOhausScoutLine } from './scale-lines';

export const OHAUS_SCOUT_MODEL = 'OHAUS_SCOUT_SJX1502NE';
export const OHAUS_SCOUT_PORT = 9761;
export const AND_FX_1200IN_MODEL = 'AND_FX_1200IN';
export const AND_FX_1200IN_PORT = 10001;

interface ScaleModelFacts extends ScaleDialect {
  /** As the service and the device's copy store it. */
  readonly id: string;
  readonly name: string;
  readonly port: number;
  /** What the shop must have besides the scale, in a sentence for the settings. */
  readonly requirement?: string;
}

/** Every model that the app can weigh with, in the settings' order. A record with an unknown model means the first. */
export const SCALE_MODELS = [
  {
    id: OHAUS_SCOUT_MODEL,
    name: 'Ohaus Scout SJX1502N-E',
    port: OHAUS_SCOUT_PORT,
    portRefusal: (port) => (port === OHAUS_SCOUT_PORT ? null : 'Ohaus Scout port must be 9761.'),
    // "0P" ends automatic printing, so that the scale answers only when asked.
    openingCommands: ['0P', 'IP'],
    weightCommand: 'IP',
    parse: parseOhausScoutLine,
  },
  {
    id: AND_FX_1200IN_MODEL,
    name: 'A&D FX-1200iN',
    port: AND_FX_1200IN_PORT,
    requirement:
      'Requires the A&D FXi-08 Ethernet interface (or a compatible serial-to-Ethernet adapter) on the same network.',
    portRefusal: (port) =>
      Number.isInteger(port) && port >= 1 && port <= 65535 ? null : 'Scale port must be between 1 and 65535.',
    openingCommands: ['Q'],
    weightCommand: 'Q',
    parse: parseAndFxLine,
  },
] as const satisfies readonly ScaleModelFacts[];

export type ScaleModel = (typeof SCALE_MODELS)[number]['id'];

const knownModel = (model: unknown) => SCALE_MODELS.find(({ id }) => id === model);

export const isScaleModel = (value: unknown): value is ScaleModel => knownModel(value) !== undefined;
export const scaleModelFacts = (model: unknown): ScaleModelFacts => knownModel(model) ?? SCALE_MODELS[0];
export const scaleModelName = (model: unknown): string => scaleModelFacts(model).name;
export const defaultScalePort = (model: unknown): number => scaleModelFacts(model).port;
