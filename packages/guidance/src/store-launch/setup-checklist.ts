// No caller in the app.
import { trimmedText } from '@brivel/core/values';
import { checklistTasks } from './checklist-tasks';
import type { SetupChecklist, SetupChecklistFacts, SetupChecklistPhase } from './checklist.types';
import { isStoreLaunchCannabis, launchBusinessType } from './launch-readiness';

/**
 * The order here is the order of the phases in the result. A task whose phase had no entry would
 * still be counted and listed in `tasks` but would appear in no phase, so a new phase key needs a
 * row here as well.
 */
const PHASES: readonly Omit<SetupChecklistPhase, 'tasks'>[] = [
  { key: 'account', title: 'Account', description: 'Who is behind the business.' },
  { key: 'store', title: 'Store and menu', description: 'What guests can buy and where the team sells it.' },
  {
    key: 'money',
    title: 'Payments and hardware',
    description: 'How money is collected and how receipts and drawers work.',
  },
  {
    key: 'online',
    title: 'Online storefront',
    description: 'The public menu guests can browse, share, and order from.',
  },
  {
    key: 'compliance',
    title: 'Cannabis compliance',
    description: 'Required state reporting before the first cannabis sale.',
  },
  { key: 'launch', title: 'Final check', description: 'One complete test order before you open the doors.' },
];

/**
 * Expects a finished readiness inside the facts. The checklist's own business type wins if it is
 * given, otherwise the readiness supplies its own.
 */
export function buildSetupChecklist(facts: SetupChecklistFacts): SetupChecklist {
  const businessType = launchBusinessType(facts.businessType ?? facts.readiness.businessType);
  // Either source is enough. With 'retail' here and a cannabis readiness the compliance task
  // stays, although `businessType` reads 'retail'.
  const isCannabis = isStoreLaunchCannabis(businessType) || facts.readiness.isCannabis;
  const tasks = checklistTasks(facts, isCannabis);
  // Grouping keeps the task order within a phase. A phase may end up empty, as compliance does for
  // a retail store, and is dropped from the result below.
  const phases = PHASES.map((phase) => ({ ...phase, tasks: tasks.filter((task) => task.phase === phase.key) }));
  // Never none: most tasks are required of every store.
  const required = tasks.filter((task) => task.required);
  // Includes tasks that only lack a test. Its first entry becomes the next task, so the order must
  // stay that of `tasks`.
  const open = required.filter(({ status }) => status !== 'ready');
  // With 9 required tasks of which 6 are open this gives 3, shown as 33 percent after rounding.
  const readyCount = required.length - open.length;
  return {
    businessType,
    isCannabis,
    isRestaurant: businessType === 'restaurant',
    phases: phases.filter((phase) => phase.tasks.length > 0),
    tasks,
    requiredCount: required.length,
    readyCount,
    percent: Math.round((readyCount * 100) / required.length),
    readyToOpen: open.length === 0,
    nextTask: open[0] ?? null,
    storefrontPreviewUrl: trimmedText(facts.storefrontPreviewUrl) || null,
  };
}
