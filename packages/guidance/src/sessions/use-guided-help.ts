import { useStore } from '@brivel/core';
import type { GuidanceAction } from '@brivel/records';
import { useEffect, useState } from 'react';
import { isCatalogCompatible } from '../rules/availability';
import { createGuidedHelp } from './guided-help';
import type { DeviceActionRunner, GuidedHelpParts } from './guided-help.types';
import { guidanceStorageKey } from './scope';

const areSame = (a: GuidedHelpParts, b: GuidedHelpParts): boolean =>
  guidanceStorageKey(a.scope) === guidanceStorageKey(b.scope) &&
  a.online === b.online &&
  a.api === b.api &&
  a.storage === b.storage &&
  a.bundledCatalog === b.bundledCatalog;

/**
 * Other inputs get a new engine in the very render that brings them. Were `loading` set by an effect, the screen could
 * start its guide before the progress has been read, and the service would get a second session.
 */
function useEngine(parts: GuidedHelpParts) {
  const [held, hold] = useState(() => ({ parts, engine: createGuidedHelp(parts) }));
  if (areSame(held.parts, parts)) return held.engine;
  const engine = createGuidedHelp(parts);
  hold({ parts, engine });
  return engine;
}

export function useGuidedHelp({
  runDeviceAction,
  ...parts
}: GuidedHelpParts & { readonly runDeviceAction: DeviceActionRunner }) {
  const engine = useEngine(parts);
  useEffect(() => engine.open(), [engine]);
  const { progress, ...state } = useStore(engine, (whole) => whole);
  const { session, catalog, context } = state;

  return {
    ...state,
    /** Archived ones too. */
    sessions: [...progress.values()].map((entry) => entry.session),
    findings: session ? [...session.findings, ...session.observations] : [],
    compatible: isCatalogCompatible(catalog, context),
    /** Another function after every change of the inputs. */
    start: engine.start,
    refresh: engine.refresh,
    update: engine.update,
    diagnose: engine.diagnose,
    beginDeviceAction: (action: GuidanceAction) => engine.beginDeviceAction(action, runDeviceAction),
    confirmObservation: engine.confirmObservation,
  };
}
