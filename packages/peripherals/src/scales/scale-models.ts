export const OHAUS_SCOUT_MODEL = 'OHAUS_SCOUT_SJX1502NE';
export const OHAUS_SCOUT_PORT = 9761;
export const OHAUS_SCOUT_CAPACITY_GRAMS = 1500;

export const AND_FX_1200IN_MODEL = 'AND_FX_1200IN';
export const AND_FX_1200IN_PORT = 10001;
export const AND_FX_1200IN_CAPACITY_GRAMS = 1220;

export type ScaleModel = typeof OHAUS_SCOUT_MODEL | typeof AND_FX_1200IN_MODEL;

export function isScaleModel(value: unknown): value is ScaleModel {
  return value === OHAUS_SCOUT_MODEL || value === AND_FX_1200IN_MODEL;
}

export function scaleModelName(model: unknown): string {
  return model === AND_FX_1200IN_MODEL ? 'A&D FX-1200iN' : 'Ohaus Scout SJX1502N-E';
}

export function defaultScalePort(model: unknown): number {
  return model === AND_FX_1200IN_MODEL ? AND_FX_1200IN_PORT : OHAUS_SCOUT_PORT;
}
