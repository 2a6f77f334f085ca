import type { GuidanceAction, GuidanceCatalog, GuidanceContext, GuideDefinition } from '@brivel/records';

type Business = Pick<GuidanceContext, 'businessType' | 'capabilities'>;

export function guideApplies(guide: GuideDefinition, { businessType, capabilities }: Business): boolean {
  const type = businessType.trim().toLowerCase();
  if (guide.excludedBusinessTypes?.includes(type)) return false;
  if (guide.businessTypes?.length && !guide.businessTypes.includes(type)) return false;
  return (guide.requiresCapabilities ?? []).every((capability) => capabilities.includes(capability));
}

export function applicableGuides(catalog: GuidanceCatalog, business: Business): GuideDefinition[] {
  return catalog.guides.filter((guide) => guideApplies(guide, business));
}

/** No caller in the app. */
export function actionAvailable(
  action: GuidanceAction,
  context: Pick<GuidanceContext, 'allowedActionIds' | 'permissions' | 'runtime' | 'actionsEnabled'>,
): boolean {
  return (
    context.allowedActionIds.includes(action.id) &&
    (!action.requiredPermission || context.permissions.includes(action.requiredPermission)) &&
    (!action.runtimes || action.runtimes.includes(context.runtime)) &&
    (action.kind !== 'DEVICE' || context.actionsEnabled === true)
  );
}

/** App and service mean the same guides. Where either has no hash, the versions decide. */
export function isCatalogCompatible(
  { version, contentHash }: GuidanceCatalog,
  context: GuidanceContext | null,
): boolean {
  if (!context) return true;
  return (
    context.catalogVersion === version && (!context.catalogHash || !contentHash || context.catalogHash === contentHash)
  );
}

const QUEUE_INSPECTION = 'inspect_sync_queue';

/** The queues belong to the device; all other equipment belongs to a register. */
export const needsRegister = (action: GuidanceAction): boolean => action.id !== QUEUE_INSPECTION;

/** Only a person can tell whether paper came out. A count of the queues leaves nothing to see. */
export const needsObservation = (action: GuidanceAction): boolean =>
  Boolean(action.observationCheckId) && action.id !== QUEUE_INSPECTION;
