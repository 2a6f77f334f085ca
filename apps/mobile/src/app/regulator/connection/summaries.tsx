import type { RldConnectionCheck } from '@brivel/api';
import type { RldTransitionStatus } from '@brivel/records';
import { formatRldTimestamp, RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';
import { CardSection, SummaryGrid, SummaryItem } from './card-blocks';

function transitionTitle(status: RldTransitionStatus | null): string {
  if (status?.inventoryAvailability === 'AVAILABLE') return 'Your RLD inventory is ready to review';
  if (status?.inventoryAvailability === 'WAITING') return 'Connected—waiting for RLD inventory';
  if (status?.catalogMigrationStatus === 'READY') return 'Ready to transition';
  return status?.setupStatus === 'ACTIVE' ? 'RLD is active' : 'RLD setup is available';
}

export function TransitionSummary({ status }: { readonly status: RldTransitionStatus | null }) {
  const matched = `${status?.matchedInventoryCount ?? 0}/${status?.rldInventoryCount ?? 0}`;
  return <CardSection title={transitionTitle(status)} text={`${matched} inventory records matched.`} />;
}

interface ConnectionSummaryProps {
  readonly status: RldTransitionStatus;
  readonly check: RldConnectionCheck | null;
}

export function ConnectionSummary({ status, check }: ConnectionSummaryProps) {
  return (
    <SummaryGrid>
      <SummaryItem label={COPY.organizationSummary} value={status.rldOrganizationId} />
      <SummaryItem label={COPY.locationSummary} value={status.rldLocationId} />
      <SummaryItem label={COPY.storedTokenSummary} value={status.maskedToken || 'Not available'} />
      <SummaryItem label={COPY.expiresSummary} value={formatRldTimestamp(status.tokenExpiresAt)} />
      <SummaryItem wide label={COPY.lastVerifiedSummary} value={formatRldTimestamp(status.connectionCheckedAt)} />
      {check && (
        <SummaryItem
          wide
          label="POS API status"
          value={check.posApiConnectionStatus || (check.connected ? 'Connected' : 'Unknown')}
        />
      )}
    </SummaryGrid>
  );
}
