import { isRecord } from './unknown';

/** Reads constants as build settings: the member `placesApiKey` is the setting `PLACES_API_KEY`. */
export function readBuildConstants(constants: unknown): Record<string, string> {
  const settings: Record<string, string> = {};
  for (const [member, value] of Object.entries(isRecord(constants) ? constants : {})) {
    if (typeof value !== 'string' && typeof value !== 'number' && typeof value !== 'boolean') continue;
    settings[member.replace(/([a-z][0-9]*)([A-Z])/g, '$1_$2').toUpperCase()] = String(value);
  }
  return settings;
}
