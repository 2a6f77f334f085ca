import { canBeConfirmed } from '@brivel/guidance';
import type { GuidanceDeviceResult } from '@brivel/records';
import { Button, Notice, Row, Text } from '@brivel/ui';
import { helpStyles } from '../help-styles';
import { useHelpWords } from '../help-words';

interface ObservationProps {
  readonly result: GuidanceDeviceResult;
  readonly note?: string;
  readonly disabled: boolean;
  readonly onAnswer: (worked: boolean) => void;
}

/** Asks the operator what a test has done. */
export function Observation({ result, note, disabled, onAnswer }: ObservationProps) {
  const { copy } = useHelpWords();
  const mayHaveWorked = canBeConfirmed(result);
  return (
    <>
      <Notice kind={mayHaveWorked ? 'info' : 'warning'} message={result.message} />
      <Text variant="subheading">{copy('observed')}</Text>
      {note ? <Text tone="muted">{note}</Text> : null}
      <Row wrap>
        <Button
          icon="check"
          label={copy('yes')}
          disabled={disabled || !mayHaveWorked}
          onPress={() => onAnswer(true)}
          style={helpStyles.sharedButton}
        />
        <Button
          variant="secondary"
          icon="close"
          label={copy('no')}
          disabled={disabled}
          onPress={() => onAnswer(false)}
          style={helpStyles.sharedButton}
        />
      </Row>
    </>
  );
}
