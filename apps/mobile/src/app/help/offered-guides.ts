import { applicableGuides, guideApplies, type MobileGuidance } from '@brivel/guidance';

/**
 * Until the service has said what this business has, a guide that needs a capability is offered only where it was
 * offered before: to whoever has begun it, and on its own screen.
 */
export function offeredGuides({ catalog, context, businessType, sessions }: MobileGuidance, openGuideId?: string) {
  if (context) return applicableGuides(catalog, context);
  const wasOffered = (id: string) => id === openGuideId || sessions.some(({ guideId }) => guideId === id);
  return catalog.guides.filter((guide) => {
    const capabilities = (wasOffered(guide.id) && guide.requiresCapabilities) || [];
    return guideApplies(guide, { businessType, capabilities });
  });
}
