import type { GuidanceResourceIds } from '@brivel/api';
import { findStep, type MobileGuidance } from '@brivel/guidance';
import type { GuidanceSession, GuideDefinition, GuideStep } from '@brivel/records';
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';

/** What the parts of the guide screen are about. */
export interface OpenGuide {
  readonly help: MobileGuidance;
  readonly guide: GuideDefinition;
  readonly session: GuidanceSession;
  readonly step: GuideStep;
}

/** Starts the guide once after each load, and has the service check each step whenever it comes into view. */
export function useGuideSession(
  help: MobileGuidance,
  guide: GuideDefinition | undefined,
  resourceIds?: GuidanceResourceIds,
): OpenGuide | null {
  const { loading, busy, online, context, start, diagnose } = help;
  const started = useRef<{ start: MobileGuidance['start']; key: string }>(null);
  const diagnosed = useRef('');
  const isFocused = useIsFocused();
  // The screen may be sent on to another guide while the last one's session is still the current one.
  const session = help.session?.guideId === guide?.id ? help.session : null;
  const step = guide && (findStep(guide, session?.currentStepId) ?? findStep(guide, guide.entryStepId));

  useEffect(() => {
    if (!guide || loading || busy) return;
    // Every load brings its own `start`, so it stands for the scope and the connection.
    const startKey = `${guide.id}:${guide.version}`;
    if (started.current?.start !== start || started.current.key !== startKey) {
      started.current = { start, key: startKey };
      diagnosed.current = '';
      void start(guide);
      return;
    }
    if (!isFocused) {
      // Back from the settings, the old findings may no longer be true.
      diagnosed.current = '';
      return;
    }
    if (!session || !step || !online || !context) return;
    const diagnosisKey = `${session.id}:${step.id}`;
    if (diagnosed.current === diagnosisKey) return;
    diagnosed.current = diagnosisKey;
    void diagnose(resourceIds);
  }, [guide, loading, busy, start, isFocused, session, step, online, context, diagnose, resourceIds]);

  return guide && session && step ? { help, guide, session, step } : null;
}
