import type { GuidanceFinding } from '@brivel/records';
import { Badge, Card, Stack, Text } from '@brivel/ui';
import { helpStyles } from '../help-styles';
import { useHelpWords } from '../help-words';
import type { OpenGuide } from './use-guide-session';

const STATUSES = {
  VERIFIED: { label: 'verified', tone: 'success', icon: 'check', style: helpStyles.verified },
  FAILED: { label: 'failed', tone: 'danger', icon: 'close', style: helpStyles.failed },
  CONFIGURED: { label: 'configured', tone: 'primary', icon: 'settings', style: null },
  UNSUPPORTED: { label: 'unsupportedStatus', tone: 'muted', icon: 'ban', style: null },
  UNKNOWN: { label: 'unknown', tone: 'muted', icon: 'help', style: null },
} as const;

function Finding({ status, source, summary, checkedAt }: GuidanceFinding) {
  const { copy, text, time } = useHelpWords();
  // A newer service may know more of them.
  const { label, tone, icon, style } = STATUSES[status] ?? STATUSES.UNKNOWN;
  return (
    <Card style={[helpStyles.inset, style]}>
      <Badge label={copy(label)} tone={tone} icon={icon} />
      <Text>{text(summary)}</Text>
      <Text variant="caption" tone="muted">
        {`${source} · ${copy(source === 'SERVER' ? 'checkedAt' : 'lastTested')} ${time(checkedAt)}`}
      </Text>
    </Card>
  );
}

export function StepFindings({ help, step }: OpenGuide) {
  const { copy } = useHelpWords();
  const findings = help.findings.filter(({ checkId }) => step.checkIds.includes(checkId));
  return (
    <Stack gap="sm">
      <Text variant="subheading">{copy('findings')}</Text>
      {findings.length === 0 && <Text tone="muted">{copy('noFindings')}</Text>}
      {findings.map((finding, place) => (
        <Finding key={`${finding.checkId}:${place}`} {...finding} />
      ))}
    </Stack>
  );
}
