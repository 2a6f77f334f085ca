import { canResolveGuide, getNextStep, previousGuidanceStep, type GuidanceCopyKey } from '@brivel/guidance';
import { Button, Row } from '@brivel/ui';
import { helpStyles } from '../help-styles';
import { useHelpWords } from '../help-words';
import type { OpenGuide } from './use-guide-session';

function finishLabel({ guide, session }: OpenGuide): GuidanceCopyKey {
  const isResolved = session.status === 'RESOLVED';
  if (guide.id === 'cannabis.operations-tour') return isResolved ? 'learningCompleted' : 'learningDone';
  return isResolved ? 'completed' : 'done';
}

export function StepFooter(open: OpenGuide) {
  const { help, guide, session, step } = open;
  const { copy } = useHelpWords();
  const previous = previousGuidanceStep(guide, step.id, session.answers);
  const next = getNextStep(guide, step.id, session.answers);
  // Until its question is answered a step has no next one, but that doesn't make it the last.
  const leadsOn = next !== null || Boolean(step.question && step.nextStepId);
  const main = leadsOn
    ? { label: copy('next'), isReady: next !== null, change: { currentStepId: next?.id } }
    : {
        label: copy(finishLabel(open)),
        isReady: help.online && canResolveGuide(guide, help.findings),
        change: { status: 'RESOLVED' as const },
      };

  return (
    <Row>
      {previous && (
        <Button
          large
          variant="secondary"
          label={copy('back')}
          disabled={help.busy}
          onPress={() => void help.update({ currentStepId: previous.id })}
        />
      )}
      <Button
        large
        label={main.label}
        busy={help.busy}
        disabled={!main.isReady}
        onPress={() => void help.update(main.change)}
        style={helpStyles.fill}
      />
    </Row>
  );
}
