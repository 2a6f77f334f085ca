/*
 * Reads the model and availability out of an option entry in either shape, so that completing a
 * payload from the menu and parsing it agree on ids.
 */
import { isRecord, withoutAbsent, type UnknownRecord } from '@brivel/core/values';

// A variant or an add-on comes flat, or as a link that wraps its model.

export function variantModelOf(entry: UnknownRecord): UnknownRecord {
  return isRecord(entry.variantModel) ? entry.variantModel : entry;
}

/**
 * NaN when neither the model nor the link has an id; callers drop it with a `> 0` test.
 */
export function variantModelIdOf(entry: UnknownRecord): number {
  return Number(variantModelOf(entry).id ?? entry.id);
}

export function addonModelOf(entry: UnknownRecord): UnknownRecord {
  return isRecord(entry.addOnModel) ? entry.addOnModel : entry;
}

export interface ParsedAvailability {
  active: boolean;
  catalogActive?: boolean;
  snoozeActiveUntil?: string;
}

/**
 * Only an explicit `false` makes an entry inactive.
 */
export function parseAvailability({ active, catalogActive, snoozeActiveUntil }: UnknownRecord): ParsedAvailability {
  return withoutAbsent({
    active: active !== false,
    catalogActive: typeof catalogActive === 'boolean' ? catalogActive : undefined,
    snoozeActiveUntil: typeof snoozeActiveUntil === 'string' ? snoozeActiveUntil : undefined,
  });
}
