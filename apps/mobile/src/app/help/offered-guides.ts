import { applicableGuides, type MobileGuidance } from '@brivel/guidance';

/** Guides that need a capability stay hidden until the service has said what this business has. */
export function offeredGuides({ catalog, context, businessType }: MobileGuidance) {
  return applicableGuides(catalog, context ?? { businessType, capabilities: [] });
}
