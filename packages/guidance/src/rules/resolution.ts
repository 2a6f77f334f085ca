import type { GuidanceFinding, GuideCompletionCheck, GuideDefinition } from '@brivel/records';

/** A time that can't be read is older than any other. */
export const timeOf = (text: string): number => Date.parse(text) || 0;

/** Of two with the same time, the earlier in the list. */
function newest(findings: readonly GuidanceFinding[]): GuidanceFinding | undefined {
  return [...findings].sort((a, b) => timeOf(b.checkedAt) - timeOf(a.checkedAt))[0];
}

function isMet(
  { checkId, sources, acceptedStatuses }: GuideCompletionCheck,
  findings: readonly GuidanceFinding[],
): boolean {
  const evidence = findings.filter((finding) => finding.checkId === checkId);
  const byService = newest(evidence.filter(({ source }) => source === 'SERVER'));
  if (byService && byService.applicable !== true) return true;
  const deciding = newest(evidence.filter(({ source }) => !sources || sources.includes(source)));
  return deciding !== undefined && acceptedStatuses.includes(deciding.status);
}

export function canResolveGuide({ completionChecks }: GuideDefinition, findings: readonly GuidanceFinding[]): boolean {
  return completionChecks.length > 0 && completionChecks.every((check) => isMet(check, findings));
}
