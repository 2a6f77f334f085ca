import type { RldProductionReadiness } from '@brivel/api';
import {
  formatRldReadinessBlocker,
  formatRldReadinessSummary,
  RLD_PRODUCTION_CONNECTION_COPY as COPY,
} from '@brivel/sale-rules';
import { Badge, Text } from '@brivel/ui';
import { CardSection, type SectionProps } from './card-blocks';
import { MissingProfiles } from './missing-profiles';

export function ReadinessSection({
  readiness,
  ...section
}: SectionProps & { readonly readiness: RldProductionReadiness }) {
  const { status, blockers, missingComplianceProfiles } = readiness;
  return (
    <CardSection
      eyebrow="CUTOVER READINESS"
      badge={<Badge label={status} tone={status === 'READY' ? 'success' : 'warning'} />}
      title={`${COPY.readinessTitle}: ${status}`}
      text={formatRldReadinessSummary(readiness)}
    >
      {blockers.map((code) => (
        <Text key={code} tone="danger">{`• ${formatRldReadinessBlocker(code)}`}</Text>
      ))}
      {blockers.length === 0 && <Text>{COPY.allChecksPassed}</Text>}
      {missingComplianceProfiles > 0 && <MissingProfiles {...section} count={missingComplianceProfiles} />}
    </CardSection>
  );
}
