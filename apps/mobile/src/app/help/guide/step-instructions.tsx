import { ChoiceGroup, Meter, Stack, Text } from '@brivel/ui';
import { useHelpWords } from '../help-words';
import type { OpenGuide } from './use-guide-session';

export function StepInstructions({ help, guide, session, step }: OpenGuide) {
  const { copy, text } = useHelpWords();
  const { question } = step;
  const position = guide.steps.indexOf(step) + 1;
  return (
    <>
      <Stack gap="sm">
        <Text variant="label" tone="muted" tabular>{`${copy('progress')} ${position} / ${guide.steps.length}`}</Text>
        <Meter aria-label={copy('progress')} value={position} max={guide.steps.length} counts />
      </Stack>
      <Stack gap="sm" aria-live="polite">
        <Text variant="heading">{text(step.title)}</Text>
        <Text>{text(step.body)}</Text>
      </Stack>
      {question && (
        <Stack gap="sm">
          <Text variant="strong">{text(question.prompt)}</Text>
          <ChoiceGroup
            aria-label={text(question.prompt)}
            options={question.options.map(({ value, label }) => ({ value, label: text(label) }))}
            value={session.answers[question.id]}
            disabled={help.busy}
            onChange={(value) => void help.update({ answers: { [question.id]: value } })}
          />
          {!session.answers[question.id] && (
            <Text variant="caption" tone="muted">
              {copy('answerRequired')}
            </Text>
          )}
        </Stack>
      )}
    </>
  );
}
