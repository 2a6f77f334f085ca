// No caller in the app.
import type { BilingualText, GuidanceCatalog, GuideDefinition, GuideStep } from '@brivel/records';
import { findStep } from './steps';

/**
 * A text that is absent, or blank in either language, makes the whole group untranslated.
 */
const areTranslated = (...texts: (Partial<BilingualText> | undefined)[]): boolean =>
  texts.every((text) => text?.en?.trim() && text.es?.trim());

/**
 * True from the second occurrence on. For the ids a, b, a, index 2 is a repeat because the first a
 * is at 0, while index 0 is not.
 */
const isRepeat = (list: readonly { readonly id: string }[], index: number): boolean =>
  list.findIndex(({ id }) => id === list[index]?.id) < index;

/**
 * Gives the plain link and those of all branches, whatever the answers; a missing link is dropped.
 */
function linksOf({ nextStepId, branches }: GuideStep): string[] {
  return [nextStepId ?? '', ...(branches ?? []).map(({ stepId }) => stepId)].filter(Boolean);
}

/**
 * Walks from the entry step along every link. A Set takes each id once, so a guide that loops back
 * still ends the walk. Ids of missing steps get in as well, but lead no further.
 */
function reachableSteps(guide: GuideDefinition): Set<string> {
  const reached = new Set([guide.entryStepId]);
  // The loop also visits what is added while it runs.
  for (const id of reached) {
    const step = findStep(guide, id);
    for (const link of step ? linksOf(step) : []) reached.add(link);
  }
  return reached;
}

/**
 * The part after the slash is not always the step at fault: for an unknown link or action it names
 * the missing target, as in 'drawer.setup-test/gone'.
 */
function stepFaults(guide: GuideDefinition, actionIds: ReadonlySet<string>): string[] {
  const faults: string[] = [];
  const add = (fault: string, id: string) => faults.push(`${fault}: ${guide.id}/${id}`);
  const reached = reachableSteps(guide);
  for (const step of guide.steps) {
    const { id, question } = step;
    if (!areTranslated(step.title, step.body)) add('Missing step translation', id);
    if (!reached.has(id)) add('Unreachable step', id);
    for (const link of linksOf(step)) if (!findStep(guide, link)) add('Unknown next step', link);
    for (const actionId of step.actionIds) if (!actionIds.has(actionId)) add('Unknown action', actionId);
    if (question && !areTranslated(question.prompt, ...question.options.map(({ label }) => label))) {
      add('Missing question translation', id);
    }
  }
  return faults;
}

/** Every structural fault; none for a sound catalog. */
export function validateGuidanceCatalog({ schemaVersion, version, actions, guides }: GuidanceCatalog): string[] {
  // Faults are gathered, not thrown, so one run shows them all: version first, then actions, then
  // guides.
  const faults: string[] = [];
  if (schemaVersion !== 1 || !version) faults.push('Unsupported catalog version.');

  actions.forEach(({ id, label, kind, target, deviceTool }, index) => {
    if (isRepeat(actions, index)) faults.push(`Duplicate action: ${id}`);
    if (!areTranslated(label)) faults.push(`Missing action translation: ${id}`);
    if (kind === 'NAVIGATE' && !target) faults.push(`Missing navigation target: ${id}`);
    if (kind === 'DEVICE' && !deviceTool) faults.push(`Missing device tool: ${id}`);
  });

  // Built from the whole list before any guide is looked at, so the order of the actions doesn't
  // matter.
  const actionIds = new Set(actions.map(({ id }) => id));
  guides.forEach((guide, index) => {
    const { id, steps } = guide;
    if (isRepeat(guides, index)) faults.push(`Duplicate guide: ${id}`);
    if (!areTranslated(guide.title, guide.summary, guide.keywords)) faults.push(`Missing guide translation: ${id}`);
    if (guide.completionChecks.length === 0) faults.push(`Missing completion criteria: ${id}`);
    // One fault per guide, however many of its steps repeat.
    if (steps.some((_, place) => isRepeat(steps, place))) faults.push(`Duplicate step: ${id}`);
    // Without an entry step the walk finds nothing, so each step of the guide is also reported as
    // unreachable.
    if (!findStep(guide, guide.entryStepId)) faults.push(`Missing entry step: ${id}`);
    faults.push(...stepFaults(guide, actionIds));
  });
  return faults;
}
