import type { CannabisComplianceCapabilities } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';

type Capabilities = CannabisComplianceCapabilities | null | undefined;

/** An empty `effectiveProvider` is an answer too: it hides the active one. */
export function resolveCannabisComplianceProvider(capabilities: Capabilities): 'RLD' | 'BLOCKED' {
  const provider = trimmedText(capabilities?.effectiveProvider ?? capabilities?.activeProvider).toUpperCase();
  return provider === 'RLD' || provider === 'DAV2I' ? 'RLD' : 'BLOCKED';
}

/** Whether the store sells only what the regulator's system reports as in stock. */
export function isLiveRld(capabilities: Capabilities): boolean {
  return resolveCannabisComplianceProvider(capabilities) === 'RLD' && capabilities?.rldMode !== 'DISABLED';
}
