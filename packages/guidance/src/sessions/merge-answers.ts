import type { GuidanceAnswers } from '@brivel/records';

export function changedAnswers(base: GuidanceAnswers, answers: GuidanceAnswers): GuidanceAnswers {
  return Object.fromEntries(Object.entries(answers).filter(([key, value]) => value !== base[key]));
}

/** A local change wins where the other side left the answer alone. The other side wins every conflict. */
export function mergeGuidanceAnswers(base: GuidanceAnswers, local: GuidanceAnswers, remote: GuidanceAnswers) {
  const answers = { ...remote };
  const conflicts: string[] = [];
  for (const [key, value] of Object.entries(changedAnswers(base, local))) {
    if (remote[key] !== base[key] && remote[key] !== value) conflicts.push(key);
    else answers[key] = value;
  }
  return { answers, conflicts };
}
