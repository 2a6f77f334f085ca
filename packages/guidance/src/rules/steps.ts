import type { GuidanceAnswers, GuideDefinition, GuideQuestion, GuideStep } from '@brivel/records';

export function findStep(guide: GuideDefinition, stepId: string | undefined): GuideStep | null {
  return guide.steps.find(({ id }) => id === stepId) ?? null;
}

function chosenOption(question: GuideQuestion, answers: GuidanceAnswers) {
  return question.options.find(({ value }) => value === answers[question.id]);
}

/** Null at the guide's end, and while the step's question is open. */
export function getNextStep(guide: GuideDefinition, stepId: string, answers: GuidanceAnswers): GuideStep | null {
  const step = findStep(guide, stepId);
  if (!step || (step.question && !chosenOption(step.question, answers))) return null;
  const branch = step.branches?.find(({ answerKey, equals }) => answers[answerKey] === equals);
  const nextId = branch ? branch.stepId : step.nextStepId;
  return nextId ? findStep(guide, nextId) : null;
}

/** Back follows the path that the answers make. From a step off that path it leads to the beginning. */
export function previousGuidanceStep(
  guide: GuideDefinition,
  currentStepId: string,
  answers: GuidanceAnswers,
): GuideStep | null {
  const entry = findStep(guide, guide.entryStepId);
  const seen = new Set<string>();
  let previous: GuideStep | null = null;
  for (let step = entry; step && !seen.has(step.id); step = getNextStep(guide, step.id, answers)) {
    if (step.id === currentStepId) return previous;
    seen.add(step.id);
    previous = step;
  }
  return entry;
}

/** The answers that this version of the guide can still take. */
export function safeGuidanceAnswers(guide: GuideDefinition, answers: GuidanceAnswers): GuidanceAnswers {
  const kept: Record<string, string> = {};
  for (const { question } of guide.steps) {
    const option = question && chosenOption(question, answers);
    if (option) kept[question.id] = option.value;
  }
  return kept;
}
